// What the items of the main menu do, a function and a file for each subject. They are called once,
// before the login; what is read from the markets is added at the frame's creation.
#pragma once

namespace vexa {

class TMFrame;

// Calls all the others.
void BindMainMenu(TMFrame& frame);

void BindSystemMenu(TMFrame& frame);
void BindLookMenus(TMFrame& frame);
void BindBlockMenu(TMFrame& frame);
void BindToolMenu(TMFrame& frame);
void BindTestTools(TMFrame& frame);
void BindHelpMenu(TMFrame& frame);
// The settings dialogs and the small windows, whichever menu they are in.
void BindDialogItems(TMFrame& frame);
// The outside order programs and the web sites.
void BindOutsideMenus(TMFrame& frame);

}  // namespace vexa
