// Saving what the user has made or chosen, which never fails in silence, and never destroys what
// cannot be read. UI thread only.
#pragma once

#include <functional>

#include <QString>

#include "platform/os/files/path.h"
#include "platform/os/messages.h"

namespace vexa {

struct UserSave {
  // What the user is told when it fails.
  QString failure;
  // May be called again later, so it owns what it needs.
  std::function<bool()> attempt;
};

// A failure opens a message box, so call this last.
void SaveOrTell(UserSave save);
// Where no box may open: it follows as a task of `owner`.
void SaveOrTellLater(Handle owner, UserSave save);

// For the close, after which nothing can be saved any more: what these fail to save during `steps`
// is named in one box, and tried again for as long as the user wishes.
void RunLastSaves(const std::function<void()>& steps);

// For a file that is damaged, or of a later version: the next save must not write over it. Renames
// it to the first free name such as "ALARM.SET.bad1", and gives what the user is to be told.
QString RenameAside(const Path& file);
// Also tells it, as soon as a box may open. False if the file is still in its place.
bool SetAside(const Path& file);

}  // namespace vexa
