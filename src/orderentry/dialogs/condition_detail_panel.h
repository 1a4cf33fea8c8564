// What the full view of the condition dialog adds: price, volume, validity, time-out and stops.
#pragma once

#include "orderentry/dialogs/price_spin.h"
#include "tradesession/sheets/condition_sheet.h"
#include "ui/layout/make.h"

namespace vexa {

class PriceKindList;

inline constexpr int kConditionCaptionWidth = 36;

// The captions of the dialog's rows, which stand in one column.
QLabel* MakeConditionCaption(QStringView text);

class ConditionDetailPanel : public QWidget {
  Q_OBJECT

 public:
  static constexpr int kUsualTimeOut = 5;

  // `fallback` takes the place of a text that is no price, when the user leaves it.
  ConditionDetailPanel(const PriceSpin::Contract& contract, PriceKind fallback);

  void SetTerms(const ConditionTerms& terms);
  void ReadTerms(ConditionTerms& terms) const;
  // A server order has a fixed or the market price and nothing else; only an opening has stops.
  void SetOrderKind(bool for_server, bool opens);
  std::vector<QWidget*> TypedFields() const;
  void Focus(ConditionField field);
  // They were another contract's. The price returns to its default kind.
  void ForgetPrices();

  static bool PriceAllowsTimeOut(const QString& text);

 Q_SIGNALS:
  void PriceOrVolumeChanged();

 protected:
  // In the price's field, the arrow keys pick its kind, as in a drop-down list. A number stays.
  bool eventFilter(QObject* field, QEvent* event) override;

 private:
  void ConnectPrice();
  void ConnectVolume();
  QString price_text() const { return price_->edit().text(); }
  // A broken one stays, to be refused, where a kind would take the place of nothing.
  bool HoldsNumber() const;
  void SetPriceKind(PriceKind kind);
  void OpenPriceList();
  void MendPrice();
  void ShowTimeOutIfAllowed();

  PriceKind fallback_;
  bool for_server_ = false;
  // The kind of price that gave way to the market's, and comes back with a local order.
  QString local_price_;

  PriceSpin* price_;
  PriceKindList* price_list_;
  SpinEdit* volume_;
  TXPComboBox* validity_ = MakeComboBox("XPComboBox3", {"永久", "当日"});
  TXPCheckBox* times_out_ = MakeCheckBox("XPCheckBox8", u"如果");
  SpinEdit* seconds_;
  TXPCheckBox* reorder_ = MakeCheckBox("XPCheckBox3", u"并重新下单");
  PriceSpin* stop_loss_;
  PriceSpin* trailing_;
  PriceSpin* take_profit_;
  QWidget* time_out_row_;
  QWidget* stops_row_;
};

}  // namespace vexa
