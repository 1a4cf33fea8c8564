// What loading the markets needs of the information server. Every call waits for its answer.
#pragma once

#include <cstdint>

namespace vexa {

struct ServedTables;

class MarketDownloader {
 public:
  virtual ~MarketDownloader() = default;

  // Sets each market's status, server time, trading day and need for a name download.
  virtual void QueryMarketStates() = 0;
  // These fill in what the server has of the market. False when the link failed.
  [[nodiscard]] virtual bool DownloadNameTable(uint8_t market_index, ServedTables& tables) = 0;
  [[nodiscard]] virtual bool DownloadFinanceData(uint8_t market_index, ServedTables& tables) = 0;
  virtual void DownloadBondValues(uint16_t market_code) = 0;
};

}  // namespace vexa
