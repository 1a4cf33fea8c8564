// Asking the user for a file.
#pragma once

#include <QFileDialog>

namespace vexa {

// Runs `dialog` as RunModal does. Returns the chosen file, or nothing if the user gave up.
QString ChooseFile(QFileDialog* dialog);

}  // namespace vexa
