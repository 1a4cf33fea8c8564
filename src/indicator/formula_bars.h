// Feeds the formulas the bars that a chart hands it, adjusted for rights as the chart wishes.
#pragma once

#include <span>
#include <vector>

#include "formula/calculation.h"
#include "marketdata/history/kline_bar.h"
#include "marketdata/history/periods.h"
#include "marketdata/market/instrument.h"
#include "marketdata/market/stk_ptr.h"

namespace vexa {

// Cheap to make, and owns nothing: keep one on the stack while calculating. UI thread only.
class CVxDataReady final : public FormulaInput {
 public:
  // Without a record, prices count as they are stored. `price_factor` brings them to another unit.
  CVxDataReady(STKPTR stock, const IDS* record, AgentPeriod period, std::span<const KLineBar> bars,
               double price_factor = 1);
  CVxDataReady(const CVxDataReady&) = delete;
  CVxDataReady& operator=(const CVxDataReady&) = delete;
  ~CVxDataReady() override;

  // Those of all the sources that exist; they need live quotes.
  static std::vector<STKPTR> InstrumentsInUse();

  STKPTR stock() const { return stock_; }
  AgentPeriod period() const { return period_; }
  std::span<const KLineBar> bars() const { return bars_; }

  size_t BarCount() const override { return bars_.size(); }
  void Read(BarField field, size_t first, std::span<double> values) const override;
  double PriceUnit() const override { return 1 / divisor_; }

 private:
  STKPTR stock_;
  double divisor_;
  AgentPeriod period_;
  std::span<const KLineBar> bars_;
};

}  // namespace vexa
