/*
 * Empties an observer's slot instead of erasing it, so the index loop in Tell skips nobody when
 * one leaves during an event, and posts notices to the event loop.
 */
#include "tradesession/context/trade_observer.h"

#include <algorithm>

namespace vexa {

void TradeEvents::Remove(TradeObserver& observer) {
  std::ranges::replace(observers_, &observer, static_cast<TradeObserver*>(nullptr));
}

void TradeEvents::Notify(const QString& text, const QString& caption, PromptIcon icon,
                         TradeNotice::Focus focus) const {
  TellLater(&TradeObserver::OnNotice, TradeNotice{{text, caption, icon}, focus});
}

}  // namespace vexa
