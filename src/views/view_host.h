// What the page and its views need of the main frame.
#pragma once

#include <optional>

#include "platform/os/msg.h"
#include "views/records/view_attr.h"
#include "views/stock_choice.h"
#include "views/view_notice.h"

class QWidget;

namespace vexa {

enum class ChartCycle : uint8_t;
class TMultiViewChild;

class ViewHost {
 public:
  virtual ~ViewHost() = default;

  // Tells every view of the page, and whatever else in the frame cares.
  virtual void NotifyViews(const ViewNotice& notice) = 0;

  // A view of that type has become the active one: show the commands that apply to it.
  virtual void ShowViewCommands(ViewType type) = 0;
  // Releases the period buttons and menu items, but for the quote table's button if so asked.
  virtual void ReleasePeriodButtons(bool press_report) = 0;
  // Releases the others. Nothing stands for the minute chart.
  virtual void PressPeriodButton(std::optional<ChartCycle> period) = 0;

  // The page was saved under a name, and is the one at `position` in the page table.
  virtual void OnPageSavedAs(int position) = 0;

  // These let the user pick any block, and one of their own.
  virtual std::optional<BlockId> ChooseBlock(QWidget& owner) = 0;
  virtual std::optional<BlockId> ChooseUserBlock(QWidget& owner) = 0;
  virtual void EditUserBlocks() = 0;
  // Nothing when the user cancels.
  virtual std::optional<PickedStock> PickStock(QWidget& owner, const PickerSetup& setup) = 0;
  // Asks for the limits of a new alarm on that instrument.
  virtual void AddAlarm(QWidget& owner, STKPTR stock) = 0;
  // Shows the page of the settings dialog that concerns a table or a chart.
  virtual void EditOptions(TMultiViewChild& view) = 0;
};

// To the frame: show this in the linked views, or else in the active pane.
struct OpenViewRequest {
  static constexpr Msg kId = Msg::kQuote;
  VIEW_ATTR_15 attr;
};

// Sent to the frame: the other linked charts follow this view's instrument.
struct LinkedViewChanged {
  static constexpr Msg kId = Msg::kLinkedViewChanged;
  const TMultiViewChild& view;
};

// Sent to the frame.
struct BlockDeleted {
  static constexpr Msg kId = Msg::kBlockDeleted;
  BlockId block;
};

// To the frame: subscribe to everything afresh. The bare message sends only the differences.
struct ResendSubscriptions {
  static constexpr Msg kId = Msg::kRefreshSubscriptions;
};

}  // namespace vexa
