// Turns what the user asks for into the right view, without their arranging panes: a view of the
// page is used again if there is one, and else the active pane gets a new one.
//
// Without an active view, nothing here does anything.
#pragma once

#include "core/settings/cycle_order.h"
#include "platform/os/msg.h"
#include "views/records/view_attr.h"

namespace vexa {

class FramePage;
class TMultiViewChild;
class TReport;

class ViewNavigator {
 public:
  explicit ViewNavigator(FramePage& page) : page_(page) {}

  // Both may be null.
  TMultiViewChild* active_view() const;
  TReport* ActiveQuoteTable() const;
  bool HasPage() const;

  // One of the pane messages, for the active view.
  void PostToPage(Msg command);
  void TogglePaneZoom();
  void GoBack();
  // +1 enlarges what the active view shows, and -1 reduces it.
  void Zoom(int step);

  // With kNone, only turns to a quote table. The result may be null.
  TReport* OpenBlockInQuoteView(BlockId block);
  // As the block menu does it: a new table shows this block alone.
  void ShowBlock(BlockId block);
  // The first of the user's blocks, which is made if they have none.
  void ShowOwnBlock();
  void ShowRanking(BlockId block);

  // These show the active view's instrument, and hand on the list that it was chosen from.
  void ShowChart(ViewType type);
  // From a trend chart to K-lines, and from elsewhere to the trend chart.
  void SwitchChart();
  void SetActivePeriod(ChartCycle period);
  void ShowBackground();

  void ShowTrendOf(STKPTR stock);
  // To a view of the record's type, linked or not, as it is. The result may be null.
  TMultiViewChild* TurnToAnyView(const VIEW_ATTR_15& attr);

 private:
  bool HasInstrument() const;
  // The other of the pane's two charts is as the user left it.
  VIEW_ATTR_15 ForActiveInstrument(ViewType type) const;

  FramePage& page_;
};

}  // namespace vexa
