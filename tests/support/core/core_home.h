// A temporary home, with core's process-wide state made fresh for it and cleared after it.
#pragma once

#include "support/platform/temp_home.h"

namespace vexa {

// The user folder is the default one, and the theme settings are loaded from the home.
class CoreHome : public TempHome {
 public:
  explicit CoreHome(Content content = Content::kEmpty);
  ~CoreHome();
};

}  // namespace vexa
