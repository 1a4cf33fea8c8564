// Measures, on a user's machine, how long each stage between the network and the screen takes.
#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <map>
#include <mutex>

#include "core/time/micro_time.h"
#include "platform/os/files/path.h"

namespace vexa {

// The number goes into the name of the pipeline's file.
enum class Pipeline : uint32_t { kQuote = 0, kFillPush = 3, kInstrumentList = 4, kOptionIndex = 5 };

// A sequence is one pass through a pipeline, and a node is a checkpoint of the pass. Any thread may
// call; while recording is off, Record and Tag cost one load.
class TimeRecorder {
 public:
  static TimeRecorder& GetInstance();

  // Discards what was recorded.
  void Start();
  // Keeps it.
  void Stop() { enabled_ = false; }
  void Clear();
  bool enabled() const { return enabled_; }

  void Record(Pipeline pipeline, bool new_sequence, uint32_t node);
  // Names the instrument of the pipeline's newest timestamp.
  void Tag(Pipeline pipeline, GbkView code);

  // One CSV file per pipeline, one line per sequence. False if a file had to be skipped.
  bool WriteFiles(const Path& folder) const;

 private:
  struct NodeTimestamp {
    uint32_t sequence;
    uint32_t node;
    Gbk code;
    MicroTime time;
  };
  using Timestamps = std::deque<NodeTimestamp>;

  TimeRecorder() = default;
  static Gbk ToCsv(const Timestamps& timestamps);

  std::atomic<bool> enabled_ = false;
  mutable std::mutex mutex_;
  // No list is empty.
  std::map<Pipeline, Timestamps> sequences_;
};

}  // namespace vexa
