// The requests that wait for their answers: the gate of the queries, time-outs, and asking again
// when the broker finds that they come too often.
#pragma once

#include <deque>
#include <functional>
#include <map>

#include "tradegw/wire/messages.h"

namespace vexa::gateway {

enum class CallEnd {
  kAnswered,
  kRefused,
  kThrottled,  // The broker never got round to it.
  kNotSent,
  kDropped,
  kTimedOut,
  kOverflowed,
};

struct CallResult {
  bool ok() const { return end == CallEnd::kAnswered; }
  // When it is not ok.
  RequestFate fate() const;
  // The first of that kind, or null.
  template <typename T>
  const T* Find() const {
    for (const Item& item : items) {
      if (const T* found = std::get_if<T>(&item)) return found;
    }
    return nullptr;
  }

  CallEnd end = CallEnd::kAnswered;
  Gbk reason = {};               // For the user, when it is not ok.
  std::vector<Item> items = {};  // Those of the rows and of the last answer.
};

struct Call {
  Operation operation;
  // Runs exactly once, unless the table is destroyed first.
  std::function<void(const CallResult&)> finish;
};

class CallTable {
 public:
  explicit CallTable(std::function<void(const Request&)> send) : send_(std::move(send)) {}

  // Past the gate.
  void Start(Call call) { Launch({.call = std::move(call)}); }
  // Through the gate, which lets one be out at a time.
  void Queue(Call call);
  bool gate_busy() const { return gate_busy_; }
  bool InsideList() const;

  void OnAnswer(Answer answer);
  void OnTick();
  void OnDropped();

 private:
  struct Pending {
    Call call;
    bool holds_gate = false;
    uint32_t started = 0;
    uint32_t last_heard = 0;
    std::optional<uint32_t> throttled_at = {};
    Gbk throttle_reason = {};
    std::vector<Item> items = {};
    size_t text_size = 0;
  };

  void Launch(Pending pending);
  void Transmit(Pending pending);
  void OpenGate();
  void AddItem(uint32_t id, Answer& answer);
  void CheckTime(uint32_t id);
  void End(uint32_t id, CallEnd end, Gbk reason = {});

  std::function<void(const Request&)> send_;
  std::map<uint32_t, Pending> pending_;
  std::deque<Call> queued_;
  bool gate_busy_ = false;
  uint32_t last_id_ = 0;
};

// How long ago that reading of TickCount was.
std::chrono::milliseconds TimeSince(uint32_t tick);

}  // namespace vexa::gateway
