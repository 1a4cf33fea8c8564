// The one table of the views that a pane can show.
#pragma once

#include "views/view_factory.h"

namespace vexa {

ViewFactory AllViewKinds();

}  // namespace vexa
