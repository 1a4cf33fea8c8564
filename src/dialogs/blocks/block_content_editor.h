// The editor of one user block's name and instruments. It changes no block itself.
#pragma once

#include <optional>
#include <vector>

#include "dialogs/search/stock_matcher.h"
#include "marketdata/block/block.h"
#include "ui/layout/dialog.h"

namespace vexa {

class BlockTree;
class StockListBox;

class TModiBk : public Dialog {
 public:
  struct Content {
    Gbk name;
    std::vector<STKPTR> stocks;
  };

  // Null is for a new block. Nothing when the user cancels.
  static std::optional<Content> Edit(QWidget& owner, const BLOCK* block);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  static constexpr int kMaxTyped = 6;

  TModiBk(QWidget& owner, const BLOCK* block, std::optional<Content>& result);

  QBoxLayout* MakeButtons();
  void FilterCandidates();
  void AddSelected();
  void AddOnlyCandidate();
  bool IsNameTaken(GbkView name) const;
  bool Commit() override;

  std::optional<Content>& result_;
  // Empty for a new block.
  Gbk identity_;
  PinyinMatcher pinyin_;
  TXPEdit* name_ = MakeEdit("Edit1", sizeof(BlockName) - 1);
  TXPEdit* filter_ = MakeEdit("Edit2", kMaxTyped);
  StockListBox* members_;
  StockListBox* candidates_;
  BlockTree* tree_;
};

}  // namespace vexa
