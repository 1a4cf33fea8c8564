// The pop-up menu of a chart, as it is at this moment. Its items, by name:
//
//   Back | Changeform (Repfm TstlReptfm1 | Tickfm Minfm Keckfm | Newsfm Detailfm Barfm) N2
//   | Nanaly (N3) N6 (N7 N8 N9 N10) N5 dadantiqu | AddBk A2 NSync | prt NProperty
//
// The chart gives work to those under Nanaly and N6, which have their pane counts as tags, and
// shows prt if it prints.
#pragma once

#include "core/keys/commands.h"
#include "ui/window/menu_item.h"

namespace vexa {

class TDrawView;

class ChartMenu {
 public:
  explicit ChartMenu(TDrawView& view);

  // At any depth. There must be such an item.
  TMenuItem& Item(const char* name) const;
  TMenuItem& InsertBefore(const char* name, QString caption, TMenuItem::Handler on_click = {});
  // Gives work to an item that is there.
  TMenuItem& Bind(const char* name, TMenuItem::Handler on_click);

  void Popup(QPoint global) { root_.Popup(global); }

 private:
  void AddScreens(TMenuItem& menu);
  void AddLayouts(TMenuItem& menu);
  void AddUserBlocks(TMenuItem& menu);

  TDrawView& view_;
  TPopupMenu root_;
};

}  // namespace vexa
