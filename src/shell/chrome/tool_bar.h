// The main frame's tool bar, along the top or down the left side, drawn from the current skin.
//
//   tool_bar.Button(Tool::kRefresh).SetAction([this] { RefreshChart(); });
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include <QAbstractButton>

#include "core/settings/cycle_order.h"
#include "ui/skin/tool_image.h"
#include "views/records/view_attr.h"

namespace vexa {

enum class Tool {
  kBack,
  kTrend,  // Only down the left side, as is the next.
  kKLine,
  kStartPage,
  kNews,  // Never shown.
  kBackgroundInfo,
  kRefresh,
  kZoomIn,
  kZoomOut,
  kNextTheme,
  kNextPage,  // Never shown.
  kDrawLines,
  kAlarms,
  kTradeWindow,
  kOptionFilter,
  // These two lead the period buttons.
  kCycleReport,
  kCycleTrend,
};

// Its hint is its tool tip. It is disabled until it has an action.
class ToolButton : public QAbstractButton {
 public:
  ToolButton(QWidget* parent, ToolImage image);

  void SetAction(std::function<void()> action);

  // A click does not leave it down; its action does.
  bool Down() const { return down_; }
  void SetDown(bool down);

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  const ToolImage image_;
  std::function<void()> action_;
  bool down_ = false;
};

class ToolBar : public QWidget {
 public:
  ToolBar();

  ToolButton& Button(Tool tool) const { return *tools_[static_cast<size_t>(tool)]; }
  ToolButton& PeriodButton(ChartCycle cycle) const { return *periods_[static_cast<size_t>(cycle)]; }

  // Takes the layout and the sizes of the current skin.
  void ApplySkin();
  // Shows the buttons that apply to an active view of that type.
  void ShowViewCommands(ViewType type);
  void ReleasePeriodButtons(bool press_report);
  void PressPeriodButton(std::optional<ChartCycle> period);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent*) override { Arrange(); }

 private:
  void Arrange();

  std::vector<ToolButton*> tools_;
  std::array<ToolButton*, kChartCycleCount> periods_ = {};
  ViewType view_type_ = ViewType::kEmpty;
  // In front of the period buttons. Nothing while the bar runs down the side.
  std::optional<QRect> separator_;
};

}  // namespace vexa
