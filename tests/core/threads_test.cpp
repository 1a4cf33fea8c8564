/*
 * Checks that a MyThread can be stopped, restarted and survive an exception, and that MyLock
 * excludes other threads. Worker runs a given function, and results are read after Stop has waited
 * for it.
 */
#include "core/threads.h"

#include <gmock/gmock.h>

#include <stdexcept>

namespace vexa {
namespace {

class Worker : public MyThread {
 public:
  explicit Worker(std::function<void()> work) : work_(std::move(work)) {}
  // The thread has to end here, while work_ and this class's Run still exist; the base destructor
  // would be too late.
  ~Worker() override { Worker::Stop(); }

 private:
  void Run() override { work_(); }

  std::function<void()> work_;
};

TEST(Threads, StopWaitsForTheWorkAndAnExceptionEndsOnlyItsThread) {
  int runs = 0;
  Worker worker([&] {
    while (worker.running()) std::this_thread::yield();
    if (++runs == 1) throw std::runtime_error("first run");
  });
  // Stopping a worker that was never started must simply return.
  worker.Stop();
  for (auto exit_code : {MyThread::ExitCode::kThrew, MyThread::ExitCode::kReturned}) {
    ASSERT_TRUE(worker.Start());
    worker.Stop();
    EXPECT_EQ(worker.exit_code(), exit_code);
  }
  EXPECT_EQ(runs, 2);
}

TEST(Threads, ALockExcludesOtherThreadsUnlessItIsSwitchedOff) {
  MyMutex mutex;
  std::atomic<bool> passed_open_locks = false, entered = false;
  Worker worker([&] {
    const MyLock off(mutex, false), none(nullptr);
    passed_open_locks = true;
    const MyLock on(mutex);
    entered = true;
  });
  {
    // The same thread takes the mutex twice, so it has to be recursive.
    const MyLock outer(mutex), nested(mutex);
    ASSERT_TRUE(worker.Start());
    while (!passed_open_locks) std::this_thread::yield();
    EXPECT_FALSE(entered);
  }
  worker.Stop();
  EXPECT_TRUE(entered);
}

}  // namespace
}  // namespace vexa
