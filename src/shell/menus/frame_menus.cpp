/*
 * Builds the main menu from the rows of the menu table and keeps an entry for each row, which
 * joins the item on screen to its work and its tests. A row with a command starts with the
 * executor's run and availability, and Bind replaces both. A click runs the entry's work; at the
 * top level it then refreshes the enabled and checked state of all entries. Entries refer to their
 * rows, so the table must outlive the menu.
 */
#include "shell/menus/frame_menus.h"

#include "core/keys/hot_keys.h"
#include "core/text.h"
#include "platform/os/format.h"
#include "shell/commands/command_executor.h"
#include "shell/frame/frame_hooks.h"
#include "shell/menus/menu_table.h"

namespace vexa {

FrameMenus::FrameMenus(TMainMenu& main_menu, FrameHooks& hooks, CommandExecutor& commands)
    : hooks_(hooks), commands_(commands) {
  // The path from the main menu to the latest item. A row of level 0 cuts it to the main menu
  // alone; a following row of level 1 keeps two and so lands under that item. A row may go at most
  // one level deeper than the one before, or the parent would be null.
  std::vector<TMenuItem*> parents{&main_menu};
  for (const MenuRow& row : MenuTable()) {
    parents.resize(row.level + 1);
    AddEntry(*parents.back(), row);
    parents.push_back(&entries_.back().item);
  }
  hooks.creation.Add(CreationStage::kBars, [this] { UpdateMenuHotkeys(); });
}

void FrameMenus::AddEntry(TMenuItem& parent, const MenuRow& row) {
  // Holds an index, not a reference, because the vector moves its entries as it grows. The size
  // before the insertion is the new entry's index.
  const auto on_click = [this, index = entries_.size()] { OnClick(entries_[index]); };
  TMenuItem& item = parent.Add(row.caption, on_click).SetName(row.name).SetVisible(row.visible);
  Entry& entry = entries_.emplace_back(Entry{row, item});
  if (row.command == Command::kNone) return;
  entry.run = [this, &row] { commands_.ExecuteCommand(row.command); };
  entry.enabled = [this, &row] { return commands_.IsAvailable(row.command); };
}

void FrameMenus::Bind(MenuId id, TMenuItem::Handler run, Test checked, Test enabled) {
  Entry& entry = Find(id);
  // Tests left out are cleared, so binding a command's item without an enabled test also drops its
  // availability check.
  entry.run = std::move(run);
  entry.checked = std::move(checked);
  entry.enabled = std::move(enabled);
}

void FrameMenus::BindSwitch(MenuId id, bool& value, TMenuItem::Handler changed) {
  const auto flip = [&value, changed = std::move(changed)] {
    value = !value;
    if (changed) changed();
  };
  Bind(id, flip, [&value] { return value; });
}

void FrameMenus::CheckWhen(Command command, const Test& checked) {
  for (Entry& entry : entries_) {
    // Several rows may carry the same command, and all of them get the test.
    if (entry.row.command == command) entry.checked = checked;
  }
}

TMenuItem& FrameMenus::Item(MenuId id) {
  const Entry& entry = Find(id);
  entry.Update();
  return entry.item;
}

void FrameMenus::UpdateMenuHotkeys() {
  for (const Entry& entry : entries_) {
    if (entry.row.command == Command::kNone) continue;
    const QString key = DoubleAmpersands(HotKeyToText(HotKeyOf(entry.row.command)));
    // Starts from the row's caption, not the one shown, so repeated calls do not pile up keys. It
    // also overwrites a caption set elsewhere on a command's item. Trimming removes the space left
    // by an empty key.
    entry.item.SetCaption(Format(entry.row.caption, key).trimmed());
  }
  hooks_.hot_keys_changed.Run();
}

FrameMenus::Entry& FrameMenus::Find(MenuId id) {
  // The id must be in the table, as the result is dereferenced unchecked. For a repeated id the
  // first row is taken.
  return *std::ranges::find(entries_, id, [](const Entry& entry) { return entry.row.id; });
}

void FrameMenus::OnClick(const Entry& entry) {
  // The work comes before the refresh, since it may fill or empty submenus, and an item's child
  // count decides whether it is enabled.
  if (entry.run) entry.run();
  if (entry.row.level > 0) return;
  for (const Entry& other : entries_) other.Update();
}

void FrameMenus::Entry::Update() const {
  // Top-level items and items with children stay enabled whatever their tests say, so they can be
  // opened. Others need work to run, and a passing test if they have one.
  const bool opens_menu = row.level == 0 || item.Count() > 0;
  item.SetEnabled(opens_menu || (run && (!enabled || enabled())));
  if (checked) item.SetChecked(checked());
}

}  // namespace vexa
