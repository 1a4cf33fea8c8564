#include "orderentry/rules/quote_wait.h"

#include <algorithm>

#include "marketdata/market/live_quotes.h"
#include "platform/os/unasked.h"

namespace vexa {

void QuoteWait::Begin(QObject& owner, TradeSession& session, const Order& order,
                      std::function<void()> place) {
  const auto waits = [&order](const QObject* child) {
    const auto* wait = dynamic_cast<const QuoteWait*>(child);
    return wait && wait->order_ == order;
  };
  const bool asks = !session.settings().express_order;
  if (asks && std::ranges::any_of(owner.children(), waits)) return;
  new QuoteWait(owner, session, order, std::move(place));
}

QuoteWait::QuoteWait(QObject& owner, TradeSession& session, const Order& order,
                     std::function<void()> place)
    : QObject(&owner),
      session_(session),
      login_(session.id()),
      sweep_count_(session.account()->orders().sweep_count()),
      order_(order),
      place_(std::move(place)) {
  session_.AddObserver(*this);
  connect(&timer_, &QTimer::timeout, this, &QuoteWait::End);
  timer_.start(kLongest);
}

QuoteWait::~QuoteWait() { session_.RemoveObserver(*this); }

// The order may ask a question, which must not come from the middle of the quotes.
void QuoteWait::OnTradeQuote(STKPTR stock) {
  if (stock.SameInstrument(order_.stock) && IsQuoteLive(stock)) timer_.start(0);
}

void QuoteWait::End() {
  timer_.stop();
  const TradeAccount* account = session_.Resume(login_);
  const bool is_cancelled = account && account->orders().sweep_count() != sweep_count_;
  const std::function<void()> place = std::move(place_);
  delete this;
  if (is_cancelled) {
    return ShowUnasked("已撤单，等待行情的委托没有发出。  ", "提示", PromptIcon::kWarning);
  }
  if (account) place();
}

}  // namespace vexa
