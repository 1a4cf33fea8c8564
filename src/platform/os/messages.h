// Messages between objects that must not know, or may outlive, each other.
//
// A message is a bare Msg, or a struct that names its Msg and owns its payload:
//
//   struct BlockDeleted {
//     static constexpr Msg kId = Msg::kBlockDeleted;
//     BlockId block;
//   };
//   mailbox_.On<BlockDeleted>([this](const BlockDeleted& deleted) { DropTab(deleted.block); });
//   Post(frame, BlockDeleted{id});
//
// Several structs may share a Msg; a handler receives only its own type.
#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>

#include "platform/os/msg.h"

namespace vexa {

// Names a Mailbox. Never reused; what is sent to a dead or empty handle is dropped.
enum class Handle : uint64_t { kNone = 0 };

template <typename T>
concept Message = std::same_as<decltype(T::kId), const Msg>;

namespace message_detail {

// The address tells payload types apart; a bare Msg has none.
template <typename T>
inline char type_tag;

using Handler = std::function<void(const void* payload)>;
void Deliver(Handle to, Msg id, const void* type, const void* payload);

}  // namespace message_detail

// Where an object receives its messages, always on the UI thread. Handlers of one message run in
// the order of their registration, and may destroy the mailbox.
class Mailbox {
 public:
  Mailbox();
  Mailbox(const Mailbox&) = delete;
  Mailbox& operator=(const Mailbox&) = delete;
  ~Mailbox();

  Handle handle() const { return handle_; }

  void On(Msg id, std::function<void()> handler);

  template <Message T, std::invocable<const T&> Handler>
  void On(Handler handler) {
    Add(T::kId, &message_detail::type_tag<T>,
        [handler = std::move(handler)](const void* p) { handler(*static_cast<const T*>(p)); });
  }

  // Kills the handle ahead of the owner's deletion.
  void Close();

 private:
  void Add(Msg id, const void* type, message_detail::Handler handler);

  Handle handle_;
};

bool IsAlive(Handle handle);
bool IsUiThread();

// Runs `task` on the UI thread, in order with posted messages, if `owner` is still alive by then.
// Any thread may post.
void PostTask(Handle owner, std::function<void()> task);
// The same for a task that depends on nobody's life.
void PostTask(std::function<void()> task);

// Send calls the handlers before it returns, and allocates nothing. UI thread only.
void Send(Handle to, Msg id);

template <Message T>
void Send(Handle to, const T& message) {
  message_detail::Deliver(to, T::kId, &message_detail::type_tag<T>, &message);
}

// Post queues the message for the event loop, a modal box's included. Any thread may post.
void Post(Handle to, Msg id);

template <Message T>
void Post(Handle to, T message) {
  PostTask(to, [to, owned = std::make_shared<T>(std::move(message))] { Send(to, *owned); });
}

// Where the links and the views report to; empty while there is no main frame.
Handle FrameHandle();
void SetFrameHandle(Handle handle);

}  // namespace vexa
