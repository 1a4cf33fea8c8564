#include "platform/os/blocking_wait.h"

#include "platform/os/clock.h"

namespace vexa {
namespace {

std::optional<uint32_t> last_end;

}  // namespace

BlockingWait::~BlockingWait() { last_end = TickCount(); }

std::optional<uint32_t> BlockingWait::LastEnd() { return last_end; }

}  // namespace vexa
