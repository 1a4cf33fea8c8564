// The stored lines as the line manager lists them.
#pragma once

#include <QStringList>

#include "drawing/store/line_record.h"

namespace vexa {

enum class LineColumn { kName, kState, kAnchors, kCode, kInstrument, kPage };

// A text for each column; nothing for an impossible line, or one whose instrument is gone.
std::optional<QStringList> DescribeLineRecord(const LKEEPER_VSL7& record);

}  // namespace vexa
