// The inputs that every face of the ticket has. They show it, and hand it what the user does.
#pragma once

#include "tradewindow/entry/entry_orders.h"
#include "tradewindow/entry/entry_ticket.h"

class QWidget;

namespace vexa {

class ContractBox;
class OrderButton;
class StepInput;
class TXPComboBox;
class VolumeInput;

struct EntryFieldNames {
  const char* contract;
  const char* volume;
  const char* volume_spin;
  const char* price;
  const char* price_spin;
};

// The face lays them out, and so comes to own them.
class EntryFields : public QObject {
  Q_OBJECT

 public:
  EntryFields(EntryTicket& ticket, const EntryFieldNames& names, ChosenBy chooser, QWidget& face);

  ContractBox* contract() const { return contract_; }
  VolumeInput* volume() const { return volume_; }
  StepInput* price() const { return price_; }

  // The bar goes without these. The second also gives the price its list of kinds.
  TXPComboBox* MakeHedgeBox(const char* name);
  TXPComboBox* MakePriceTypeBox(const char* name, const char* kind_list_name);
  TXPComboBox* price_type() const { return price_type_; }

  // For the face, once it is laid out: the Tab key leads from the contract to the volume and the
  // price, and comes to the lists of choices last.
  void PutInTabOrder() const;

  // The price, or at the market its type.
  QWidget* PriceField() const;
  // 1 stands for a limit. 3 would be the market, which no stray key may choose.
  bool TakePriceTypeDigit(const QWidget& focus, int digit);

 private:
  void Show();
  void ShowHedges();
  void LeaveCode();
  void StepPrice(SpinDirection way);

  EntryTicket& ticket_;
  ChosenBy chooser_;
  ContractBox* contract_;
  VolumeInput* volume_;
  StepInput* price_;
  TXPComboBox* hedge_ = nullptr;
  std::vector<HedgeFlag> hedges_;
  TXPComboBox* price_type_ = nullptr;
};

// Runs `place` for each press of the button that the ticket does not hold back. It answers whether
// an order has gone out.
void PlaceOnPress(OrderButton& button, EntryTicket& ticket, const EntryOrder& order,
                  std::function<bool()> place);

// Keeps the button disabled where the broker does not want the query.
void EnableAsMaxVolumeQuery(QWidget& button, const EntryTicket& ticket);

}  // namespace vexa
