// The order entry for the keyboard: the ticket above a pad of buttons, each with a key of its own.
#pragma once

#include "platform/gui/keys.h"
#include "tradewindow/entry/entry_fields.h"
#include "ui/controls/panels.h"

class QLabel;

namespace vexa {

class OrderButton;
class TXPButton;
class TXPEdit;

class ClassicEntry : public QWidget {
  Q_OBJECT

 public:
  explicit ClassicEntry(EntryTicket& ticket);
  ~ClassicEntry() override;

  // The pad lights up while its keys work.
  void FocusButtons() { PadRest()->setFocus(); }
  // For whoever has not gone there himself: no arrow leads on, as it may be meant for a list.
  void FocusPad() { pad_->setFocus(); }
  bool HasFocusOnButtons() const;
  void FocusContract();
  void FocusPrice();
  OrderButton& button(EntryOrderIndex order) const { return *orders_[order]; }

  void ShowPrices();
  const EntryFields& fields() const { return *fields_; }
  // For a key on its way to a control of the entry. True when it is used up.
  bool TakeKey(const QWidget& focus, const QKeyEvent& event);

 Q_SIGNALS:
  void CancelAllWanted();
  void ConditionOrderWanted();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void mousePressEvent(QMouseEvent*) override { FocusContract(); }

 private:
  QLayout* MakeForm();
  void FillPad();
  // Where the keyboard waits in the pad, and Enter does no harm.
  QWidget* PadRest() const;
  void Show();
  void LightPad();

  // These are in classic_entry_keys.cpp.
  bool MoveOn(const QWidget& focus) const;
  void MoveDown(const QWidget& focus) const;
  void MoveUp(const QWidget& focus) const;
  bool MoveSideways(const QWidget& focus, VirtualKey key) const;
  TXPButton* ButtonOfKey(VirtualKey key) const;

  EntryTicket& ticket_;
  EntryFields* fields_;
  TXPEdit* funds_;
  QLabel* max_open_;
  QLabel* bid_;
  QLabel* ask_;
  TPanel* pad_;
  std::array<OrderButton*, kEntryOrders.size()> orders_{};
  TXPButton* cancel_all_ = nullptr;
  TXPButton* query_ = nullptr;
  TXPButton* condition_ = nullptr;
};

}  // namespace vexa
