// What the trade page and the pages of the single lists share: the lists, the order entry beside
// them, and the narrow button that folds the entry away. The order tasks show in the lists' place,
// so that the user can go on with his order.
#pragma once

#include "tradewindow/pages/list_area.h"

class QBoxLayout;
class QStackedWidget;

namespace vexa {

class TXPButton;

class WorkPage : public QWidget, private SessionWatcher {
 public:
  explicit WorkPage(TradeDesk& desk);

  // These adopt what they are given.
  void SetList(ListPlace place, QWidget& list) { lists_->SetList(place, list); }
  void SetTasks(QWidget& tasks);
  void SetEntry(OrderArea& entry);

  // Null until there is one.
  OrderArea* entry() const { return entry_; }
  bool ShowsEntry() const { return entry_ && entry_->isVisible(); }
  bool HasPointerOnLists() const { return lists_->isVisible() && lists_->underMouse(); }
  // What the entry needs, whether or not it is folded away.
  QSize LeastSize() const;

  void ShowPage(TradePage page);
  // Without the order entry, no click that was meant for the page before can order anything.
  void ShowTasks(bool with_entry);

 protected:
  // A letter that neither the lists nor the entry have taken begins the next contract's code.
  void keyPressEvent(QKeyEvent* event) override;

 private:
  void Arrange();
  void ShowEntry();
  void UpdateFocusProxy();

  void OnAccountOpened() override { Arrange(); }
  void OnSettingsChanged() override { Arrange(); }

  TradeDesk& desk_;
  QBoxLayout* row_;
  OrderArea* entry_ = nullptr;
  bool only_tasks_ = false;
  TXPButton* toggle_;
  ListArea* lists_;
  QStackedWidget* content_;
};

}  // namespace vexa
