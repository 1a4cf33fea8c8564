// Decodes the input as a stream, and checks that it survives being compressed as plain bytes.
#include <cstdlib>

#include "sim/lzw_encoder.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace vexa;
  constexpr size_t kCapacities[] = {16, 70'000};
  static LCompressLite decoder;
  const ByteView input(data, size);
  size_t length = 0;
  for (size_t capacity : kCapacities) {
    Bytes output(capacity);
    const bool decoded = decoder.Decompress(input, output, length) == LzwResult::kOk;
    if (decoded && length > capacity) std::abort();
  }

  Bytes output(size + lzw::kSpareRoom);
  if (decoder.Decompress(LzwCompress(input), output, length) != LzwResult::kOk) std::abort();
  if (!std::ranges::equal(ByteView(output.data(), length), input)) std::abort();
  return 0;
}
