// Whatever a page file decodes to can be written, read again and written to the same bytes.
#include "support/marketdata/test_store.h"
#include "views/pages/page_file.h"

namespace vexa {
namespace {

constexpr size_t kLengthOffset = 72;
constexpr size_t kHeadSize = kLengthOffset + sizeof(uint32_t);

Bytes Rewritten(ByteView file) {
  const std::optional<PageNode> page = DecodePage(file);
  return page ? EncodePage({}, *page) : Bytes();
}

void Decode(Bytes file) {
  static const TestStore store(TempHome::Content::kShipped);
  if (file.size() >= kHeadSize) {  // A wrong length would stop nearly every input at the door.
    const uint32_t length = file.size() - kHeadSize;
    std::ranges::copy(ByteView::Of(length), file.begin() + kLengthOffset);
  }
  const Bytes once = Rewritten(file);
  const Bytes twice = Rewritten(once);
  if (once.size() != twice.size() || Rewritten(twice) != twice) std::abort();
}

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  vexa::Decode({data, data + size});
  return 0;
}
