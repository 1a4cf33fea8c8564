#include "shell/frame/view_kinds.h"

namespace vexa {

ViewFactory AllViewKinds() {
  ViewFactory kinds;
  return kinds;
}

}  // namespace vexa
