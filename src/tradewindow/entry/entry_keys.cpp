#include "tradewindow/entry/entry_keys.h"

#include <QKeyEvent>
#include <QWidget>

namespace vexa {

bool HoldsKeyboard(const QWidget& widget) {
  return widget.isAncestorOf(widget.window()->focusWidget());
}

void FocusField(QWidget& field) { field.setFocus(Qt::TabFocusReason); }

bool MakeFocusMove(const QWidget& focus, FocusMoves moves) {
  const auto* move = std::ranges::find(moves, &focus, &FocusMove::from);
  if (move == moves.end()) return false;
  FocusField(*move->to);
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

}  // namespace vexa
