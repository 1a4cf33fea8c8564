// Asking the user for a file.
#pragma once

#include <QFileDialog>

namespace vexa {

// Where the user's own files go unless they choose another folder: ours is hidden from them.
QString DocumentsFolder();

// Runs `dialog` as RunModal does. Returns the chosen file, or nothing if the user gave up.
QString ChooseFile(QFileDialog* dialog);

}  // namespace vexa
