/*
 * Keeps three things in agreement: the list of tabs, the strip that draws them, and the block ids
 * in the view's attributes. Edits change the list and then go through Publish, which rewrites the
 * other two. Showing a tab goes through TabsChange, which may first ask for a block of the group,
 * then selects the tab and emits BlockChosen. The strip's own index may run ahead of the shown
 * tab, and that difference is the preview.
 */
#include "quote/tabs/report_tabs.h"

#include <algorithm>

#include "core/text.h"
#include "marketdata/block/block_group.h"
#include "quote/tabs/block_tabs.h"
#include "quote/tabs/tab_strip_look.h"
#include "ui/controls/tabs/tab_set.h"
#include "ui/window/menu_item.h"
#include "views/records/stored_names.h"

namespace vexa {

ReportTabs::ReportTabs(TVexaTabSet& strip, VIEW_ATTR_15& attr) : strip_(strip), attr_(attr) {
  connect(&strip, &TVexaTabSet::OnDrawBackGround, this, &DrawTabStripBackground);
  connect(
      &strip, &TVexaTabSet::OnDrawItem, this,
      [this](Canvas& canvas, const Rect& rect, const QString& caption, bool selected, bool hot) {
        DrawTab(canvas, rect, caption, selected || hot);
        // The strip's selected tab gets the mark only while it differs from the shown one.
        if (selected && previewing()) DrawTabPreviewMark(canvas, rect);
      });
  connect(&strip, &TVexaTabSet::OnMouseDown, this, &ReportTabs::Pressed);
  connect(&strip, &TVexaTabSet::OnLButtonDown, this, &ReportTabs::OnPress);
}

void ReportTabs::Restore() {
  tabs_.clear();
  lacking_.clear();
  shown_ = kNoTab;
  for (size_t place = 0; place < attr_.blocks.size(); ++place) {
    const BlockId id = attr_.blocks[place];
    const BLOCK* block = Blocks().FindBlockById(id);
    if (block && !full()) tabs_.push_back(TabOf(*block, TabCaption(*block)));
    // The place is the index in the saved list, counted before any tab is left out, so that
    // Publish can put the id back there.
    if (IsStandIn(id)) lacking_.emplace_back(place, id);
  }
  // A current block without a tab gives index -1, which becomes the first tab. Select emits
  // nothing, so the caller has to load the block.
  tabs_.empty() ? Publish() : Select(std::max(IndexOf(attr_.current_block), 0));
}

bool ReportTabs::Add(BlockId id, bool may_drop_last) {
  const BLOCK* block = Blocks().FindBlockById(id);
  // A block that is gone counts as done, so false means only that there is no room.
  if (!block) return true;
  // Tabs are compared by group head, so a tab that has gone over to another block of the group
  // still counts as the group's tab.
  const auto tab = std::ranges::find(tabs_, GroupHeadOf(id),
                                     [](const Tab& each) { return GroupHeadOf(each.block); });
  const int index = static_cast<int>(tab - tabs_.begin());
  if (tab == tabs_.end()) {
    if (full() && !may_drop_last) return false;
    Append(*block);
    TabsChange(count() - 1, Offer::kForHeader);
  } else if (tab->block != id) {
    Replace(index, *block);
  } else if (index != shown_) {
    TabsChange(index, Offer::kForHeader);
  }
  EndPreview();
  return true;
}

void ReportTabs::CloseShown() {
  if (count() < 2 || shown_ == kNoTab) return;
  // Worked out before Erase, which resets shown_. Closing tab 2 shows tab 1; closing tab 0 shows
  // the one that moves into its place.
  const int before = std::max(shown_ - 1, 0);
  Erase(shown_);
  TabsChange(before, Offer::kNever);
}

void ReportTabs::Remove(BlockId id) {
  const int index = IndexOf(id);
  if (index == kNoTab) return;
  if (index != shown_) return Erase(index);
  if (count() > 1) return CloseShown();
  // The last tab is not closed but replaced with the first block of the default page. Restore does
  // not emit BlockChosen, so that follows by hand.
  attr_.blocks = {DefaultViewAttr(ViewType::kReport).blocks.front()};
  Restore();
  Q_EMIT BlockChosen();
}

void ReportTabs::ShowBlockOfStock(STKPTR stock) {
  if (const std::optional<BlockId> tab = FindTabOfStock(attr_, stock)) {
    if (IndexOf(*tab) != shown_) TabsChange(IndexOf(*tab), Offer::kNever);
    return;
  }
  const BLOCK* block = Blocks().FindBlockById(Blocks().FindBlockOfStock(stock));
  // The lookup may name a block that lacks the instrument, and no tab is opened for such a one.
  if (!block || !block->Contains(stock)) return;
  Append(*block);
  TabsChange(count() - 1, Offer::kNever);
}

void ReportTabs::OnBlocksChanged(BlockId changed) {
  bool reload = false;
  bool is_another = false;
  for (int index = 0; index < count(); ++index) {
    Tab& tab = tabs_[index];
    // Copied before the tab is overwritten below, since the old identity and id decide whether the
    // shown table must be reloaded.
    const BlockIdentity old_identity = tab.identity;
    const BLOCK* block = Blocks().FindBlockById(tab.block);
    const BlockId old_id = tab.block;
    if (!block || block->name.view() != tab.name.view()) {
      block = FindAgain(tab, block);
      if (block) tab = TabOf(*block, TabCaption(*block));
    }
    if (index != shown_) continue;
    reload = old_id == changed || old_id != tab.block;
    is_another = !block || old_identity.view() != tab.identity.view();
  }
  // The new ids and captions must be in the attributes and the strip before any signal goes out,
  // even when only hidden tabs have changed.
  Publish();
  if (!reload) return;
  // Other content in the shown tab counts as a newly chosen block; the same block with changed
  // items only emits BlockChanged.
  if (is_another) return TabsChange(shown_, Offer::kNever);
  attr_.current_block = tabs_[shown_].block;
  Q_EMIT BlockChanged(*Blocks().FindBlockById(attr_.current_block));
}

bool ReportTabs::previewing() const { return strip_.TabIndex() != shown_; }

void ReportTabs::MovePreview(int step) {
  // Stops at either end instead of wrapping round. Only the strip's index moves, so the shown
  // block and the attributes stay.
  if (count() > 0) strip_.SetTabIndex(std::clamp(strip_.TabIndex() + step, 0, count() - 1));
}

void ReportTabs::ShowPreviewed() { TabsChange(strip_.TabIndex(), Offer::kForHeader); }

void ReportTabs::EndPreview() {
  strip_.SetTabIndex(shown_);
  strip_.update();
}

ReportTabs::Tab ReportTabs::TabOf(const BLOCK& block, QString caption) {
  return {block.id, block.identity, block.name, std::move(caption)};
}

// Only the user's own blocks get new names; any other has moved to another id, or is gone.
const BLOCK* ReportTabs::FindAgain(const Tab& tab, const BLOCK* in_its_place) {
  // Same slot and same identity under another name means that the user has renamed the block.
  if (in_its_place && in_its_place->kind == BlockKind::kUser &&
      in_its_place->identity.view() == tab.identity.view()) {
    return in_its_place;
  }
  const BLOCK* moved = Blocks().FindBlockByName(tab.name);
  // When the name is found nowhere, a slot that is now empty gives null and the tab stays as it
  // was, while a slot taken by another block sends the tab to the first block.
  return moved || !in_its_place ? moved : Blocks().FindBlockById(BlockId::kFirst);
}

int ReportTabs::IndexOf(BlockId id) const {
  const auto tab = std::ranges::find(tabs_, id, &Tab::block);
  return tab == tabs_.end() ? kNoTab : static_cast<int>(tab - tabs_.begin());
}

void ReportTabs::Append(const BLOCK& block) {
  // In a full strip the last tab gives way, even if it is the shown one; callers then select the
  // new tab.
  if (full()) Erase(count() - 1);
  tabs_.push_back(TabOf(block, TabCaption(block)));
  Publish();
}

// A header gives way to the block that the user picks, and the tab is left alone without one.
void ReportTabs::Replace(int index, const BLOCK& block) {
  if (const BLOCK* chosen = Choose(index, block, Offer::kForHeader)) {
    tabs_[index] = TabOf(*chosen, SubBlockCaption(*chosen));
    TabsChange(index, Offer::kNever);
  }
}

void ReportTabs::Erase(int index) {
  tabs_.erase(tabs_.begin() + index);
  // Keeps shown_ on the same tab: with tab 3 shown, erasing tab 1 makes it 2. Erasing the shown
  // tab leaves none until the caller selects another.
  if (index <= shown_) shown_ = index == shown_ ? kNoTab : shown_ - 1;
  Publish();
}

void ReportTabs::Publish() {
  QStringList captions;
  attr_.blocks.clear();
  for (const Tab& tab : tabs_) {
    attr_.blocks.push_back(tab.block);
    captions.append(tab.caption);
  }
  // The places are in rising order, so each insertion lands where the id was: A and B with X
  // lacking at place 1 give A, X, B. If tabs were closed, the place is cut to the end of the list.
  for (const auto& [place, id] : lacking_) {
    if (attr_.blocks.size() == kMaxViewBlocks) break;
    attr_.blocks.insert(attr_.blocks.begin() + std::min(place, attr_.blocks.size()), id);
  }
  strip_.SetTabs(captions);
  EndPreview();
}

void ReportTabs::Select(int index) {
  shown_ = index;
  attr_.current_block = tabs_[index].block;
  Publish();
}

// The tab that was shown stays so when the block is gone, or when the user dismisses the menu.
void ReportTabs::TabsChange(int index, Offer offer) {
  if (index < 0 || index >= count()) return;
  const BLOCK* block = Blocks().FindBlockById(tabs_[index].block);
  if (block) block = Choose(index, *block, offer);
  if (!block) return EndPreview();
  // The tab takes over the picked block before Select, which copies the tab's block id into the
  // attributes.
  if (block->id != tabs_[index].block) tabs_[index] = TabOf(*block, SubBlockCaption(*block));
  Select(index);
  Q_EMIT BlockChosen();
}

const BLOCK* ReportTabs::Choose(int index, const BLOCK& block, Offer offer) {
  const bool header = block.kind == BlockKind::kSystem;
  if (offer == Offer::kNever || (offer == Offer::kForHeader && !header)) return &block;
  const std::vector<const BLOCK*> choices = SubBlocksBeside(block);
  if (choices.empty()) return &block;
  // The menu is open during this call, and the tabs can change meanwhile.
  const BLOCK* chosen = AskForSubBlock(index, choices);
  // The tab may have gone while the menu was open.
  return index < count() ? chosen : nullptr;
}

const BLOCK* ReportTabs::AskForSubBlock(int index, const std::vector<const BLOCK*>& choices) {
  constexpr int kRows = 16;
  TMenuItem menu;
  for (const BLOCK* choice : choices) {
    menu.Add(DoubleAmpersands(choice->name.ToQString()))
        .SetTag(static_cast<qint64>(choice->id))
        .SetChecked(choice->id == attr_.current_block);
  }
  const QPoint corner = strip_.mapToGlobal(strip_.GetItemRect(index).TopLeft());
  const TMenuItem* chosen = TrackPopupMenu(menu, corner, &strip_, kRows);
  // The pick is looked up by its id after the menu has closed, not through the pointers gathered
  // before it opened.
  return chosen ? Blocks().FindBlockById(static_cast<BlockId>(chosen->Tag())) : nullptr;
}

void ReportTabs::OnPress(int index, int offset) {
  Q_EMIT Pressed();
  if (index != shown_) {
    // The offset counts from the tab's right edge. On a marked tab, a press at 40 hits the caption
    // and shows the block at once unless it is a header, while one at 10 hits the triangle and
    // opens the menu.
    const bool on_caption = tabs_[index].caption.startsWith(kGroupMark) && offset > kGroupMarkReach;
    return TabsChange(index, on_caption ? Offer::kForHeader : Offer::kAlways);
  }
  const BLOCK* block = Blocks().FindBlockById(tabs_[index].block);
  // A press on the shown tab has an effect only for a server group, whose menu it opens; otherwise
  // it just ends a preview.
  if (!block || !IsOfServerType(*block)) return EndPreview();
  TabsChange(index, Offer::kAlways);
}

}  // namespace vexa
