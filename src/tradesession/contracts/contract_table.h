// The contracts that the account can trade, each bound to the instrument that quotes it.
//
// A new name table builds it anew: across a box or a message, keep a contract's code.
#pragma once

#include <map>
#include <set>
#include <span>
#include <unordered_map>

#include "tradesession/context/contract_code.h"
#include "tradesession/context/trade_context.h"
#include "tradesession/contracts/contract_info.h"

namespace vexa {

// An entry of the product drop-downs.
struct ContractNameList {
  Gbk display_name;
  bool is_option = false;
};

struct TradeProduct {
  bool is_option = false;
  ProductDefaults defaults;
};

class ContractTable {
 public:
  // By product code.
  using Products = std::map<Gbk, TradeProduct>;

  explicit ContractTable(const TradeContext& context) : context_(context) {}

  // Takes the broker's list. Those that the quotes do not know are kept for a later rebuild.
  void Build(std::vector<BrokerInstrument> instruments);
  // False, and nothing done, when that market can have no bearing on the table.
  bool RebuildContractInfoList(uint8_t market_index);

  // By market, type and index.
  std::span<const CContractInfo> all() const { return contracts_; }
  // Each display name once, in the table's order.
  std::span<const ContractNameList> names() const { return names_; }
  const Products& products() const { return products_; }

  // By its exact code. Where no contract has that, case does not matter if only one then fits:
  // users type as they like, and some brokers write as they like.
  const CContractInfo* FindTradableContract(GbkView code) const;
  // Also one that the quotes lack at present.
  bool IsListed(GbkView code) const { return FindListed(code) != nullptr; }
  // As the broker lists it, or as it is when that cannot be told.
  ContractCode ListedCode(GbkView code) const;
  // As the account's files name it. Neither file names nor the keys of settings tell "SI" from
  // "si", so contracts whose products differ in nothing else get their capitals marked.
  Gbk StoredCode(GbkView code) const;
  // The handle's type plays no part.
  const CContractInfo* FindByStock(STKPTR stock) const;
  // No instrument for a code that is not tradable.
  STKPTR StockOf(GbkView code) const;

  // Gives every contract of these products their new defaults, and logs changed stops. The file is
  // saved once; false when that failed, though the values are in force.
  [[nodiscard]] bool SetProductDefaults(const std::map<Gbk, ProductDefaults>& by_product);

 private:
  void IndexListed();
  void Bind();
  void Index();
  // Null also for an id that two exchanges share, as nothing tells which is meant.
  const BrokerInstrument* FindListed(GbkView code) const;
  // The broker's product for an option, unless a future goes by the same.
  Gbk ProductCodeOf(const BrokerInstrument& instrument) const;
  // With the defaults that options had before they were kept by product. Tells of those that are
  // left out.
  Profile LoadDefaults() const;
  // Null also for an expired contract, whose quote is by now that of the next year's.
  const IDS* FindQuote(const BrokerInstrument& instrument) const;
  Gbk StoredProduct(const Gbk& product) const;

  const TradeContext& context_;
  std::vector<BrokerInstrument> instruments_;
  std::vector<CContractInfo> contracts_;
  std::vector<ContractNameList> names_;
  Products products_;
  std::multimap<GbkView, const BrokerInstrument*, LessIgnoringCase> listed_;
  // As the broker has them, and as their defaults are kept.
  std::set<Gbk, LessIgnoringCase> futures_products_;
  // Those that another one equals but for its case.
  std::set<Gbk> namesakes_;
  std::map<GbkView, const CContractInfo*> by_code_;
  std::unordered_map<STKPTR, const CContractInfo*> by_stock_;
};

}  // namespace vexa
