// The two market-data clients of a login that is on its way. A worker connects them, and then they
// are handed over to the UI thread.
#pragma once

#include "net/link/clients.h"
#include "platform/os/gbk.h"

namespace vexa {

struct DataLinks {
  // Blocks. Without one there are no live quotes, but all else works.
  bool ConnectRealTime(GbkView user_name);

  // These belong to the UI thread. A failure follows as a lost link.
  void PublishInformation();
  void PublishRealTime();

  // Makes whatever blocks on either fail soon.
  void Abort();
  void Reset();

  ClientSlot<TNormalClnt> information;
  ClientSlot<TRealDataClnt> real_time;
};

}  // namespace vexa
