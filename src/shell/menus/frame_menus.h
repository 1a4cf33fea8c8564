// The main menu. Its items come from one table, and whoever does an item's work binds it:
//
//   menus.Bind(MenuId::kSavePage, [this] { Save(); });
//
// An item that is bound to nothing, or whose command is not available, stands disabled.
#pragma once

#include <functional>
#include <vector>

#include "shell/menus/menu_id.h"
#include "ui/window/menu_item.h"

namespace vexa {

enum class Command : uint8_t;
class CommandExecutor;
struct FrameHooks;
struct MenuRow;

class FrameMenus {
 public:
  using Test = std::function<bool()>;

  FrameMenus(TMainMenu& main_menu, FrameHooks& hooks, CommandExecutor& commands);

  // For an item with a submenu, `run` is called as that opens. So are the tests of all items.
  void Bind(MenuId id, TMenuItem::Handler run, Test checked = {}, Test enabled = {});
  // The item flips `value` and shows it.
  void BindSwitch(MenuId id, bool& value, TMenuItem::Handler changed = {});
  // For an item that runs a command.
  void CheckWhen(MenuId id, Test checked) { Find(id).checked = std::move(checked); }
  void CheckWhen(Command command, const Test& checked);

  // Enabled and checked as it would be shown now.
  TMenuItem& Item(MenuId id);

  // Writes the current hot keys into every caption and hint.
  void UpdateMenuHotkeys();

 private:
  struct Entry {
    void Update() const;

    const MenuRow& row;
    TMenuItem& item;
    TMenuItem::Handler run = {};
    Test checked = {};
    Test enabled = {};
  };

  void AddEntry(TMenuItem& parent, const MenuRow& row);
  Entry& Find(MenuId id);
  void OnClick(const Entry& entry);

  FrameHooks& hooks_;
  CommandExecutor& commands_;
  std::vector<Entry> entries_;
};

}  // namespace vexa
