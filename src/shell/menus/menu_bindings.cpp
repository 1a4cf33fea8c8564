/*
 * Builds the main menu's behaviour by handing the one frame to each subject's binder in turn.
 */
#include "shell/menus/menu_bindings.h"

namespace vexa {

void BindMainMenu(TMFrame& frame) {
  BindSystemMenu(frame);
  BindLookMenus(frame);
  BindBlockMenu(frame);
  BindToolMenu(frame);
  BindTestTools(frame);
  BindHelpMenu(frame);
  BindDialogItems(frame);
  BindOutsideMenus(frame);
}

}  // namespace vexa
