// The four ways in which a condition order can fire, each with its own controls.
#pragma once

#include "orderentry/dialogs/price_spin.h"
#include "tradesession/conditions/condition_terms.h"
#include "ui/layout/make.h"

namespace vexa {

class TDateTimePicker;

class ConditionTriggerPanel : public QWidget {
  Q_OBJECT

 public:
  explicit ConditionTriggerPanel(const PriceSpin::Contract& contract);

  ConditionWay way() const;
  ConditionTrigger Trigger() const;
  // Of a local order.
  void SetTrigger(const ConditionTrigger& trigger);
  void ForbidServer();
  // They were another contract's.
  void ForgetPrices();
  // For the Tab key, with the dialog's field for the contract in its place.
  std::vector<QWidget*> TabOrder(QWidget* contract) const;
  // Gives the keyboard to what the chosen way asks for.
  void Focus();

 Q_SIGNALS:
  void WayChanged();

 private:
  struct PriceLine {
    TXPComboBox* source;
    TXPComboBox* comparison;
    PriceSpin* price;
  };

  TXPRadioButton* ButtonOf(ConditionWay way) const { return ways_.at(CodeOf(way)); }
  const PriceLine& line() const { return way() == ConditionWay::kServerPrice ? server_ : local_; }
  void SetTime(CTime32 time);

  std::array<TXPRadioButton*, 4> ways_;
  PriceLine local_;
  PriceLine server_;
  SpinEdit* confirmations_;
  TDateTimePicker* time_;
};

}  // namespace vexa
