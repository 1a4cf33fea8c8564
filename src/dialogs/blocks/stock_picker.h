// Lets the user pick one instrument, from the tree of markets or by typing.
#pragma once

#include <optional>

#include "marketdata/block/block.h"
#include "ui/layout/dialog.h"

namespace vexa {

class BlockTree;
class StockListBox;

enum class PickerMode { kPlain = 0, kKLineOverlay = 1, kArbitrage = 2, kTrendOverlay = 3 };

struct PickerSetup {
  PickerMode mode = PickerMode::kPlain;
  // The block to show first, or else the first one that holds `stock`.
  BlockId block = BlockId::kNone;
  STKPTR stock;
};

struct PickedStock {
  enum class Price { kOpen, kHigh, kLow, kClose };
  enum class Comparison { kSpread, kRatio, kBoth };

  STKPTR stock;
  // For an overlay on a K-line chart.
  bool relative_axis = true;
  // For an arbitrage chart.
  Price price = Price::kClose;
  Comparison comparison = Comparison::kSpread;
};

class TSelStockDlg : public Dialog {
 public:
  // Nothing when the user cancels.
  static std::optional<PickedStock> Pick(QWidget& owner, const PickerSetup& setup = {});

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  TSelStockDlg(QWidget& owner, const PickerSetup& setup, PickedStock& picked);

  QWidget* MakeOptions(PickerMode mode);
  void FillList();
  void StartSearch(const QString& typed);
  bool Commit() override;

  PickedStock& picked_;
  BlockTree* tree_;
  StockListBox* list_;
};

}  // namespace vexa
