// Opening page files in the page window, and saving it to them.
#pragma once

#include "platform/os/bytes.h"
#include "platform/os/files/path.h"

namespace vexa {

class TMultiViewMain;

// A file that cannot be used gives one quote table, and is not written to afterwards.
void LoadPage(TMultiViewMain& page, const Path& path);
// The page that was open last, or else the default page.
void LoadStartPage(TMultiViewMain& page);

// Before another page takes its place. If pages are saved automatically, it is saved. False if that
// has failed and the user would rather stay than lose what he has changed.
[[nodiscard]] bool LeavePage(TMultiViewMain& page);
// These first leave the current page, and do nothing if the user stays.
// A shipped page comes back as he left it, and as it is shipped when he opens it once more.
bool OpenPage(TMultiViewMain& page, const Path& path);
// One empty pane, without a file.
bool NewPage(TMultiViewMain& page);

// The default page and the shipped ones are never written. A failure is shown to the user.
// A page without a file is saved under a name.
void SavePage(TMultiViewMain& page);
// Asks for the name.
void SavePageAs(TMultiViewMain& page);
// At the close, if pages are saved automatically and this one has a file.
void AutoSavePage(TMultiViewMain& page);

// Does so while the page stays open, which may be for weeks.
class PageKeeper {
 public:
  // Call it every few seconds. A failure is told once, and tried again. While the user does
  // nothing, only timers change the page, which is not worth the disk.
  void SaveChanges(const TMultiViewMain& page);

 private:
  // The page when it was last looked at, so that the disk is not.
  Bytes last_;
  bool failed_ = false;
};

}  // namespace vexa
