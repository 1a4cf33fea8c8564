// A page window on the screen, without the main frame.
#pragma once

#include "views/panes/multi_view_main.h"

namespace vexa {

// Plays the frame's part, and remembers what it was asked.
class TestPage : public ViewHost {
 public:
  // Needs a loaded store. It is the frame for messages, and opens the views that are asked of it:
  // blank ones for the kinds that the factory lacks.
  explicit TestPage(ViewFactory factory = {}, QSize size = {1000, 600});
  ~TestPage() override;

  TMultiViewMain& window() { return window_; }
  TMultiViewChild& active() { return *window_.active_view(); }
  // Shows a page of one pane, and returns its view, initialised.
  TMultiViewChild& Show(const VIEW_ATTR_15& attr);
  // Posts a pane message for the active view, and waits for what comes of it.
  TMultiViewChild& Run(Msg command);

  void NotifyViews(const ViewNotice& notice) override { window_.NotifyViews(notice); }
  void ShowViewCommands(ViewType type) override { commands_shown_for = type; }
  void ReleasePeriodButtons(bool press_report) override { report_button_down = press_report; }
  void PressPeriodButton(std::optional<ChartCycle>) override { report_button_down = false; }
  void OnPageSavedAs(int position) override { saved_as = position; }
  std::optional<BlockId> ChooseBlock(QWidget&) override { return block_to_choose; }
  std::optional<BlockId> ChooseUserBlock(QWidget&) override { return block_to_choose; }
  void EditUserBlocks() override { ++block_edits; }
  std::optional<PickedStock> PickStock(QWidget&, const PickerSetup& setup) override {
    picker_setup = setup;
    return stock_to_pick;
  }
  void AddAlarm(QWidget&, STKPTR stock) override { alarm_asked_for = stock; }
  void EditOptions(TMultiViewChild& view) override { options_asked_for = view.type(); }

  std::optional<ViewType> commands_shown_for;
  bool report_button_down = false;
  std::optional<int> saved_as;
  std::optional<BlockId> block_to_choose;
  std::optional<PickedStock> stock_to_pick;
  std::optional<PickerSetup> picker_setup;
  std::optional<STKPTR> alarm_asked_for;
  int block_edits = 0;
  std::optional<ViewType> options_asked_for;
  int subscription_refreshes = 0;

 private:
  Mailbox mailbox_;
  TMultiViewMain window_;
};

}  // namespace vexa
