// The block tabs of a quote table. Their ids are kept in the view's attributes, and so in its page.
//
// The arrow keys select a tab without showing its block: that is a preview.
#pragma once

#include <optional>
#include <vector>

#include <QObject>

#include "views/records/view_attr.h"

namespace vexa {

class TVexaTabSet;

class ReportTabs : public QObject {
  Q_OBJECT

 public:
  ReportTabs(TVexaTabSet& strip, VIEW_ATTR_15& attr);

  int count() const { return static_cast<int>(tabs_.size()); }
  bool full() const { return tabs_.size() >= kMaxViewBlocks; }

  // Makes the tabs that the attributes list, but for blocks that are gone. The current one is
  // selected, and its block has yet to be loaded.
  void Restore();
  // Takes the tab of the block's group if there is one. False when there is no room for another.
  bool Add(BlockId id, bool may_drop_last);
  // The last tab stays.
  void CloseShown();
  void Remove(BlockId id);
  // Shows a block that holds the instrument, in a new tab if need be.
  void ShowBlockOfStock(STKPTR stock);
  // Follows blocks that were renamed or have moved to other ids.
  void OnBlocksChanged(BlockId changed);

  bool previewing() const;
  void MovePreview(int step);
  void ShowPreviewed();
  void EndPreview();

 Q_SIGNALS:
  // The attributes name another block as the current one by now.
  void BlockChosen();
  // The shown one has other instruments.
  void BlockChanged(const vexa::BLOCK& block);
  void Pressed();

 private:
  static constexpr int kNoTab = -1;

  struct Tab {
    BlockId block;
    BlockIdentity identity;
    // In full, which the caption may not be.
    BlockName name;
    QString caption;
  };

  // When choosing a tab of a server group opens the menu of that group's blocks: never where the
  // program chooses.
  enum class Offer { kNever, kForHeader, kAlways };

  static Tab TabOf(const BLOCK& block, QString caption);
  static const BLOCK* FindAgain(const Tab& tab, const BLOCK* in_its_place);
  int IndexOf(BlockId id) const;
  void Append(const BLOCK& block);
  void Replace(int index, const BLOCK& block);
  void Erase(int index);
  void Publish();
  void Select(int index);

  void TabsChange(int index, Offer offer);
  // The block itself, or what the user picks in its place; null when they pick nothing.
  const BLOCK* Choose(int index, const BLOCK& block, Offer offer);
  const BLOCK* AskForSubBlock(int index, const std::vector<const BLOCK*>& choices);
  void OnPress(int index, int offset);

  TVexaTabSet& strip_;
  VIEW_ATTR_15& attr_;
  std::vector<Tab> tabs_;
  // Of blocks that this start lacks. They are not shown, but the page keeps them in their places.
  std::vector<std::pair<size_t, BlockId>> lacking_;
  int shown_ = kNoTab;
};

}  // namespace vexa
