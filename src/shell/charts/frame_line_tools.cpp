/*
 * Keeps the box of drawing tools in step with its button and the active view. Hooks for view
 * changes, period changes and the passing seconds end in FollowActiveView, which decides whether
 * the box shows and records the answer in the shared LineTools state. LineBtnClick toggles the
 * button, whether the request comes from a command, from LineTools or from the box being closed.
 * Commands from the box act on the lines of the active chart, while changed settings reach the
 * drawing views across the page.
 */
#include "shell/charts/frame_line_tools.h"

#include "chart/kline/kline_chart.h"
#include "drawing/control/drawn_lines.h"
#include "drawing/windows/line_settings.h"
#include "drawing/windows/line_tool_box.h"
#include "platform/gui/modal.h"
#include "shell/chrome/tool_bar.h"
#include "shell/commands/command_executor.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "shell/menus/frame_menus.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

// From the frame's top right corner.
constexpr QPoint kLineToolBoxOffset(-204, 52);

}  // namespace

FrameLineTools::FrameLineTools(QWidget& window, FrameHooks& hooks, FramePage& page,
                               ToolButton& button)
    : window_(window), page_(page), button_(button) {
  connect(&LineTools::Current(), &LineTools::BoxToggleRequested, this,
          &FrameLineTools::LineBtnClick);
  hooks.resized.Add([this] { PlaceBox(); });
  hooks.style_changed.Add([this] {
    if (box_) box_->ShowNewLineColor();
  });
  hooks.show_view_commands.Add([this](ViewType) { FollowActiveView(); });
  // An intraday chart has turned to its ticks, or back.
  hooks.press_period_button.Add([this](auto) { FollowActiveView(); });
  // It takes lines only once its data have come.
  hooks.each_second.Add(SecondStage::kViews, [this](uint32_t) {
    // Once the box shows, the repeated call finds its visibility unchanged and leaves it alone.
    if (button_.Down() && ActiveViewTakesLines()) FollowActiveView();
  });
}

FrameLineTools::~FrameLineTools() = default;

void FrameLineTools::BindItems(FrameMenus& menus, CommandExecutor& commands) {
  commands.Bind(Command::kDrawingTools, [this] {
    // A button that is down can be released in any view, but pressing it by command needs a view
    // that takes lines.
    if (button_.Down() || ActiveViewTakesLines()) LineBtnClick();
  });
  menus.CheckWhen(Command::kDrawingTools, [this] { return button_.Down(); });
}

TDrawView* FrameLineTools::ActiveChart() const {
  return qobject_cast<TDrawView*>(page_.active_view());
}

bool FrameLineTools::ActiveViewTakesLines() const {
  return ActiveChart() && ActiveChart()->TakesLines();
}

void FrameLineTools::LineBtnClick() {
  if (!box_) MakeBox();
  // The button flips first, because FollowActiveView reads its state.
  button_.SetDown(!button_.Down());
  FollowActiveView();
}

void FrameLineTools::MakeBox() {
  box_ = std::make_unique<TLineToolBox>(&window_);
  // Closing the box toggles the button as a click would, so that the button comes up with it.
  connect(box_.get(), &TLineToolBox::OnClose, this, &FrameLineTools::LineBtnClick);
  connect(box_.get(), &TLineToolBox::OnCommand, this, &FrameLineTools::RunBoxCommand);
  connect(box_.get(), &TLineToolBox::OnPlanetTable, this, [this](bool shown) {
    if (auto* chart = qobject_cast<TTechForm*>(ActiveChart())) chart->ShowPlanetTable(shown);
    FollowActiveView();
  });
  // A box made on first use has missed the earlier resizes, so it is placed at once.
  PlaceBox();
}

void FrameLineTools::PlaceBox() {
  // In a window 1000 wide the box lands at (796, 52).
  if (box_) box_->move(QPoint(window_.width(), 0) + kLineToolBoxOffset);
}

void FrameLineTools::FollowActiveView() {
  if (!box_) return;
  const auto* bars = qobject_cast<TTechForm*>(ActiveChart());
  // Set before the early return below, since two charts that both show the box can differ in their
  // planet table.
  box_->SetPlanetTableDown(bars && bars->planet_table_shown());
  const bool shown = button_.Down() && ActiveViewTakesLines();
  // The exchange stores the new state in any case; an unchanged one ends here, so the box is not
  // raised again each second.
  if (std::exchange(LineTools::Current().box_shown, shown) == shown) return;
  box_->setVisible(shown);
  shown ? box_->raise() : LineTools::Current().ReleaseToolButton();
}

void FrameLineTools::RunBoxCommand(LineTool command) {
  // This also guarantees that ActiveChart() is not null in the next line.
  if (!ActiveViewTakesLines()) return;
  DrawnLines& lines = ActiveChart()->drawn_lines();
  switch (command) {
    case LineTool::kDeleteAll:
      return lines.DeleteAllLines("删除所有的自画线吗？  ");
    case LineTool::kHideAll:
      return lines.HideAllLines();
    case LineTool::kShowAll:
      return lines.ShowAllLines();
    default:
      return ShowLineSettings();
  }
}

void FrameLineTools::ShowLineSettings() {
  const ModalScope modal;
  auto* dialog = new TLineSettings(&window_);
  connect(dialog, &TLineSettings::OnLinesChanged, this, &FrameLineTools::RepaintChartLines);
  RunModal(dialog);
}

// With `reload` the charts load their lines anew, else they are only presented again. Views that
// draw no lines are passed over.
void FrameLineTools::RepaintChartLines(bool reload) const {
  page_.ForEachView([reload](TMultiViewChild& view) {
    auto* chart = qobject_cast<TDrawView*>(&view);
    if (chart) reload ? chart->drawn_lines().LoadLines() : chart->PresentChart();
  });
}

}  // namespace vexa
