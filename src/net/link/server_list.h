// The market-data servers in the order in which logins try them, and the one in use.
#pragma once

#include <mutex>
#include <vector>

#include "platform/os/gbk.h"

namespace vexa {

// Any thread may use it.
class ServerList {
 public:
  // Selects the first.
  void Assign(std::vector<Gbk> hosts);
  void SelectFirst();
  // False when that has passed the end of the list.
  bool SelectNext();

  // Empty past the end.
  Gbk SelectedHost() const;
  // Counts from 1.
  int position() const;
  int size() const;

 private:
  mutable std::mutex mutex_;
  std::vector<Gbk> hosts_;
  size_t selected_ = 0;
};

inline ServerList InfoServerList;

}  // namespace vexa
