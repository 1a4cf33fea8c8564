#include "core/codec/lzw.h"

#include <algorithm>
#include <climits>
#include <optional>

namespace vexa {
namespace {

// Enough for every code of the dictionary.
constexpr int kMaxWidth = 16;
constexpr uint32_t kMaxLiteral = UINT8_MAX;

class BitReader {
 public:
  // Larger than any code.
  static constexpr uint32_t kCutShort = UINT32_MAX;

  explicit BitReader(ByteView bytes) : next_(bytes.begin()), end_(bytes.end()) {}

  // What is left of the last byte is padding.
  bool AtEnd() const { return next_ == end_; }

  uint32_t ReadBits(int width) {
    for (; count_ < width; count_ += CHAR_BIT) {
      if (AtEnd()) return kCutShort;
      bits_ = bits_ << CHAR_BIT | *next_++;
    }
    count_ -= width;
    return bits_ >> count_ & ((1u << width) - 1);
  }

 private:
  const uint8_t* next_;
  const uint8_t* end_;
  uint32_t bits_ = 0;
  int count_ = 0;
};

}  // namespace

// The state of one call.
class LCompressLite::Job {
 public:
  Job(LCompressLite& tables, ByteView codes, std::span<uint8_t> output)
      : tables_(tables), reader_(codes), output_(output) {}

  size_t written() const { return written_; }

  LzwResult Run() {
    while (!reader_.AtEnd()) {
      if (const std::optional<LzwResult> result = DecodeBlock()) return *result;
    }
    return LzwResult::kOk;
  }

 private:
  bool HasRoom() const { return output_.size() - written_ >= lzw::kSpareRoom; }

  // Nothing when another block may follow.
  std::optional<LzwResult> DecodeBlock() {
    ClearDictionary();
    int width = lzw::kFirstWidth;
    old_code_ = reader_.ReadBits(width);
    if (old_code_ == lzw::kEndOfData) return LzwResult::kOk;
    if (old_code_ == BitReader::kCutShort) return LzwResult::kBadCode;
    if (!HasRoom()) return LzwResult::kOutputFull;
    output_[written_++] = first_char_ = static_cast<uint8_t>(old_code_);

    while (!reader_.AtEnd()) {
      if (!HasRoom()) return LzwResult::kOutputFull;
      const uint32_t code = reader_.ReadBits(width);
      if (code == lzw::kEndOfData) return LzwResult::kOk;
      if (code == lzw::kReset) break;
      if (code == lzw::kWiden) {
        if (++width > kMaxWidth) return LzwResult::kBadCode;
      } else if (const LzwResult result = WriteString(code); result != LzwResult::kOk) {
        return result;
      }
    }
    return std::nullopt;
  }

  // Only what the last block defined, so that a small frame costs little.
  void ClearDictionary() {
    std::fill_n(tables_.dictionary_.begin(), tables_.next_code_, Entry{});
    tables_.next_code_ = lzw::kFirstString;
  }

  LzwResult WriteString(uint32_t code) {
    if (code >= kCodeLimit || tables_.next_code_ == kDictionarySize) return LzwResult::kBadCode;
    uint8_t* const end = tables_.stack_.data() + tables_.stack_.size();
    // A code that this very step defines is the last string and that string's first character.
    const bool undefined = code >= tables_.next_code_;
    end[-1] = first_char_;
    const uint8_t* const start = undefined ? ExpandCode(end - 1, old_code_) : ExpandCode(end, code);
    if (!start) return LzwResult::kBadCode;

    const size_t size = end - start;
    if (size > output_.size() - written_) return LzwResult::kOutputFull;
    std::copy_n(start, size, output_.data() + written_);
    written_ += size;
    first_char_ = *start;
    tables_.dictionary_[tables_.next_code_++] = {static_cast<uint16_t>(old_code_), first_char_};
    old_code_ = code;
    return LzwResult::kOk;
  }

  // Spells the string so that it ends at `position`. Returns its start, or null for a bad chain.
  const uint8_t* ExpandCode(uint8_t* position, uint32_t code) {
    while (code > kMaxLiteral) {
      const Entry entry = tables_.dictionary_[code];
      *--position = entry.suffix;
      code = entry.prefix;
      if (position == tables_.stack_.data() || code > lzw::kMaxPrefix) return nullptr;
    }
    *--position = static_cast<uint8_t>(code);
    return position;
  }

  LCompressLite& tables_;
  BitReader reader_;
  std::span<uint8_t> output_;
  size_t written_ = 0;
  uint32_t old_code_ = 0;
  uint8_t first_char_ = 0;
};

LzwResult LCompressLite::Decompress(ByteView input, std::span<uint8_t> output,
                                    size_t& output_length) {
  if (input.TakeUpTo(lzw::kMagic.size()).AsText().bytes() != lzw::kMagic) {
    return LzwResult::kBadMagic;
  }
  Job job(*this, input, output);
  const LzwResult result = job.Run();
  if (result == LzwResult::kOk) output_length = job.written();
  return result;
}

}  // namespace vexa
