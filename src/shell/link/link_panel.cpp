#include "shell/link/link_panel.h"

#include "core/settings/configure_mgr.h"
#include "platform/gui/paint/canvas.h"
#include "shell/frame/frame_hooks.h"
#include "shell/link/link_supervisor.h"
#include "ui/skin/skin.h"

namespace vexa {
namespace {

constexpr int kTitleLeft = 11;
constexpr int kWidthBesideTitle = 51;
constexpr int kTitleHeight = 16;

// From the end of the title and the top of its line.
constexpr QLine kMast[] = {{10, 1, 20, 1},  {10, 2, 20, 2}, {14, 5, 14, 12},
                           {15, 5, 15, 12}, {11, 3, 13, 3}, {17, 3, 19, 3},
                           {12, 4, 14, 4},  {16, 4, 18, 4}, {13, 5, 17, 5}};
constexpr QLine kLowBars[] = {{20, 11, 20, 13}, {21, 11, 21, 13}, {23, 8, 23, 13}, {24, 8, 24, 13}};
constexpr QLine kHighBars[] = {{26, 5, 26, 13}, {27, 5, 27, 13}, {29, 2, 29, 13}, {30, 2, 30, 13}};
constexpr QLine kCross[] = {{22, 6, 28, 12}, {21, 6, 28, 13}, {21, 7, 27, 13},
                            {21, 11, 27, 5}, {21, 12, 28, 5}, {22, 12, 28, 6}};

Font TitleFont() { return {u"Tahoma", kTitleHeight, kFontBold}; }

QString ShortTitle() {
  return ConfigureMgr::GetInstance()
      .GetString(ConfigFile::kUserSetting, "AppTitle", "Title1")
      .ToQString();
}

}  // namespace

LinkPanel::LinkPanel(FrameHooks& hooks, const LinkSupervisor& links, QWidget* parent)
    : QWidget(parent), links_(links), title_(ShortTitle()) {
  setObjectName("Panel5");
  setFixedWidth(TitleFont().Width(title_) + kWidthBesideTitle);
  connect(&links_, &LinkSupervisor::StateChanged, this, &LinkPanel::OnStateChanged);
  hooks.each_second.Add(SecondStage::kLinks, [this](uint32_t) { AdvanceHighlight(); });
  OnStateChanged();
}

void LinkPanel::OnStateChanged() {
  if (links_.state() == LinkState::kOffline) highlight_ = kNoHighlight;
  setToolTip(links_.StateText());
  update();
}

void LinkPanel::AdvanceHighlight() {
  if (links_.state() == LinkState::kOffline) return;
  if (++highlight_ >= title_.size()) highlight_ = 0;
  update();
}

void LinkPanel::paintEvent(QPaintEvent*) {
  const SkinColors& colors = CurrentSkin().colors;
  Canvas canvas(this);
  canvas.SetFont(TitleFont());
  QPoint at(kTitleLeft, (height() - canvas.TextHeight()) / 2);
  for (int i = 0; i < title_.size(); ++i) {
    const QStringView character = QStringView(title_).mid(i, 1);
    canvas.Text(at, character, i == highlight_ ? colors.status_text_red : colors.status_text);
    at.rx() += canvas.TextWidth(character);
  }
  PaintAntenna(canvas, at);
}

void LinkPanel::PaintAntenna(Canvas& canvas, QPoint origin) const {
  const SkinColors& colors = CurrentSkin().colors;
  const LinkState state = links_.state();
  const Color color = state == LinkState::kCongested ? colors.status_text_red : colors.status_text;
  const auto draw = [&](std::span<const QLine> lines) {
    for (const QLine& line : lines) canvas.Line(origin + line.p1(), origin + line.p2(), color);
  };
  draw(kMast);
  if (state == LinkState::kOffline) return draw(kCross);
  draw(kLowBars);
  if (state == LinkState::kNormal) draw(kHighBars);
}

}  // namespace vexa
