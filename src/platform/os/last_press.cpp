#include "platform/os/last_press.h"

#include <optional>

#include "platform/os/clock.h"

namespace vexa {
namespace {

std::optional<uint32_t> last_press;

}  // namespace

void NotePress() { last_press = TickCount(); }

bool WasPressedSince(uint32_t tick) {
  return last_press && static_cast<int32_t>(*last_press - tick) > 0;
}

}  // namespace vexa
