// The market loader. The markets exist for as long as it does, and there is one at a time.
#pragma once

#include <cstdint>

#include <QString>

#include "platform/os/gbk.h"
#include "platform/os/messages.h"

namespace vexa {

class MarketDownloader;

// Posted before a market's tables are brought up to date.
struct SyncingMarket {
  static constexpr Msg kId = Msg::kLoginSyncingMarket;
  int market_count = 0;
  int market_index = 0;
  // The markets are the loader's until it has finished, so the receiver cannot look it up.
  Gbk market_name;
};

struct LoginFailed {
  static constexpr Msg kId = Msg::kLoginFailed;
  // May be empty.
  QString reason;
};

class TDataIO {
 public:
  // Loads every market, and posts progress and failure to `notify`. Without a `server` it loads
  // the local files alone, with the quotes of the last run.
  explicit TDataIO(Handle notify = Handle::kNone, MarketDownloader* server = nullptr);
  TDataIO(const TDataIO&) = delete;
  TDataIO& operator=(const TDataIO&) = delete;
  ~TDataIO();

  // After a failure the markets may be missing or empty, and the link to `server` is of no use.
  bool load_failed() const { return load_failed_; }

 private:
  [[nodiscard]] static bool Load(Handle notify, MarketDownloader* server);

  bool load_failed_;
};

}  // namespace vexa
