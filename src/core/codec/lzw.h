// The decoder of "WMC15" streams, in which the market-data servers compress frame bodies.
//
// After the magic come LZW codes, most significant bit first and never aligned. Their width changes
// only on the control codes.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

#include "platform/os/bytes.h"

namespace vexa {
namespace lzw {

inline constexpr std::string_view kMagic = "WMC15";
inline constexpr int kFirstWidth = 9;

// Smaller codes are the byte of that value.
inline constexpr uint32_t kEndOfData = 256;
inline constexpr uint32_t kWiden = 257;
inline constexpr uint32_t kReset = 258;
inline constexpr uint32_t kFirstString = 259;
// The highest code that another string may be built on.
inline constexpr uint32_t kMaxPrefix = 32767;

// The output must be this much larger than what the stream holds.
inline constexpr size_t kSpareRoom = 5;

}  // namespace lzw

enum class LzwResult { kOk = 0, kOutputFull = 201, kBadMagic = 203, kBadCode = 206 };

// About 170 KB of work tables, so that a call allocates nothing. For one thread at a time.
class LCompressLite {
 public:
  // Sets `output_length` only on success. A stream that ends within a code is kBadCode.
  [[nodiscard]] LzwResult Decompress(ByteView input, std::span<uint8_t> output,
                                     size_t& output_length);

 private:
  static constexpr uint32_t kCodeLimit = 35023;
  static constexpr uint32_t kDictionarySize = 35072;

  struct Entry {
    uint16_t prefix;
    uint8_t suffix;
  };
  class Job;

  std::array<Entry, kDictionarySize> dictionary_{};
  uint32_t next_code_ = lzw::kFirstString;
  // A string is spelt here from its last character to its first, backwards from the end.
  std::array<uint8_t, kCodeLimit> stack_;
};

}  // namespace vexa
