/*
 * Answers whether hot keys must be held back, from a count of live scopes, Qt's active modal
 * widget and a text field flag.
 */
#include "views/modal_scope.h"

#include <QApplication>

namespace vexa {
namespace {

// A count lets scopes nest.
int open_scopes = 0;
bool text_field_owns_keyboard = false;

}  // namespace

ModalScope::ModalScope() { ++open_scopes; }

ModalScope::~ModalScope() { --open_scopes; }

bool ModalDialogRunning() { return open_scopes > 0 || QApplication::activeModalWidget(); }

bool ModalDialogOpen() { return ModalDialogRunning() || text_field_owns_keyboard; }

void SetTextFieldOwnsKeyboard(bool owns) { text_field_owns_keyboard = owns; }

}  // namespace vexa
