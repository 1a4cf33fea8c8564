// The ticket in one line at the top of the frame, for while the trade window floats. After an order
// by mouse, the keyboard goes to its focus proxy.
#pragma once

#include <QWidget>

#include "platform/gui/keys.h"
#include "platform/os/color.h"
#include "tradewindow/entry/entry_fields.h"

namespace vexa {

class OrderButton;

class QuickDealBar : public QWidget {
  Q_OBJECT

 public:
  explicit QuickDealBar(EntryTicket& ticket);

  void SetColor(Color color);
  void FocusPrice();
  OrderButton& button(EntryOrderIndex order) const { return *orders_[order]; }
  bool HasOrderButton(const QWidget* widget) const;

  // For a key on its way to a control of the bar. True when it is used up.
  bool TakeKey(const QWidget& focus, const QKeyEvent& event);

 Q_SIGNALS:
  void OrderSent();

 private:
  OrderButton* MakeOrderButton(const EntryOrder& order);
  // What can take the focus, from left to right.
  QList<QWidget*> Chain() const;
  void MoveAlong(const QWidget& focus, int steps) const;
  bool Step(const QWidget& focus, SpinDirection way);

  EntryTicket& ticket_;
  EntryFields* fields_;
  QList<OrderButton*> orders_;
};

}  // namespace vexa
