// The fixed items of the main menu.
#pragma once

#include <span>

#include "core/keys/commands.h"
#include "shell/menus/menu_id.h"

namespace vexa {

struct MenuRow {
  // 0 for the menu bar. An item belongs to the nearest row above it that is one level up.
  int level;
  const char* name;
  // With a command, its hot key stands in place of "%s".
  const char* caption;
  MenuId id = MenuId::kNone;
  // What the item runs, unless it is bound to something else.
  Command command = Command::kNone;
  bool visible = true;
};

std::span<const MenuRow> MenuTable();

}  // namespace vexa
