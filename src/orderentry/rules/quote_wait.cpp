#include "orderentry/rules/quote_wait.h"

#include "marketdata/market/live_quotes.h"

namespace vexa {
namespace {

constexpr std::chrono::milliseconds kTimeOfFirstQuote{500};

}  // namespace

void QuoteWait::Begin(QObject& owner, TradeSession& session, STKPTR stock,
                      std::function<void()> place) {
  new QuoteWait(owner, session, stock, std::move(place));
}

QuoteWait::QuoteWait(QObject& owner, TradeSession& session, STKPTR stock,
                     std::function<void()> place)
    : QObject(&owner),
      session_(session),
      login_(session.id()),
      stock_(stock),
      place_(std::move(place)) {
  session_.AddObserver(*this);
  connect(&timer_, &QTimer::timeout, this, &QuoteWait::End);
  timer_.start(kTimeOfFirstQuote);
}

QuoteWait::~QuoteWait() { session_.RemoveObserver(*this); }

// The order may ask a question, which must not come from the middle of the quotes.
void QuoteWait::OnTradeQuote(STKPTR stock) {
  if (stock.SameInstrument(stock_) && IsQuoteLive(stock)) timer_.start(0);
}

void QuoteWait::End() {
  timer_.stop();
  const bool goes_on = session_.Resume(login_) != nullptr;
  const std::function<void()> place = std::move(place_);
  delete this;
  if (goes_on) place();
}

}  // namespace vexa
