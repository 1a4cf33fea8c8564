#include "platform/os/stop_signals.h"

#include <gtest/gtest.h>

#include <csignal>

#include "support/platform/waiting.h"

namespace vexa {
namespace {

TEST(StopSignals, ARepeatedHangUpLeavesTimeToClose) {
  std::signal(SIGHUP, SIG_DFL);
  bool stopped = false;
  const StopSignals stop_signals([&] { stopped = true; });
  std::raise(SIGHUP);
  std::raise(SIGHUP);
  EXPECT_TRUE(WaitUntil([&] { return stopped; }));
}

TEST(StopSignals, AnIgnoredSignalStaysIgnored) {
  std::signal(SIGHUP, SIG_IGN);
  const StopSignals stop_signals([] {});
  EXPECT_EQ(std::signal(SIGHUP, SIG_DFL), SIG_IGN);
}

}  // namespace
}  // namespace vexa
