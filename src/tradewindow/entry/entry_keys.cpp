#include "tradewindow/entry/entry_keys.h"

#include <QKeyEvent>

#include "ui/window/keyboard.h"

namespace vexa {

bool MakeFocusMove(const QWidget& focus, FocusMoves moves) {
  const auto* move = std::ranges::find(moves, &focus, &FocusMove::from);
  if (move == moves.end()) return false;
  MoveKeyboard(*move->to);
  return true;
}

VirtualKey PlainKeyOf(const QKeyEvent& event) {
  const bool plain = !(event.modifiers() & (Qt::ControlModifier | Qt::AltModifier));
  return plain ? ToVirtualKey(event) : VirtualKey::kNone;
}

std::optional<int> DigitOfKey(VirtualKey key) {
  for (const auto& [zero, nine] : {std::pair(VirtualKey::k0, VirtualKey::k9),
                                   std::pair(VirtualKey::kNumpad0, VirtualKey::kNumpad9)}) {
    if (key >= zero && key <= nine) return static_cast<int>(key) - static_cast<int>(zero);
  }
  return std::nullopt;
}

bool IsHeldMove(const QKeyEvent& event) {
  using enum VirtualKey;
  constexpr VirtualKey kMoves[] = {kReturn, kDown, kUp, kAdd, kEquals};
  return event.isAutoRepeat() && std::ranges::count(kMoves, PlainKeyOf(event)) > 0;
}

bool BeginsCode(const QKeyEvent& event) {
  return PlainKeyOf(event) != VirtualKey::kNone && !event.text().isEmpty() &&
         event.text()[0].isLetter();
}

}  // namespace vexa
