// The links' process-wide state, for one test.
#pragma once

#include <chrono>
#include <deque>
#include <memory>

#include "platform/os/messages.h"

namespace vexa {

// While it lives, its mailbox is the main frame's. It leaves no client, request or session behind.
class LinkScope {
 public:
  LinkScope();
  ~LinkScope();

  Mailbox& frame() { return frame_; }

 private:
  Mailbox frame_;
  std::chrono::milliseconds old_io_limit_;
};

// Every message of the type that the mailbox gets from now on. It lasts as long as the mailbox.
template <Message T>
const std::deque<T>& Collect(Mailbox& mailbox) {
  const auto received = std::make_shared<std::deque<T>>();
  mailbox.On<T>([received](const T& message) { received->push_back(message); });
  return *received;
}

// How often it gets a bare message.
const int& Count(Mailbox& mailbox, Msg id);

}  // namespace vexa
