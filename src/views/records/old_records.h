// The view records of page versions 5 to 16, read into today's forms. Nothing writes them.
#pragma once

#include "views/records/stored_view.h"

namespace vexa {

// Nothing when the record is cut short, or a count in it is beyond its table.
[[nodiscard]] std::optional<StoredViewAttr> ReadOldViewAttr(ByteView& in, int version);
[[nodiscard]] std::optional<MVCDATA_17> ReadOldViewData(ByteView& in, int version);

}  // namespace vexa
