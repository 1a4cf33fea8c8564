// Which key runs which command. The user's choices are kept in HotKey.ini in the user folder.
#pragma once

#include <span>

#include "core/keys/commands.h"
#include "core/keys/hot_key_text.h"
#include "platform/gui/keys.h"

namespace vexa {

struct HotKeyEntry {
  Command command = Command::kNone;
  // Empty for the few commands that only menus offer by default.
  QString name;
  HotKey key;
};

// In the order in which dialogs list the commands. It holds the default keys until it is loaded.
std::span<HotKeyEntry, kCommandCount> HotKeyTable();
HotKey HotKeyOf(Command command);
// For a menu item: "添加板块      CTRL+M", or the bare caption while the command has no key.
QString CaptionWithHotKey(const QString& caption, Command command);

void LoadHotKeys();
[[nodiscard]] bool SaveHotKeys();

// The first command of the table that this press runs, or kNone. Typed sequences never match.
Command FindHotKeyCommand(VirtualKey key, Qt::KeyboardModifiers modifiers);

}  // namespace vexa
