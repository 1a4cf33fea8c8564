/*
 * Carries a request from its sending to its one ending. Launch stamps the start time, Transmit
 * gives the request an id and sends it, and OnAnswer gathers items under that id until End hands
 * them to finish. Queries wait in queued_ for a gate that End opens again, while other calls go
 * straight to Launch. OnTick ends what has waited too long and repeats what was throttled.
 */
#include "tradegw/client/call_table.h"

#include <utility>

#include "platform/os/clock.h"
#include "tradegw/trade_gateway.h"

namespace vexa::gateway {
namespace {

constexpr std::chrono::seconds kAnswerLimit{10};
constexpr std::chrono::minutes kListLimit{2};
constexpr std::chrono::milliseconds kThrottlePause{100};
// Leaves the last try time for its answer, so that a sure refusal does not end as a time-out.
constexpr std::chrono::seconds kLastRetry = kAnswerLimit - std::chrono::seconds(1);
// What a list may make us hold.
constexpr size_t kMostRows = 250'000;
constexpr size_t kMostText = 32 << 20;

Gbk ReasonOf(const Answer& answer, const char* fallback) {
  const Text* reason = std::get_if<Text>(&answer.item);
  return reason && !reason->text.empty() ? reason->text : Gbk(fallback);
}

size_t UnboundedTextSize(const Item& item) {
  if (const auto* text = std::get_if<Text>(&item)) return text->text.size();
  if (const auto* rejected = std::get_if<Rejected>(&item)) return rejected->reason.size();
  if (const auto* session = std::get_if<Session>(&item)) return session->stream.size();
  return 0;
}

}  // namespace

// A time-out, a drop and an overflow leave it open whether the broker acted, so they count as
// unknown.
RequestFate CallResult::fate() const {
  if (end == CallEnd::kNotSent) return RequestFate::kNotSent;
  const bool refused = end == CallEnd::kRefused || end == CallEnd::kThrottled;
  return refused ? RequestFate::kRefused : RequestFate::kUnknown;
}

std::chrono::milliseconds TimeSince(uint32_t tick) {
  return std::chrono::milliseconds(TickCount() - tick);
}

void CallTable::Queue(Call call) {
  queued_.push_back(std::move(call));
  if (!gate_busy_) OpenGate();
}

void CallTable::OpenGate() {
  gate_busy_ = !queued_.empty();
  if (!gate_busy_) return;
  Pending next{.call = std::move(queued_.front()), .holds_gate = true};
  queued_.pop_front();
  Launch(std::move(next));
}

void CallTable::Launch(Pending pending) {
  pending.started = pending.last_heard = TickCount();
  Transmit(std::move(pending));
}

void CallTable::Transmit(Pending pending) {
  // A repeat gets a new id, so a late answer to the earlier try finds no entry. Sending comes
  // first because the move below empties the operation.
  send_({++last_id_, pending.call.operation});
  pending_.emplace(last_id_, std::move(pending));
}

bool CallTable::InsideList() const {
  return std::ranges::any_of(pending_,
                             [](const auto& entry) { return !entry.second.items.empty(); });
}

void CallTable::OnAnswer(Answer answer) {
  const auto found = pending_.find(answer.id);
  if (found == pending_.end() || found->second.throttled_at) return;  // Late, or never asked for.
  Pending& pending = found->second;
  if (answer.status == Status::kTooFrequent || answer.status == Status::kTooManyPending) {
    pending.throttled_at = TickCount();
    pending.throttle_reason = ReasonOf(answer, "请求过于频繁，请稍后重试。");
    // The repeat asks for the whole list again, so rows kept from this try would stand twice.
    pending.items.clear();
  } else if (answer.status == Status::kMore || answer.status == Status::kDone) {
    AddItem(found->first, answer);
  } else {
    End(answer.id, CallEnd::kRefused, ReasonOf(answer, "请求被拒绝。"));
  }
}

void CallTable::AddItem(uint32_t id, Answer& answer) {
  Pending& pending = pending_.at(id);
  if (pending.holds_gate) pending.last_heard = TickCount();  // Only a query has rows to wait for.
  pending.text_size += UnboundedTextSize(answer.item);
  pending.items.push_back(std::move(answer.item));
  // Tested before kDone, so a last answer that passes a bound still fails the call: 250,000 rows
  // fit, one more does not. End destroys what `pending` refers to, so nothing may use it
  // afterwards.
  if (pending.items.size() > kMostRows || pending.text_size > kMostText) {
    End(id, CallEnd::kOverflowed, "交易服务器的应答过长。");
  } else if (answer.status == Status::kDone) {
    End(id, CallEnd::kAnswered);
  }
}

void CallTable::OnTick() {
  // By id, as ending one can start or end others.
  const uint32_t newest = last_id_;
  // With ids 5 and 7, newest is 7. If 5 is sent again as 8, upper_bound(5) goes on to 7, and then
  // 8 ends the loop instead of being checked in the same tick.
  for (auto next = pending_.begin(); next != pending_.end() && next->first <= newest;) {
    const uint32_t id = next->first;
    CheckTime(id);
    next = pending_.upper_bound(id);
  }
}

// A throttled call is sent again after 100 ms, until 9 s have passed since its start; a repeat
// restarts neither clock. A query whose rows keep coming still ends at 2 minutes.
void CallTable::CheckTime(uint32_t id) {
  Pending& pending = pending_.at(id);
  if (!pending.throttled_at) {
    const bool late =
        TimeSince(pending.last_heard) >= kAnswerLimit || TimeSince(pending.started) >= kListLimit;
    if (late) End(id, CallEnd::kTimedOut, "交易服务器没有应答。");
  } else if (TimeSince(pending.started) >= kLastRetry) {
    End(id, CallEnd::kThrottled, pending.throttle_reason);
  } else if (TimeSince(*pending.throttled_at) >= kThrottlePause) {
    pending.throttled_at.reset();
    // The whole record moves on, holds_gate with it, so no other query slips in between the tries.
    Transmit(std::move(pending_.extract(id).mapped()));
  }
}

void CallTable::OnDropped() {
  const std::map<uint32_t, Pending> pending = std::exchange(pending_, {});
  const std::deque<Call> queued = std::exchange(queued_, {});
  gate_busy_ = false;
  for (const auto& [id, left] : pending) {
    // The broker has not taken one that waits to be asked again.
    left.call.finish(
        {left.throttled_at ? CallEnd::kNotSent : CallEnd::kDropped, kTradeLinkDownText});
  }
  for (const Call& call : queued) call.finish({CallEnd::kNotSent, kTradeLinkDownText});
}

void CallTable::End(uint32_t id, CallEnd end, Gbk reason) {
  Pending pending = std::move(pending_.extract(id).mapped());
  // The entry is out of the table by now, so finish may start calls or drop the link. The gate
  // opens afterwards, so the next query goes out once this result is delivered.
  pending.call.finish({end, std::move(reason), std::move(pending.items)});
  if (pending.holds_gate) OpenGate();
}

}  // namespace vexa::gateway
