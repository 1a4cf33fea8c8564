// What the panels of the four lists share: a list under a bar of buttons, and their boxes.
//
// A box or a menu lets replies in. An action takes the keys of its records and the session's id
// before one, and looks both up afterwards.
#pragma once

#include "tradewindow/lists/list_context.h"
#include "tradewindow/lists/table/list_view.h"
#include "ui/layout/layout.h"
#include "ui/layout/make.h"

namespace vexa {

class ListPanel : public QWidget, protected SessionWatcher {
 public:
  TradeListView& list() const { return *list_; }
  void FocusList();

 protected:
  struct MenuEntry {
    // "-" is a separator.
    const char* caption;
    std::function<void()> action = {};
  };

  ListPanel(const char* name, ListContext& context, TradeListId id, TradeListView* list);

  TradeDesk& desk() const { return context_.desk; }
  TradeSession& session() const { return context_.desk.session(); }
  TradeListRequests& requests() const { return context_.requests; }
  // Null unless the session takes orders by hand.
  TradeAccount* account() const { return session().AccountForOrders(); }

  // Its action, if there is one, runs only while there is an account().
  TXPButton* MakeBarButton(const char* name, QStringView caption, std::function<void()> action);
  // The controls, "导出" at the right end, and under them `status` and the list.
  QLayout* BarAndList(LayoutItems controls, const char* export_name, QWidget* status = nullptr);
  // Runs the chosen action, if there is still the same account().
  void RunMenu(std::initializer_list<MenuEntry> entries, QPoint global);

  void ChooseContract(GbkView code, std::optional<PositionKey> position = {},
                      bool is_marked = false);
  // Answers where it has started any. Also tells where an earlier quick action still works, and of
  // lots that other orders and stops may yet open, or close under a lock.
  std::set<ContractCode> StartByHand(QuickTasks tasks);
  // After a box the keyboard goes back to the order entry.
  void FocusTradeWindow();

 private:
  QString WhyHeldBack(const QuickTasks& tasks, const ContractCode& code, int order_number) const;
  int LotsToCloseUnder(std::span<const OrderScript> locks) const;

  ListContext& context_;
  TradeListView* list_;
};

// A fill may follow while it still stands.
inline constexpr char kNoPositionsText[] = "按下时没有持仓";
// Why no lots are left to close.
const char* AllFrozenText(bool awaits_answer);

// "平仓", "反手" or "锁仓".
QString QuickActionName(QuickAction action);
// "rb2605 多仓".
QString PositionName(const PositionKey& position);

}  // namespace vexa
