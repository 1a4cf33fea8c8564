// Worker threads, and the locks that guard what they share.
#pragma once

#include <atomic>
#include <mutex>
#include <thread>

namespace vexa {

// A thread that runs Run() once. The owner, or the subclass's destructor, must call Stop() while
// all that Run() uses is still there.
class MyThread {
 public:
  enum class ExitCode { kReturned = 0, kThrew = 1 };

  virtual ~MyThread();

  // Waits for an earlier run first. False when the system has no thread to give.
  virtual bool Start();
  // Waits, without a limit, for Run() to end.
  virtual void Stop();

  // From Start() until Stop() is called, whether or not Run() has returned.
  bool running() const { return running_; }
  // Of the last run that has ended.
  ExitCode exit_code() const { return exit_code_; }

 protected:
  virtual void Run() = 0;

 private:
  void ThreadProc();
  void WaitAndClose();

  std::atomic<bool> running_ = false;
  std::atomic<ExitCode> exit_code_ = ExitCode::kReturned;
  std::thread thread_;
};

// The thread that holds it may enter it again.
class MyMutex {
 public:
  void Enter() { mutex_.lock(); }
  void Leave() { mutex_.unlock(); }

 private:
  std::recursive_mutex mutex_;
};

// Holds a mutex for a block; holds nothing when it is null or `enabled` is false.
class MyLock {
 public:
  explicit MyLock(MyMutex* mutex, bool enabled = true) : mutex_(enabled ? mutex : nullptr) {
    if (mutex_) mutex_->Enter();
  }
  explicit MyLock(MyMutex& mutex, bool enabled = true) : MyLock(&mutex, enabled) {}
  MyLock(const MyLock&) = delete;
  MyLock& operator=(const MyLock&) = delete;
  ~MyLock() {
    if (mutex_) mutex_->Leave();
  }

 private:
  MyMutex* mutex_;
};

}  // namespace vexa
