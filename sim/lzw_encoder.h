// Writes the "WMC15" streams that the terminal only ever reads.
#pragma once

#include <cstdint>

#include "core/codec/lzw.h"

namespace vexa {

// A stream code by code. It follows the control codes' changes of width, and checks nothing.
class LzwCodeWriter {
 public:
  LzwCodeWriter();

  void Write(uint32_t code);
  int width() const { return width_; }
  // The last byte is padded with zeros.
  const Bytes& stream() const { return stream_; }

 private:
  Bytes stream_;
  int free_bits_ = 0;
  int width_ = lzw::kFirstWidth;
};

[[nodiscard]] Bytes LzwCompress(ByteView plain);

}  // namespace vexa
