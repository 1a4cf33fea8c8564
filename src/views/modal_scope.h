// The two flags that keep the frame's hot keys out of dialogs and out of a view's text fields.
#pragma once

namespace vexa {

// Raises both flags for as long as it lives.
class ModalScope {
 public:
  ModalScope();
  ModalScope(const ModalScope&) = delete;
  ModalScope& operator=(const ModalScope&) = delete;
  ~ModalScope();
};

// While a modal dialog runs.
bool ModalDialogRunning();
// Also while a text field of a view owns the keyboard.
bool ModalDialogOpen();

// Activating a pane takes the keyboard back.
void SetTextFieldOwnsKeyboard(bool owns);

}  // namespace vexa
