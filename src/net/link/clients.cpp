/*
 * Swaps each slot's client under a mutex and closes the replaced one on the UI thread, whichever
 * thread made the swap.
 */
#include "net/link/clients.h"

#include <utility>

#include "net/link/esock.h"

namespace vexa {

ESock* LinkSlot::link() const {
  const std::scoped_lock lock(mutex_);
  return link_.get();
}

void LinkSlot::Abort() {
  const std::scoped_lock lock(mutex_);
  if (link_) link_->Abort();
}

std::shared_ptr<ESock> LinkSlot::Release() {
  const std::scoped_lock lock(mutex_);
  return std::move(link_);
}

void LinkSlot::Replace(std::shared_ptr<ESock> link) {
  std::unique_lock lock(mutex_);
  std::shared_ptr<ESock> old = std::exchange(link_, std::move(link));
  lock.unlock();
  if (!old) return;
  if (IsUiThread()) return old->Close();
  // The task's shared_ptr keeps the client alive until it has been closed.
  PostTask([old = std::move(old)] { old->Close(); });
}

}  // namespace vexa
