#include "platform/os/messages.h"

#include <atomic>
#include <deque>
#include <mutex>
#include <unordered_map>

#include <QCoreApplication>
#include <QThread>

namespace vexa {
namespace {

struct Route {
  Msg id;
  const void* type;
  message_detail::Handler handler;
};

// Shared with running deliveries, so that a handler may close its own mailbox.
struct Routes {
  std::deque<Route> list;  // A handler may add to it without moving itself.
  std::atomic<bool> open = true;
};

class Registry {
 public:
  // Never destroyed: workers may post while the process ends.
  static Registry& Get() {
    static auto* const registry = new Registry;
    return *registry;
  }

  Handle Open() {
    const std::scoped_lock lock(mutex_);
    const Handle handle{++last_handle_};
    mailboxes_.emplace(handle, std::make_shared<Routes>());
    return handle;
  }

  std::shared_ptr<Routes> Find(Handle handle) {
    const std::scoped_lock lock(mutex_);
    const auto found = mailboxes_.find(handle);
    return found == mailboxes_.end() ? nullptr : found->second;
  }

  void Remove(Handle handle) {
    const std::scoped_lock lock(mutex_);
    mailboxes_.erase(handle);
  }

 private:
  std::mutex mutex_;
  uint64_t last_handle_ = 0;
  std::unordered_map<Handle, std::shared_ptr<Routes>> mailboxes_;
};

std::atomic<Handle> frame_handle = Handle::kNone;

}  // namespace

void message_detail::Deliver(Handle to, Msg id, const void* type, const void* payload) {
  const auto routes = Registry::Get().Find(to);
  if (!routes) return;
  Q_ASSERT(IsUiThread());
  for (size_t i = 0; routes->open && i < routes->list.size(); ++i) {
    const Route& route = routes->list[i];
    if (route.id == id && route.type == type) route.handler(payload);
  }
}

Mailbox::Mailbox() : handle_(Registry::Get().Open()) {}

Mailbox::~Mailbox() { Close(); }

void Mailbox::On(Msg id, std::function<void()> handler) {
  Add(id, nullptr, [handler = std::move(handler)](const void*) { handler(); });
}

void Mailbox::Add(Msg id, const void* type, message_detail::Handler handler) {
  if (const auto routes = Registry::Get().Find(handle_)) {
    routes->list.push_back({id, type, std::move(handler)});
  }
}

void Mailbox::Close() {
  if (const auto routes = Registry::Get().Find(handle_)) {
    routes->open = false;
    Registry::Get().Remove(handle_);
  }
}

bool IsAlive(Handle handle) { return Registry::Get().Find(handle) != nullptr; }

bool IsUiThread() {
  const QCoreApplication* application = QCoreApplication::instance();
  return !application || application->thread() == QThread::currentThread();
}

void PostTask(Handle owner, std::function<void()> task) {
  if (!IsAlive(owner)) return;
  PostTask([owner, task = std::move(task)] {
    if (IsAlive(owner)) task();
  });
}

void PostTask(std::function<void()> task) {
  if (QCoreApplication* application = QCoreApplication::instance()) {
    QMetaObject::invokeMethod(application, std::move(task), Qt::QueuedConnection);
  }
}

void Send(Handle to, Msg id) { message_detail::Deliver(to, id, nullptr, nullptr); }

void Post(Handle to, Msg id) {
  PostTask(to, [to, id] { Send(to, id); });
}

Handle FrameHandle() { return frame_handle; }

void SetFrameHandle(Handle handle) { frame_handle = handle; }

}  // namespace vexa
