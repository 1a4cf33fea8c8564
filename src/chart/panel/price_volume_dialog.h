// 价量分布图设置: which trades the price profile counts.
#pragma once

#include <optional>

#include "chart/figures/price_volume_range.h"
#include "ui/layout/dialog.h"
#include "views/records/stored_fields.h"

namespace vexa {

class TDateTimePicker;

class TPriceVolumeSettingDialog : public Dialog {
 public:
  // Nothing when the user cancels, or the instrument is gone by the time of OK.
  static std::optional<PriceVolumeRange> Ask(QWidget& owner, STKPTR stock, PriceVolumeRange range);

 private:
  TPriceVolumeSettingDialog(QWidget& owner, const LoadedStock& stock, PriceVolumeRange& range);

  void Fill();
  PriceVolumeRange Entered() const;
  bool Commit() override;

  PriceVolumeRange& range_;
  StockText stock_text_;
  TradingHours hours_;
  int zone_shift_;

  SpinEdit* lots_ = MakeSpinEdit("VolumeLimit", "VolumeUpDown", 0, kMostFilterLots);
  SpinEdit* minutes_ = MakeSpinEdit("TimeLimit", "TimeUpDown", 0, kMinutesPerDay);
  TXPRadioButton* all_ = MakeRadioButton("All", u"全部", true);
  TXPRadioButton* latest_ = MakeRadioButton("Near", u"最近");
  TXPRadioButton* between_ = MakeRadioButton("Range", u"从");
  TDateTimePicker* start_;
  TDateTimePicker* end_;
  TXPCheckBox* as_default_ = MakeCheckBox("Default", u"保存为默认设置");
};

}  // namespace vexa
