// Figures that come with the reply to a ranking, for instruments that nobody watches.
#pragma once

#include "marketdata/column_id.h"
#include "platform/os/bytes.h"

namespace vexa {

// Puts what a ranking by `column` brings into the quotes of the instruments that are not streamed.
// The others have newer figures, and a trade that their quote had already would be no tick. A reply
// that is not whole records is ignored.
void FillIdleQuotes(ByteView reply, ColumnId column);

}  // namespace vexa
