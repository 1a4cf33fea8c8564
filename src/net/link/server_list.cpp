#include "net/link/server_list.h"

namespace vexa {

void ServerList::Assign(std::vector<Gbk> hosts) {
  const std::scoped_lock lock(mutex_);
  hosts_ = std::move(hosts);
  selected_ = 0;
}

void ServerList::SelectFirst() {
  const std::scoped_lock lock(mutex_);
  selected_ = 0;
}

bool ServerList::SelectNext() {
  const std::scoped_lock lock(mutex_);
  return ++selected_ < hosts_.size();
}

Gbk ServerList::SelectedHost() const {
  const std::scoped_lock lock(mutex_);
  return selected_ < hosts_.size() ? hosts_[selected_] : Gbk();
}

int ServerList::position() const {
  const std::scoped_lock lock(mutex_);
  return static_cast<int>(selected_) + 1;
}

int ServerList::size() const {
  const std::scoped_lock lock(mutex_);
  return static_cast<int>(hosts_.size());
}

}  // namespace vexa
