// Between the frame and the page: it is the views' host, and hands the frame's messages on to them.
#pragma once

#include "views/view_host.h"

namespace vexa {

class FrameAlarms;
struct FrameHooks;
class FramePage;
class Mailbox;
class SettingsCommands;

// Everything the constructor takes is passed by reference, and most of it is kept that way, so
// those objects must outlive the router.
class ViewRouter : public ViewHost {
 public:
  // The mailbox is the one argument without a member of its own below.
  ViewRouter(QWidget& window, FrameHooks& hooks, Mailbox& mailbox, FramePage& page,
             FrameAlarms& alarms, SettingsCommands& settings);

  void NotifyViews(const ViewNotice& notice) override;
  void ShowViewCommands(ViewType type) override;
  void ReleasePeriodButtons(bool press_report) override;
  // The period may be empty, and FrameHooks::press_period_button carries the same optional type,
  // so its listeners have to cope with a call that names no period.
  void PressPeriodButton(std::optional<ChartCycle> period) override;
  void OnPageSavedAs(int position) override;
  std::optional<BlockId> ChooseBlock(QWidget& owner) override;
  std::optional<BlockId> ChooseUserBlock(QWidget& owner) override;
  void EditUserBlocks() override;
  std::optional<PickedStock> PickStock(QWidget& owner, const PickerSetup& setup) override;
  void AddAlarm(QWidget& owner, STKPTR stock) override;
  void EditOptions(TMultiViewChild& view) override;

 private:
  // The leader is const: it is read to tell the other views what to show, and is not itself
  // changed.
  void ShowInLinkedCharts(const TMultiViewChild& leader);

  QWidget& window_;
  FrameHooks& hooks_;
  FramePage& page_;
  FrameAlarms& alarms_;
  SettingsCommands& settings_;
};

}  // namespace vexa
