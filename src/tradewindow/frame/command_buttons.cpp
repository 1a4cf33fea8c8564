#include "tradewindow/frame/command_buttons.h"

#include <QAbstractButton>
#include <QBoxLayout>

#include "platform/gui/paint/canvas.h"

namespace vexa {
namespace {

constexpr int kCommandHeight = 19;
constexpr int kCommandGlyphSize = 11;
constexpr int kCommandPadding = 5;

// Each draws into a square of kCommandGlyphSize.
using CommandGlyph = void (*)(Canvas&, const Rect&, Color);

void PaintRefreshGlyph(Canvas& canvas, const Rect& box, Color ink) {
  canvas.Arc(box, 40, 290, Pen::Smooth(ink));
  canvas.Polygon(
      {{box.right - 1, box.top}, {box.right - 1, box.top + 4}, {box.right - 5, box.top + 4}}, ink,
      ink);
}

void PaintLockGlyph(Canvas& canvas, const Rect& box, Color ink) {
  canvas.Arc({box.left + 2, box.top, box.right - 2, box.bottom - 1}, 0, 180, Pen::Smooth(ink));
  canvas.Fill(box.Adjusted(1, 5, -1, 0), ink);
}

void PaintHideGlyph(Canvas& canvas, const Rect& box, Color ink) {
  canvas.Fill({box.left + 1, box.bottom - 3, box.right - 1, box.bottom - 1}, ink);
}

void PaintFloatGlyph(Canvas& canvas, const Rect& box, Color ink) {
  canvas.Frame(box.Adjusted(0, 3, -3, 0), ink);
  canvas.Fill({box.left + 3, box.top, box.right, box.top + 1}, ink);
  canvas.Fill({box.right - 1, box.top, box.right, box.bottom - 3}, ink);
}

void PaintCloseGlyph(Canvas& canvas, const Rect& box, Color ink) {
  const Rect cross = box.Inset(1);
  canvas.Line(cross.left, cross.top, cross.right, cross.bottom, ink);
  canvas.Line(cross.right - 1, cross.top, cross.left - 1, cross.bottom, ink);
}

class CommandButton : public QAbstractButton {
 public:
  CommandButton(CommandGlyph glyph, const QString& caption, Color ink, Color backdrop)
      : glyph_(glyph), ink_(ink), backdrop_(backdrop) {
    setText(caption);
    setFocusPolicy(Qt::NoFocus);
    setAttribute(Qt::WA_Hover);
    const int caption_width = caption.isEmpty() ? 0 : Font().Width(caption) + kCommandPadding;
    setFixedSize(kCommandGlyphSize + caption_width + 2 * kCommandPadding, kCommandHeight);
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    constexpr int kSteps = 8;
    Canvas canvas(this);
    if (isDown() || underMouse()) {
      canvas.Fill(rect(), GradientStep(backdrop_, ink_, isDown() ? 2 : 1, kSteps));
    }
    const Rect box({kCommandPadding, (height() - kCommandGlyphSize) / 2},
                   QSize(kCommandGlyphSize, kCommandGlyphSize));
    glyph_(canvas, box, ink_);
    canvas.Text({box.right, 0, width(), height()}, text(), ink_, kTextCenter);
  }

 private:
  CommandGlyph glyph_;
  Color ink_;
  Color backdrop_;
};

}  // namespace

CommandButtons::CommandButtons(TradeSession& session, const TradeCommands& commands, Color ink,
                               Color backdrop) {
  const auto refresh = [&session] {
    if (TradeAccount* account = session.AccountForOrders()) account->refresh().StartByHand();
  };
  const struct {
    const char* name;
    CommandGlyph glyph;
    const char* caption;
    const char* hint;
    std::function<void()> run;
  } buttons[] = {
      {"XPButtonCmdRefresh", PaintRefreshGlyph, "刷新", "", refresh},
      {"XPButtonCmdLock", PaintLockGlyph, "锁定", "", [&session] { session.Lock(); }},
      {"XPButtonCmdMinimize", PaintHideGlyph, "", "隐藏", commands.toggle_shown},
      {"XPButtonCmdFloat", PaintFloatGlyph, "", "浮动", commands.toggle_floating},
      {"XPButtonCmdClose", PaintCloseGlyph, "", "关闭", commands.close},
  };

  setObjectName("PanelCmdBtn");
  setCursor(Qt::ArrowCursor);
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins({});
  row->setSpacing(2);
  for (const auto& [name, glyph, caption, hint, run] : buttons) {
    auto* button = new CommandButton(glyph, caption, ink, backdrop);
    button->setObjectName(name);
    button->setToolTip(hint);
    connect(button, &QAbstractButton::clicked, this, run);
    row->addWidget(button);
  }
}

}  // namespace vexa
