// The process's two market-data clients. A slot is empty while there is no such client.
#pragma once

#include <memory>
#include <mutex>

namespace vexa {

class ESock;
class TNormalClnt;
class TRealDataClnt;

// Owns one client. A login thread may fill or empty it while the UI thread uses the client, and a
// modal box may empty it under the client's own handler: the object lasts until they have returned.
class LinkSlot {
 public:
  explicit operator bool() const { return link() != nullptr; }

  // Closes the client, telling nobody, and lets it go.
  void Reset() { Replace(nullptr); }
  // See ESock::Abort.
  void Abort();

 protected:
  ESock* link() const;
  void Replace(std::shared_ptr<ESock> link);
  std::shared_ptr<ESock> Release();

 private:
  mutable std::mutex mutex_;
  std::shared_ptr<ESock> link_;
};

template <typename Client>
class ClientSlot : public LinkSlot {
 public:
  Client* get() const { return static_cast<Client*>(link()); }
  Client* operator->() const { return get(); }

  // A new client in the place of the old one.
  Client& Create() {
    const auto client = std::make_shared<Client>();
    Replace(client);
    return *client;
  }
  void TakeFrom(ClientSlot& other) { Replace(other.Release()); }
};

inline ClientSlot<TNormalClnt> NormalClient;
inline ClientSlot<TRealDataClnt> RealDataClient;

}  // namespace vexa
