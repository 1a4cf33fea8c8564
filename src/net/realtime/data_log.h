// Timing samples of the real-time link, which the main frame's menu clears and saves.
#pragma once

#include <cstdint>
#include <vector>

namespace vexa {

// Times are decimal: hhmmssmmm.
struct DataLogUnit {
  uint32_t first_time = 0;
  uint32_t second_time = 0;
  uint32_t count = 0;
  int32_t value = 0;
};

// UI thread only.
std::vector<DataLogUnit>& DataLog();
void ClearDataLog();
// Writes Lt<today's date>.csv in the working folder.
[[nodiscard]] bool SaveDataLogCsv();

}  // namespace vexa
