/*
 * Builds the tool buttons and period buttons from two tables and lays them out for the current
 * skin and kind of view. ToolBar keeps the view type, and a change of it or of the skin leads to
 * Arrange, which decides what shows and where. ToolButton holds a replaceable action and a down
 * state of its own, which the bar uses to mark the chosen period, trend or report.
 */
#include "shell/chrome/tool_bar.h"

#include "platform/gui/paint/canvas.h"
#include "ui/skin/skin.h"

namespace vexa {
namespace {

// When a button has a place in the bar. The last two also depend on the active view.
enum class Shown { kAlways, kNever, kAtTheSide, kOnTopOrForKLines, kWithPeriods };

struct ToolEntry {
  const char* name;
  const char* hint;
  ToolImage image;
  Shown shown = Shown::kAlways;
};

// By Tool.
constexpr ToolEntry kTools[] = {
    {"ToolButton1", "后退 ESC", ToolImage::kBack},
    {"ToolButton2", "走势图", ToolImage::kTrend, Shown::kAtTheSide},
    {"ToolButton3", "K线图", ToolImage::kKLine, Shown::kAtTheSide},
    {"ToolButton4", "起始页", ToolImage::kHome},
    {"ToolButton5", "新闻 F9", ToolImage::kNews, Shown::kNever},
    {"ToolButton14", "背景资料 F10", ToolImage::kBackgroundInfo},
    {"ToolButton9", "数据刷新", ToolImage::kRefresh},
    {"ToolButton6", "放大", ToolImage::kZoomIn},
    {"ToolButton7", "缩小", ToolImage::kZoomOut},
    {"ToolButton15", "显示风格", ToolImage::kTheme},
    {"ToolButton23", "页面循环 Ctrl+S", ToolImage::kPageCycle, Shown::kNever},
    {"LineBtn", "画线工具", ToolImage::kDrawLines, Shown::kOnTopOrForKLines},
    {"ToolButton19", "预警设置", ToolImage::kAlarm},
    {"ToolButton17", "交易", ToolImage::kTrade},
    {"ToolButton8", "期权筛选", ToolImage::kOptionFilter},
    {"CycleReport", "报价", ToolImage::kReport, Shown::kWithPeriods},
    {"CycleTrend", "走势图", ToolImage::kTrend, Shown::kWithPeriods},
};
// The buttons are found by their Tool value, so the table needs one entry for each, in the order
// of the enum. The check catches a wrong count but not a wrong order.
static_assert(std::size(kTools) == static_cast<size_t>(Tool::kCycleTrend) + 1);

// From left to right.
constexpr std::pair<ChartCycle, const char*> kPeriods[] = {
    {ChartCycle::kTick, "闪电图"},       {ChartCycle::kMinute1, "1分钟"},
    {ChartCycle::kMinute3, "3分钟"},     {ChartCycle::kMinute5, "5分钟"},
    {ChartCycle::kMinute15, "15分钟"},   {ChartCycle::kMinute30, "30分钟"},
    {ChartCycle::kMinute60, "60分钟"},   {ChartCycle::kMinute120, "120分钟"},
    {ChartCycle::kMinute240, "240分钟"}, {ChartCycle::kAnyMinutes, "任意分钟"},
    {ChartCycle::kDay, "日线"},          {ChartCycle::kWeek, "周线"},
    {ChartCycle::kMonth, "月线"},        {ChartCycle::kQuarter, "季线"},
    {ChartCycle::kAnyDays, "任意天"},
};
// Guards the period buttons, which are stored by cycle number: a period left out of the table
// would have no button.
static_assert(std::size(kPeriods) == kChartCycleCount);

constexpr int kCornerDiameter = 5;
constexpr int kLeadingMargin = 2;
constexpr int kSeparatorWidth = 12;
constexpr qreal kDisabledOpacity = 0.4;

bool AtTheSide() { return CurrentSkin().choice.layout == UiLayout::kToolBarLeft; }

// At the side the periods never show, and the line tool shows only for K-lines; on top the line
// tool is always there, and the periods come with charts and quote lists.
bool IsShown(Shown shown, ViewType view) {
  switch (shown) {
    case Shown::kAtTheSide:
      return AtTheSide();
    case Shown::kOnTopOrForKLines:
      return !AtTheSide() || view == ViewType::kKLine;
    case Shown::kWithPeriods:
      return !AtTheSide() && (IsChart(view) || IsQuoteList(view));
    // Covers kAlways and kNever, which depend on neither layout nor view.
    default:
      return shown == Shown::kAlways;
  }
}

QSize ButtonSize() {
  const SkinSizes& sizes = CurrentSkin().sizes;
  return {sizes.tool_bar_button_width, sizes.tool_bar_button_height};
}

void DrawToolImage(Canvas& canvas, const Rect& rect, ToolImage image) {
  const ImageList& images = CurrentSkin().tool_images;
  // Centers the image. An odd spare pixel goes to the right but, through the added 1, above: a
  // spare of 11 leaves 5 at the left and 6 at the top.
  const QPoint corner((rect.left + rect.right - images.Size().width()) / 2,
                      (rect.top + rect.bottom - images.Size().height() + 1) / 2);
  images.Draw(canvas, corner, static_cast<int>(image));
}

ToolButton* MakeToolButton(QWidget* bar, const QString& name, const char* hint, ToolImage image) {
  auto* button = new ToolButton(bar, image);
  button->setObjectName(name);
  button->setToolTip(hint);
  return button;
}

}  // namespace

ToolButton::ToolButton(QWidget* parent, ToolImage image) : QAbstractButton(parent), image_(image) {
  setFocusPolicy(Qt::NoFocus);
  setAttribute(Qt::WA_Hover);
  // Stays disabled until SetAction supplies something to run, because calling an empty
  // std::function throws.
  setEnabled(false);
  // Looks up action_ at each click, so a new action needs no new connection.
  connect(this, &QAbstractButton::clicked, this, [this] { action_(); });
}

void ToolButton::SetAction(std::function<void()> action) {
  action_ = std::move(action);
  setEnabled(action_ != nullptr);
}

// This lasting state is separate from Qt's isDown(), which holds only while the mouse presses the
// button.
void ToolButton::SetDown(bool down) {
  if (std::exchange(down_, down) != down) update();
}

void ToolButton::paintEvent(QPaintEvent*) {
  const SkinColors& colors = CurrentSkin().colors;
  Canvas canvas(this);
  // A disabled button does not light up under the pointer, yet still shows its box if it was set
  // down.
  if (down_ || isDown() || (isEnabled() && underMouse())) {
    canvas.RoundBox(rect(), kCornerDiameter, colors.hot_background, colors.ctrl_border);
  }
  // Set after the box and before the image, so only the image fades.
  if (!isEnabled()) canvas.painter().setOpacity(kDisabledOpacity);
  // The image shifts by a pixel while the mouse holds the button, but not for a button that was
  // merely set down.
  const int sunk = isDown() ? 1 : 0;
  DrawToolImage(canvas, Rect(rect()).Moved(sunk, sunk), image_);
}

ToolBar::ToolBar() {
  setObjectName("ToolBar1");
  for (const ToolEntry& tool : kTools) {
    // Appended in table order, which makes a button's index its Tool value.
    tools_.push_back(MakeToolButton(this, tool.name, tool.hint, tool.image));
  }
  for (const auto& [cycle, hint] : kPeriods) {
    const int number = static_cast<int>(cycle);
    const QString name = cycle == ChartCycle::kTick ? "CycleTick" : QString("Cycle%1").arg(number);
    // Stored by cycle number and not by place in the bar; the order on screen comes from kPeriods
    // in Arrange.
    periods_[number] = MakeToolButton(this, name, hint, PeriodImage(number));
  }
}

void ToolBar::ApplySkin() {
  const SkinSizes& sizes = CurrentSkin().sizes;
  // Lifts the limits of the earlier layout, or a bar moved from the side to the top would keep its
  // fixed width.
  setMinimumSize(0, 0);
  setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
  if (AtTheSide()) {
    setFixedWidth(sizes.tool_bar_width > 0 ? sizes.tool_bar_width : ButtonSize().width());
  } else {
    setFixedHeight(sizes.tool_bar_height > 0 ? sizes.tool_bar_height : ButtonSize().height());
  }
  Arrange();
}

void ToolBar::ShowViewCommands(ViewType type) {
  if (std::exchange(view_type_, type) != type) Arrange();
}

void ToolBar::ReleasePeriodButtons(bool press_report) {
  for (ToolButton* button : periods_) button->SetDown(false);
  Button(Tool::kCycleTrend).SetDown(false);
  Button(Tool::kCycleReport).SetDown(press_report);
}

void ToolBar::PressPeriodButton(std::optional<ChartCycle> period) {
  // Releases everything first, so that one button at most stays down among the periods, trend and
  // report. Without a period the trend button is pressed.
  ReleasePeriodButtons(false);
  (period ? PeriodButton(*period) : Button(Tool::kCycleTrend)).SetDown(true);
}

// Walks a single position along the bar, so the order of the calls to `place` is the order on
// screen.
void ToolBar::Arrange() {
  const QSize size = ButtonSize();
  QPoint at = AtTheSide() ? QPoint((width() - size.width()) / 2, kLeadingMargin)
                          : QPoint(kLeadingMargin, (height() - size.height()) / 2);
  const auto place = [&](ToolButton& button, Shown shown) {
    button.setGeometry({at, size});
    // A button that would cross the right edge is hidden but still advances the position, so later
    // ones cannot slip into its place. In a bar 300 wide, a button 26 wide at 280 would end at 306
    // and is hidden.
    button.setVisible(IsShown(shown, view_type_) && at.x() + size.width() <= width());
    // A button that the layout or view rules out takes no room, and the next one closes up.
    if (!IsShown(shown, view_type_)) return;
    at += AtTheSide() ? QPoint(0, size.height()) : QPoint(size.width(), 0);
  };

  separator_.reset();
  for (size_t i = 0; i < tools_.size(); ++i) {
    // On top, a separator 12 wide comes between the tools and the group of report, trend and
    // periods; at the side there is none.
    if (static_cast<Tool>(i) == Tool::kCycleReport && !AtTheSide()) {
      separator_ = QRect(at, QSize(kSeparatorWidth, size.height()));
      at.rx() += kSeparatorWidth;
    }
    place(*tools_[i], kTools[i].shown);
  }
  for (const auto& [cycle, hint] : kPeriods) place(PeriodButton(cycle), Shown::kWithPeriods);
  // The separator is painted by the bar itself, so moving the buttons alone would not refresh it.
  update();
}

void ToolBar::paintEvent(QPaintEvent*) {
  const SkinColors& colors = CurrentSkin().colors;
  Canvas canvas(this);
  canvas.VerticalGradient(rect(), colors.tool_bar_top, colors.tool_bar_bottom);
  if (separator_) DrawToolImage(canvas, *separator_, ToolImage::kSeparator);
}

}  // namespace vexa
