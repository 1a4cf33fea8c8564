// The ticket with a choice between opening and closing, and two buttons. The order panels' tabs
// stand in its place, but a double click on a chart still presses its buttons.
#pragma once

#include <QWidget>

#include "platform/gui/keys.h"
#include "tradewindow/entry/entry_fields.h"

class QLabel;

namespace vexa {

class PriceButton;
class TXPButton;
class TXPCheckBox;

class SimpleEntry : public QWidget {
  Q_OBJECT

 public:
  explicit SimpleEntry(EntryTicket& ticket);

  // Presses the one button that is on offer, if that is so.
  void ClickOrderButtonForMode();
  void ShowPrices();
  const EntryFields& fields() const { return *fields_; }
  // For a key on its way to a control of the entry. True when it is used up.
  bool TakeKey(const QWidget& focus, const QKeyEvent& event);

 Q_SIGNALS:
  void ConditionOrderWanted();

 protected:
  void mousePressEvent(QMouseEvent* event) override;

 private:
  PriceButton* MakeOrderButton(const char* name, TradeDirection direction);
  void FillModes();
  void Show();
  void PlaceOrder(TradeDirection direction);

  bool MoveOn(const QWidget& focus) const;
  void MoveUp(const QWidget& focus) const;
  bool TakeDigit(const QWidget& focus, int digit);

  EntryTicket& ticket_;
  EntryFields* fields_;
  TXPComboBox* modes_;
  TXPCheckBox* auto_offset_;
  TXPButton* query_;
  QLabel* message_;
  PriceButton* buy_;
  PriceButton* sell_;
};

}  // namespace vexa
