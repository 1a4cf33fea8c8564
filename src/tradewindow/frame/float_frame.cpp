#include "tradewindow/frame/float_frame.h"

#include <QBoxLayout>
#include <QMouseEvent>

#include "platform/gui/paint/canvas.h"
#include "tradewindow/frame/account_texts.h"

namespace vexa {
namespace {

constexpr Color kFloatCaptionColor = ToColor(0xF14800);
// From the outside in.
constexpr Color kFloatRings[] = {ToColor(0x8C1300), ToColor(0xA01E00), kFloatCaptionColor};
constexpr int kFloatBorder = std::size(kFloatRings);
constexpr int kFloatCaptionHeight = 21;
constexpr int kFloatTabsHeight = 24;
constexpr int kFloatTitleIndent = 4;
constexpr int kGapBeforeFunds = 50;
constexpr int kCaptionWithinReach = 100;

}  // namespace

HitZone FloatZoneAt(QSize window, QPoint point) {
  using enum HitZone;
  constexpr HitZone kZones[3][3] = {
      {kTopLeft, kTop, kTopRight}, {kLeft, kClient, kRight}, {kBottomLeft, kBottom, kBottomRight}};
  const auto third = [](int at, int length) {
    return at < kFloatBorder ? 0 : at < length - kFloatBorder ? 1 : 2;
  };
  const HitZone zone = kZones[third(point.y(), window.height())][third(point.x(), window.width())];
  return zone == kClient && point.y() < kFloatBorder + kFloatCaptionHeight ? kCaption : zone;
}

FloatFrame::FloatFrame(QWidget& frame, TradeSession& session, const TradeCommands& commands)
    : QWidget(&frame),
      SessionWatcher(session),
      session_(session),
      buttons_(new CommandButtons(session, commands, Color::kWhite, kFloatCaptionColor)) {
  setObjectName("FloatFrame");
  setMouseTracking(true);
  setAttribute(Qt::WA_OpaquePaintEvent);
  setAttribute(Qt::WA_NoMousePropagation);
  auto* caption = new QHBoxLayout;
  caption->addStrut(kFloatCaptionHeight);
  caption->addStretch();
  caption->addWidget(buttons_);
  // The band keeps its height while the buttons are hidden.
  QSizePolicy keeps_room = buttons_->sizePolicy();
  keeps_room.setRetainSizeWhenHidden(true);
  buttons_->setSizePolicy(keeps_room);

  auto* rows = new QVBoxLayout(this);
  rows->setContentsMargins(kFloatBorder, kFloatBorder, kFloatBorder, kFloatBorder);
  rows->setSpacing(0);
  rows->setSizeConstraint(QLayout::SetNoConstraint);
  rows->addLayout(caption);
  hide();
}

void FloatFrame::SetContent(QWidget& content) {
  // Or it would inherit the cursor of the border that the pointer has just crossed.
  content.setCursor(Qt::ArrowCursor);
  static_cast<QBoxLayout*>(layout())->addWidget(&content, 1);
}

void FloatFrame::SetLeastContentSize(QSize size) {
  smallest_ =
      size + QSize(2 * kFloatBorder, 2 * kFloatBorder + kFloatCaptionHeight + kFloatTabsHeight);
  resize(this->size().expandedTo(smallest_));
}

void FloatFrame::BringIntoSight() {
  const QSize spare = parentWidget()->size() - size();
  move(std::max(std::min(x(), spare.width()), 0), std::max(std::min(y(), spare.height()), 0));
}

void FloatFrame::KeepWithinReach() {
  const QSize room = parentWidget()->size();
  const int lowest = room.height() - kFloatBorder - kFloatCaptionHeight;
  move(std::max(std::min(x(), room.width() - kCaptionWithinReach), kCaptionWithinReach - width()),
       std::max(std::min(y(), lowest), 0));
}

void FloatFrame::OnLockChanged(bool locked) {
  buttons_->setVisible(!locked);
  update();
}

void FloatFrame::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  Rect area = rect();
  for (const Color ring : kFloatRings) {
    canvas.Frame(area, ring);
    area = area.Inset(1);
  }
  canvas.Fill(area, kFloatCaptionColor);

  canvas.SetFont(Font(u"宋体", 12, kFontBold));
  const Rect line(area.left + kFloatTitleIndent, area.top, buttons_->x(),
                  area.top + kFloatCaptionHeight);
  constexpr int kOneLine = kTextVCenter | kTextEllipsis;
  if (const QString warning = LinkWarning(session_); !warning.isEmpty()) {
    // Red on the band's blue could hardly be read.
    const int right = line.left + canvas.TextWidth(warning) + kFloatTitleIndent;
    canvas.Fill({area.left, line.top + 1, std::min(right, line.right), line.bottom - 2},
                Color::kWhite);
    return canvas.Text(line, warning, Color::kRed, kOneLine);
  }
  const QString title = window()->windowTitle();
  canvas.Text(line, title, Color::kWhite, kOneLine);
  canvas.Text(line.Adjusted(canvas.TextWidth(title) + kGapBeforeFunds, 0, 0, 0),
              AvailableFundsText(session_), Color::kWhite, kOneLine);
}

void FloatFrame::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  drag_.Begin(*this, FloatZoneAt(size(), event->pos()), event->globalPosition().toPoint(),
              smallest_);
}

void FloatFrame::mouseMoveEvent(QMouseEvent* event) {
  if (drag_.active()) return drag_.MoveTo(event->globalPosition().toPoint());
  const HitZone zone = FloatZoneAt(size(), event->pos());
  setCursor(zone == HitZone::kCaption ? Qt::SizeAllCursor : CursorFor(zone));
}

void FloatFrame::mouseReleaseEvent(QMouseEvent*) {
  drag_.End();
  KeepWithinReach();
}

}  // namespace vexa
