// Lets the user pick one instrument, from the tree of markets or by typing.
#pragma once

#include <optional>

#include "ui/layout/dialog.h"
#include "views/stock_choice.h"

namespace vexa {

class BlockTree;
class StockListBox;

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
