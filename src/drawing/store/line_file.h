// The one file that holds the drawn lines of all instruments and periods.
#pragma once

#include <functional>

#include "drawing/store/line_record.h"
#include "platform/os/files/path.h"

namespace vexa {

inline constexpr char kLinesNotSaved[] = "保存画线失败。  ";

Path DrawnLineFile();

// Without the stale ones. A file that is not ours is renamed aside, and counts as empty. Nothing
// when there is a file that cannot be read, which must then not be replaced either.
std::optional<std::vector<LKEEPER_VSL7>> ReadLineRecords();
[[nodiscard]] bool WriteLineRecords(std::span<const LKEEPER_VSL7> records);

std::optional<std::vector<TLine>> LoadStoredLines(const LineOwner& owner);

using LineEdit = std::function<void(std::vector<TLine>&)>;
// Replaces the owner's lines by what `edit` makes of them, and keeps everybody else's.
[[nodiscard]] bool EditStoredLines(const LineOwner& owner, const LineEdit& edit);

}  // namespace vexa
