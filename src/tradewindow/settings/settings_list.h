// The lists of products and short-cuts in the trade settings.
#pragma once

#include "ui/controls/lists/xp_list_box.h"

namespace vexa {

inline constexpr int kSettingsListColumns = 4;

// With 0 columns it is a plain list.
TXPListBox* MakeSettingsList(const char* name, int columns);
// Rows that stay keep their selection, and the list its scrolling.
void ShowSettingsRows(TXPListBox& list, const QStringList& texts);
// -1 for none.
inline int ChosenSettingsRow(const TXPListBox& list) { return list.SelectedRows().value(0, -1); }
// Raises no signal and does not scroll.
void ChooseSettingsRow(TXPListBox& list, int row);

}  // namespace vexa
