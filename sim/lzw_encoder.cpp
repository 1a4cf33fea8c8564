/*
 * Compresses bytes into LZW codes, each standing for the longest string already known. The writer
 * packs them highest bit first behind the magic bytes and changes its width when a control code
 * passes through, so encoder and stream stay in step. Empty input gives just the magic and the end
 * code.
 */
#include "sim/lzw_encoder.h"

#include <algorithm>
#include <climits>
#include <unordered_map>

namespace vexa {
namespace {

// At a width of 9, code 512 does not fit: one kWiden goes out, then the code in 10 bits.
void WriteWideEnough(LzwCodeWriter& writer, uint32_t code) {
  while (code >> writer.width() != 0) writer.Write(lzw::kWiden);
  writer.Write(code);
}

}  // namespace

LzwCodeWriter::LzwCodeWriter() : stream_(lzw::kMagic.begin(), lzw::kMagic.end()) {}

void LzwCodeWriter::Write(uint32_t code) {
  for (int left = width_; left > 0;) {
    if (free_bits_ == 0) {
      stream_.push_back(0);
      free_bits_ = CHAR_BIT;
    }
    const int taken = std::min(left, free_bits_);
    left -= taken;
    free_bits_ -= taken;
    stream_.back() |= (code >> left & ((1u << taken) - 1)) << free_bits_;
  }
  // The control code itself still goes out in the old width.
  if (code == lzw::kWiden) ++width_;
  if (code == lzw::kReset) width_ = lzw::kFirstWidth;
}

Bytes LzwCompress(ByteView plain) {
  LzwCodeWriter writer;
  if (const std::optional<uint8_t> first = plain.Read<uint8_t>()) {
    // From a string's code and one more byte to the longer string's code.
    std::unordered_map<uint32_t, uint32_t> strings;
    uint32_t current = *first;
    for (uint8_t byte : plain) {
      const uint32_t next_code = lzw::kFirstString + strings.size();
      const auto [longer, is_new] = strings.try_emplace(current << CHAR_BIT | byte, next_code);
      if (!is_new) {
        current = longer->second;
        continue;
      }
      WriteWideEnough(writer, current);
      current = byte;
      // The table is full. `current` is a single byte here, whose code needs no table entry.
      if (next_code == lzw::kMaxPrefix) {
        writer.Write(lzw::kReset);
        strings.clear();
      }
    }
    WriteWideEnough(writer, current);
  }
  writer.Write(lzw::kEndOfData);
  return writer.stream();
}

}  // namespace vexa
