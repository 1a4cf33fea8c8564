#include "core/threads.h"

#include <system_error>

namespace vexa {

MyThread::~MyThread() { WaitAndClose(); }

bool MyThread::Start() {
  WaitAndClose();
  running_ = true;
  try {
    thread_ = std::thread(&MyThread::ThreadProc, this);
    return true;
  } catch (const std::system_error&) {
    return false;
  }
}

void MyThread::Stop() {
  running_ = false;
  WaitAndClose();
}

void MyThread::ThreadProc() {
  try {
    Run();
    exit_code_ = ExitCode::kReturned;
  } catch (...) {
    exit_code_ = ExitCode::kThrew;
  }
}

void MyThread::WaitAndClose() {
  if (thread_.joinable()) thread_.join();
}

}  // namespace vexa
