// What the process settles before any window exists, and the values that come of it.
#pragma once

#include <cstdint>
#include <span>

#include "core/time/packed_time.h"
#include "platform/os/files/folder.h"

namespace vexa {

inline constexpr char kDefaultPageFile[] = "..\\cfg\\vxpage0.vpg";

// main() holds one, made on the UI thread. It fixes the working folder and the user folder,
// reconciles the configuration, makes the user's default files and loads the values below.
class TUtilData {
 public:
  explicit TUtilData(const Path& program_folder = ProgramFile().Folder());
  TUtilData(const TUtilData&) = delete;
  TUtilData& operator=(const TUtilData&) = delete;
  ~TUtilData();

  // Puts the values below, and ConfigureMgr, back to how the process began.
  static void Reset();
};

// Ends with a separator.
const Path& UserFolder();

// The page that was shown last, as LP3.DAT in the user folder names it; empty without that file.
Path LastPageFile();
[[nodiscard]] bool SaveLastPageFile(const Path& page);

// UTC from start-up, until the real-time server sends its date. Any thread may read and set it.
PackedDateTime SystemNow();
void SetSystemNow(PackedDateTime now);
void UpdateSystemNow();

// The most bars that a series holds.
int MaxDataRecords();
void LoadMaxDataRecords();
// Scratch space for that many bars, zeroed when first asked for; empty if there is no memory.
std::span<uint8_t> GetSharedBarBuffer();

// Everything that the views read about their look and their keys.
void LoadThemeSettings();

// What the help menu offers as online service.
enum class OnlineService { kAtStart = 0, kSupport = 1, kCommunity = 2, kNone = 3, kForum = 4 };
OnlineService OnlineSrvMode();

// Which click on a chart's quote hands its price to the order panel.
enum class PriceGrab { kDoubleClick = 0, kSingleClick = 1 };
PriceGrab GrapPriceMode();

}  // namespace vexa
