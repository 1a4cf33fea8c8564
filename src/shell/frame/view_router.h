// Between the frame and the page: it is the views' host, and hands the frame's messages on to them.
#pragma once

#include "views/view_host.h"

namespace vexa {

class TMFrame;

class ViewRouter : public ViewHost {
 public:
  explicit ViewRouter(TMFrame& frame);

  void NotifyViews(const ViewNotice& notice) override;
  void ShowViewCommands(ViewType type) override;
  void ReleasePeriodButtons(bool press_report) override;
  void OnPageSavedAs(int position) override;
  std::optional<BlockId> ChooseBlock(QWidget& owner) override;
  std::optional<BlockId> ChooseUserBlock(QWidget& owner) override;
  void EditUserBlocks() override;
  void AddAlarm(QWidget& owner, STKPTR stock) override;
  void EditOptions(TMultiViewChild& view) override;

  // Loads the current theme again and restyles everything. Other fonts show other rows, so refresh
  // the subscriptions afterwards.
  void ReloadStyle();

 private:
  void ShowInLinkedCharts(const TMultiViewChild& leader);

  TMFrame& frame_;
};

}  // namespace vexa
