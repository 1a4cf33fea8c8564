/*
 * Drives the simulated world from a timer. Each step first advances the world's clock by the real
 * time that has passed, then trades the watched instruments at the given rate or at their natural
 * one. Fractions of seconds and of quotes are carried over to later steps. The list of instruments
 * to trade is kept until the subscriptions or the world's minute change.
 */
#include "sim/walk.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace vexa {
namespace {

using namespace std::chrono;

constexpr milliseconds kStep{10};
// A machine that cannot keep up sends fewer quotes rather than ever larger bursts.
constexpr double kLongestStepSeconds = 0.1;

// The exchanges send at most two quotes a second; an idle contract sees far fewer.
constexpr double kFastestPace = 2;
constexpr double kDailyLotsForFastestPace = 50'000;

double NaturalPace(const SimListing& listing) {
  // Grows with the square root of the volume: 12,500 daily lots give one quote a second, and
  // 50,000 or more give two.
  return kFastestPace * std::min(1.0, std::sqrt(listing.daily_lots / kDailyLotsForFastestPace));
}

int64_t TakeWhole(double& due) {
  const auto whole = static_cast<int64_t>(due);
  due -= static_cast<double>(whole);
  return whole;
}

}  // namespace

SimWalk::SimWalk(SimWorld& world, SimRealtimeServer& server, uint64_t seed)
    : world_(world), server_(server), random_(seed) {
  timer_.setTimerType(Qt::PreciseTimer);
  QObject::connect(&timer_, &QTimer::timeout, [this] { Step(); });
}

void SimWalk::Start(std::optional<double> quote_rate) {
  quote_rate_ = quote_rate;
  since_step_.start();
  timer_.start(kStep);
}

void SimWalk::Trade(size_t count) {
  const std::vector<Candidate>& candidates = Candidates();
  for (size_t i = 0; i < count && !candidates.empty(); ++i) {
    const double drawn = random_.Between(0, candidates.back().total_pace);
    // The totals are cumulative, so a busier instrument covers a wider stretch: paces of 2 and 1
    // give totals of 2 and 3, and a draw of 2.5 picks the second.
    const auto chosen = std::ranges::lower_bound(candidates, drawn, {}, &Candidate::total_pace);
    chosen->subscription.market->Trade(*chosen->subscription.instrument);
  }
}

void SimWalk::Step() {
  const double passed = duration<double>(nanoseconds(since_step_.nsecsElapsed())).count();
  since_step_.start();
  RunClock(passed);
  if (Candidates().empty()) return;
  const double rate = quote_rate_.value_or(candidates_.back().total_pace);
  quotes_due_ += rate * std::min(passed, kLongestStepSeconds);
  Trade(TakeWhole(quotes_due_));
}

void SimWalk::RunClock(double passed) {
  if (world_.now() < hurried_until_) {
    // Goes to the next full minute at each step, as from 20:27:30 to 20:28:00, but not past the
    // target. Returning here also keeps leaps out of the hurried stretch.
    const SimTime next = std::min<SimTime>(floor<minutes>(world_.now()) + 1min, hurried_until_);
    return world_.Advance(next - world_.now(), Prices::kMove);
  }
  seconds_due_ += passed;
  if (seconds_due_ < 1) return;
  world_.Advance(seconds(TakeWhole(seconds_due_)), Prices::kMove);
  if (leaps_) world_.JumpTo(world_.NextFuturesSession(), Prices::kMove);
}

const std::vector<SimWalk::Candidate>& SimWalk::Candidates() {
  const decltype(candidates_for_) present{server_.revision(), floor<minutes>(world_.now())};
  // The minute is part of the key because markets open and close as time passes.
  if (std::exchange(candidates_for_, present) == present) return candidates_;
  candidates_.clear();
  double total_pace = 0;
  for (const auto& subscription : server_.Subscriptions()) {
    if (!subscription.market->IsTrading(subscription.instrument->group())) continue;
    total_pace += NaturalPace(subscription.instrument->listing());
    candidates_.push_back({subscription, total_pace});
  }
  return candidates_;
}

}  // namespace vexa
