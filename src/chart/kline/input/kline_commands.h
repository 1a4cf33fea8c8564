// What the user can have a K-line chart do, from its own menus, the main menu or a hot key.
#pragma once

#include "chart/kline/model/kline_model.h"
#include "core/keys/commands.h"
#include "views/stock_choice.h"

namespace vexa {

class TTechForm;

enum class KLineAction {
  kNoExRights,
  kForwardAdjust,
  kBackwardAdjust,
  kOverlay,
  kRelativeAxis,
  kAbsoluteAxis,
  kArbitrage,
  kValueAxis,
  kPercentageAxis,
  kReverseAxis,
  kReverseSubCharts,
  kZoneStatistics,
  kDeleteIndicator,
  kParameters,
  kReferenceLines,
  kEditFormula,
  kManageFormulas,
};

class KLineCommands {
 public:
  explicit KLineCommands(TTechForm& view);

  // For the menus, which hold no state of their own.
  bool IsChecked(KLineAction action) const;
  bool IsAvailable(KLineAction action) const;
  // Does nothing unless it is available.
  void Run(KLineAction action);
  void Run(Command command);

  void SetPaneIndicator(GbkView name);
  void SetPaneCount(int count);
  void ToggleOverlay(STKPTR stock);
  void RemoveOverlays();
  void ShowZoneStatistics(TimeRange range);

 private:
  void SetExRights(ExRights mode);
  void PickOverlay(PickerMode mode);
  void ShowOverlays();
  void ToggleReverseSub();
  void StepSubFormula(int direction);
  void DeleteSelected();
  void DeletePane(int pane);
  const Formula* FormulaToChange(const QString& none_selected, const QString& is_arbitrage) const;
  void EditParameters();
  void EditFormula();
  void EditReferenceLines();

  TTechForm& view_;
  KLineModel& model_;
};

// The length of a free period; nothing when the user cancels or gives none.
std::optional<int> AskAnyPeriod(QWidget& owner, ChartCycle period);

}  // namespace vexa
