// A wait of the UI thread without its event loop. Keys and clicks queue up meanwhile, and then meet
// what the user has not seen yet.
#pragma once

#include <cstdint>
#include <optional>

namespace vexa {

// Lives as long as the wait.
class BlockingWait {
 public:
  BlockingWait() = default;
  BlockingWait(const BlockingWait&) = delete;
  BlockingWait& operator=(const BlockingWait&) = delete;
  ~BlockingWait();

  // The TickCount at the end of the last one.
  static std::optional<uint32_t> LastEnd();

  // It has not ended as the user expected. What he did meanwhile, or earlier, is to do nothing.
  static void VoidInput();
  // The TickCount of the last VoidInput: what was pressed before it is to do nothing.
  static std::optional<uint32_t> InputVoidUntil();
};

}  // namespace vexa
