// The list of blocks: to pick one, or to create, change and delete the user's own.
#pragma once

#include <functional>
#include <optional>

#include "marketdata/block/block.h"
#include "ui/controls/lists/xp_list_box.h"
#include "ui/layout/dialog.h"

namespace vexa {

// What the editor has done to a user block. It is saved by then.
enum class BlockEdit { kCreated, kChanged, kDeleted };

class TEdtBlk : public Dialog {
 public:
  using Listener = std::function<void(BlockEdit, BlockId)>;

  // Each gives the block that was selected at OK.
  static std::optional<BlockId> Pick(QWidget& owner, BlockKind lowest, BlockKind highest,
                                     const QString& title = {});
  // One of the user's, who gets a first one if he has none.
  static std::optional<BlockId> PickUserBlock(QWidget& owner, const QString& title = {});
  static std::optional<BlockId> EditUserBlocks(QWidget& owner, Listener listener);
  // The same, but a double click picks the block instead of editing it.
  static std::optional<BlockId> PickOrEditUserBlock(QWidget& owner, Listener listener,
                                                    const QString& title);

 private:
  enum class Mode { kPick = 0, kEdit = 1, kPickOrEdit = 2 };

  static std::optional<BlockId> Run(QWidget& owner, Mode mode, BlockKind lowest, BlockKind highest,
                                    Listener listener, const QString& title = {});
  TEdtBlk(QWidget& owner, Mode mode, Listener listener, std::optional<BlockId>& chosen);

  void AddRow(const BLOCK& block);
  BLOCK* SelectedBlock() const;
  void CreateBlock();
  void ModifyBlock();
  void DeleteBlock();
  void SaveAndTell(BlockEdit edit, BlockId id);
  bool Commit() override;

  Listener listener_;
  std::optional<BlockId>& chosen_;
  TXPListBox* list_ = Make<TXPListBox>("ListBox1");
  // By row. Ids would not outlive a reload of the blocks behind the dialog.
  std::vector<Gbk> identities_;
};

}  // namespace vexa
