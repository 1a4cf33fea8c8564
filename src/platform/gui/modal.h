// Running a dialog while timers and sockets go on, which may close and delete its owner.
#pragma once

#include <QDialog>
#include <QPointer>

namespace vexa {

// Shows `dialog`, made with new, until it is answered, then deletes it. Returns its result, which
// is QDialog::Rejected when it went down with its owner.
int RunModal(QDialog* dialog);
// The same for a dialog that the caller keeps. Hiding it ends the run, too.
int RunModalAndKeep(QDialog& dialog);

}  // namespace vexa
