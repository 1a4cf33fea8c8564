// The history agents that a chart holds.
#pragma once

#include <utility>

#include "marketdata/history/data_agent.h"

namespace vexa {

// One agent, for as long as this lives. Without one, it leads to an agent that has no data.
class HeldAgent {
 public:
  HeldAgent() = default;
  HeldAgent(STKPTR stock, AgentPeriod series, Handle window)
      : id_(CDataAgent::Acquire(stock, series, window)), window_(window) {}
  HeldAgent(HeldAgent&& other) noexcept { *this = std::move(other); }
  HeldAgent& operator=(HeldAgent&& other) noexcept {
    std::swap(id_, other.id_);
    std::swap(window_, other.window_);
    return *this;
  }
  ~HeldAgent() { CDataAgent::Release(id_, window_); }

  AgentId id() const { return id_; }
  explicit operator bool() const { return id_ != AgentId::kNone; }
  CDataAgent* operator->() const { return &CDataAgent::At(id_); }

 private:
  AgentId id_ = AgentId::kNone;
  Handle window_ = Handle::kNone;
};

// The three that every chart has for its instrument.
class ChartAgents {
 public:
  explicit ChartAgents(Handle window) : window_(window) {}

  // Gives back what is held, and takes the trend and the recent ticks of a known instrument.
  void Bind(STKPTR stock);
  // The whole day's ticks are dear, so they are only taken when somebody needs them.
  const HeldAgent& HoldDayTicks();

  STKPTR stock() const { return stock_; }
  const HeldAgent& trend() const { return trend_; }
  const HeldAgent& day_ticks() const { return day_ticks_; }
  // The day's if they are held, else the recent ones.
  const HeldAgent& listed_ticks() const { return day_ticks_ ? day_ticks_ : recent_ticks_; }

 private:
  Handle window_;
  STKPTR stock_;
  HeldAgent trend_;
  HeldAgent recent_ticks_;
  HeldAgent day_ticks_;
};

// Deletes the cached trend and ticks of today.
void DeleteDayFiles(STKPTR stock);

}  // namespace vexa
