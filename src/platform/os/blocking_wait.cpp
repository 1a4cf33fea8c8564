#include "platform/os/blocking_wait.h"

#include "platform/os/clock.h"

namespace vexa {
namespace {

std::optional<uint32_t> last_end;
std::optional<uint32_t> void_until;

}  // namespace

BlockingWait::~BlockingWait() { last_end = TickCount(); }

std::optional<uint32_t> BlockingWait::LastEnd() { return last_end; }

void BlockingWait::VoidInput() { void_until = TickCount(); }

std::optional<uint32_t> BlockingWait::InputVoidUntil() { return void_until; }

}  // namespace vexa
