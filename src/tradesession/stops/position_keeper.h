// Keeps the positions current between two lists, fill by fill, and arms the stops of new lots.
#pragma once

#include <set>

#include "tradesession/contracts/contract_table.h"
#include "tradesession/stops/stop_files.h"
#include "tradesession/stops/stop_store.h"

namespace vexa {

class PositionKeeper {
 public:
  PositionKeeper(const TradeContext& context, const ContractTable& contracts, TradeBook& book,
                 StopStore& stops, const OrderStopFile& order_stops)
      : context_(context),
        contracts_(contracts),
        book_(book),
        stops_(stops),
        order_stops_(order_stops) {}

  // Each position keeps its stops; the first list of a session takes them from their files. Gives
  // the lots that fills had closed since the last list, and that the positions still had.
  LotCounts ReplacePositions(std::span<const PostedPositionRecord> posted);
  // Before the book takes this list. What it tells of closes, the positions do not know yet.
  void OnFillsListed(std::span<const Trade_Lite> fills);
  // For a pushed fill that the book has just taken. False when the quotes lack its contract, so
  // that only the broker's list can tell what has become of the position.
  [[nodiscard]] bool RefreshPositionsAndStops(const Trade_Lite& fill);

  // Call it every second. The answers come to OnPositionDetail.
  void RequeryFlaggedPositions();
  void OnPositionDetail(const TradeReply& reply);

  // After the contract table was rebuilt. True when it now has a contract whose fills or costs
  // could not be worked out before, so that only a refresh can mend its position.
  bool Rebind();

 private:
  InvestorPosition_Lite FromPosted(const PostedPositionRecord& posted);
  void AddLotsOf(const Trade_Lite& fill, const CContractInfo& contract);
  void TakeLotsOf(const Trade_Lite& fill);
  // Nothing when neither the order nor the contract asks for stops.
  std::optional<StopOrder> Arm(InvestorPosition_Lite& position, const Trade_Lite& fill);
  void ArmEarlyFills();
  void ArmMissedFills();
  void ApplyPositionDetail(const PostedPositionRecord& posted);

  const TradeContext& context_;
  const ContractTable& contracts_;
  TradeBook& book_;
  StopStore& stops_;
  const OrderStopFile& order_stops_;

  bool listed_ = false;
  // Pushed before the first list, which holds their lots already.
  std::vector<Trade_Lite> early_fills_;
  // Openings that have filled since the program last ran.
  std::vector<Trade_Lite> missed_fills_;
  // Lots that fills have closed and the positions still have.
  LotCounts closed_;
  std::set<Gbk> lacked_contracts_;
  int seconds_ = 0;
  int requeries_running_ = 0;
};

}  // namespace vexa
