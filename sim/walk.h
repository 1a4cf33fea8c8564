// Keeps the markets moving in real time: runs their clock, and trades what clients are watching.
#pragma once

#include <optional>

#include <QElapsedTimer>
#include <QTimer>

#include "sim/realtime/realtime_server.h"

namespace vexa {

// The clock leaps over the hours in which no domestic future trades, unless it is told not to.
class SimWalk {
 public:
  SimWalk(SimWorld& world, SimRealtimeServer& server, uint64_t seed);

  // Quotes a second, in all. Without a rate each instrument keeps the pace of its real self.
  void Start(std::optional<double> quote_rate);
  void Pause() { timer_.stop(); }
  void SetLeaps(bool leaps) { leaps_ = leaps; }
  // Plays the time up to then in fast motion.
  void HurryTo(SimTime time) { hurried_until_ = time; }
  // So many trades at once, spread over the watched instruments that are in session.
  void Trade(size_t count);

 private:
  struct Candidate {
    SimRealtimeServer::Subscription subscription;
    // Its own pace and that of all before it, in quotes a second.
    double total_pace;
  };

  void Step();
  void RunClock(double seconds);
  const std::vector<Candidate>& Candidates();

  SimWorld& world_;
  SimRealtimeServer& server_;
  SimRandom random_;
  std::optional<double> quote_rate_;
  QTimer timer_;
  QElapsedTimer since_step_;
  bool leaps_ = true;
  SimTime hurried_until_;
  // Fractions that have yet to add up to one.
  double seconds_due_ = 0;
  double quotes_due_ = 0;

  std::vector<Candidate> candidates_;
  // The revision of the subscriptions, and the minute, for which they were chosen.
  std::pair<int, SimTime> candidates_for_;
};

}  // namespace vexa
