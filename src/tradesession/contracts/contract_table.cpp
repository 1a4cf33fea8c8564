/*
 * Joins the broker's instruments with the quotes into the table of tradable contracts, and keeps
 * the defaults of their products. Build runs three steps whose order matters: IndexListed points
 * into the instruments, Bind makes and sorts the contracts from that index, and Index points into
 * the sorted result. A rebuild repeats all of it, so pointers from before are stale. Lookups by
 * code go through FindListed, which settles differences of case. Defaults live in the products and
 * are copied into each contract, so SetProductDefaults has to change both.
 */
#include "tradesession/contracts/contract_table.h"

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "marketdata/market/market_table.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "tradesession/contracts/stock_index.h"

namespace vexa {
namespace {

constexpr char kCapitalMark = '^';

// "SI" becomes "^S^I" and "si" stays, so the two remain different even where case is ignored.
Gbk WithMarkedCapitals(GbkView code) {
  std::string marked;
  for (const char byte : code.bytes()) {
    if (AsciiLower(byte) != byte) marked += kCapitalMark;
    marked += byte;
  }
  return Gbk::FromBytes(marked);
}

bool IsSameListing(const BrokerInstrument& a, const BrokerInstrument& b) {
  return SameContract(a.instrument_id, b.instrument_id) &&
         a.exchange_id.view() == b.exchange_id.view();
}

void LogAutoStopTicks(const TradeLog& log, GbkView code, char side, const AutoStop& stop) {
  log.WriteTradeLog(TradeLogCode::kAutoStops,
                    FormatGbk("%s|%c|%u|%u|%u", code, side, stop.stop_loss_ticks,
                              stop.take_profit_ticks, stop.trailing_ticks));
}

void LogAutoStopPrices(const TradeLog& log, GbkView code, char side, const AutoStop& stop) {
  log.WriteTradeLog(TradeLogCode::kAutoStops,
                    FormatGbk("%s|%c|%.2f|%.2f|%u", code, side, stop.stop_loss_percent,
                              stop.take_profit_percent, stop.trailing_ticks));
}

// An option's stop loss and take profit are logged in percent, those of other products in ticks;
// the trailing distance is in ticks for both.
void LogAutoStop(const TradeLog& log, GbkView code, const TradeProduct& product, size_t side) {
  const AutoStop& stop = product.defaults.auto_stops[side];
  const char side_code =
      CodeOf(side == ProductDefaults::kLong ? PositionDirection::kLong : PositionDirection::kShort);
  (product.is_option ? LogAutoStopPrices : LogAutoStopTicks)(log, code, side_code, stop);
}

void LogAutoStopSettings(const TradeLog& log, const ContractTable::Products& products) {
  for (const auto& [code, product] : products) {
    for (const size_t side : {ProductDefaults::kLong, ProductDefaults::kShort}) {
      // Sides still at their defaults are left out.
      if (product.defaults.auto_stops[side] != AutoStop()) LogAutoStop(log, code, product, side);
    }
  }
  // An empty entry ends the list, and is written even if no product had anything to log.
  log.WriteTradeLog(TradeLogCode::kAutoStops, {});
}

}  // namespace

// Takes the list by value, so that a rebuild can move the table's own list out and have it moved
// back in.
void ContractTable::Build(std::vector<BrokerInstrument> instruments) {
  instruments_ = std::move(instruments);
  IndexListed();
  Bind();
  Index();
  if (!contracts_.empty()) LogAutoStopSettings(context_.log, products_);
}

bool ContractTable::RebuildContractInfoList(uint8_t market_index) {
  const auto lies_there = [=](const CContractInfo& held) {
    return held.stock.market == market_index;
  };
  const auto has_turned_up = [this](const BrokerInstrument& listed) {
    // A listed instrument without a contract may have gained a quote since the last build.
    return !by_code_.contains(listed.instrument_id) && FindQuote(listed);
  };
  // The cheap tests come first; the last one searches the quotes for each instrument that has no
  // contract.
  const bool matters = std::ranges::count(PriorityMarkets(), market_index) > 0 ||
                       std::ranges::any_of(contracts_, lies_there) ||
                       std::ranges::any_of(instruments_, has_turned_up);
  if (instruments_.empty() || !matters) return false;
  Build(std::move(instruments_));
  return true;
}

void ContractTable::IndexListed() {
  listed_.clear();
  namesakes_.clear();
  futures_products_.clear();
  std::set<Gbk, LessIgnoringCase> products;
  const auto note = [&](const Gbk& product) {
    // The set ignores case, so a failed insert returns the spelling already known. If "si" is
    // there and "SI" comes, both become namesakes; the same spelling again changes nothing.
    const auto [known, is_new] = products.insert(product);
    if (!is_new && *known != product) namesakes_.insert({product, *known});
  };
  for (const BrokerInstrument& instrument : instruments_) {
    // A repeated listing is dropped and the first one kept. The same code on another exchange is
    // no repeat and stays.
    const auto [first, last] = listed_.equal_range(instrument.instrument_id);
    const bool is_double = std::any_of(
        first, last, [&](const auto& known) { return IsSameListing(*known.second, instrument); });
    if (is_double) continue;
    // Points into instruments_, which must therefore stay unchanged until the next build.
    listed_.emplace(instrument.instrument_id, &instrument);
    const Gbk product = CodeWithoutMonth(instrument);
    note(product);
    if (instrument.product_class == ProductClass::kOptions) continue;
    futures_products_.insert({product, Gbk(instrument.product_id.view())});
  }
  // A second pass, because an option's product depends on the futures products, which are complete
  // only now.
  for (const auto& [code, instrument] : listed_) note(ProductCodeOf(*instrument));
}

// An option goes by the broker's product id unless a future uses that name, too; otherwise both
// would share one set of defaults. It then falls back on its code, "m2605-C-" for "m2605-C-3000".
Gbk ContractTable::ProductCodeOf(const BrokerInstrument& instrument) const {
  const Gbk product(instrument.product_id.view());
  const bool is_own = instrument.product_class == ProductClass::kOptions && !product.empty() &&
                      !futures_products_.contains(product);
  return is_own ? product : CodeWithoutMonth(instrument);
}

Profile ContractTable::LoadDefaults() const {
  ProductsByOldKey products;
  for (const auto& [code, instrument] : listed_) {
    const Gbk old_key = CodeWithoutMonth(*instrument);
    const Gbk product = ProductCodeOf(*instrument);
    // Only options can differ here, since any other instrument's product is its code without the
    // month.
    if (product != old_key) products.emplace(StoredProduct(old_key), StoredProduct(product));
  }
  std::set<Gbk> differing;
  // Gives a result even if the edit does not get as far as its callback, which replaces it with
  // the edited profile.
  Profile file = *LoadProfile(context_.ConsignFile());
  // Unsaved, the next login arrives at the same.
  std::ignore = EditProfile(context_.ConsignFile(), [&](Profile& stored) {
    differing = AdoptOldKeys(stored, products);
    file = stored;
  });
  QStringList lost;
  for (const Gbk& product : differing) lost.append(product.ToQString());
  if (!lost.isEmpty()) {
    // Notify posts to the event loop, so the notice does not interrupt the build.
    context_.events.Notify(
        "期权的自动止损止盈、默认手数和投保标记现在按品种设置。以下品种原来的设置"
        "各不相同，没有沿用，请在“参数设置”中重新设置：" +
            lost.join("  "),
        "提示", PromptIcon::kWarning);
  }
  return file;
}

const IDS* ContractTable::FindQuote(const BrokerInstrument& instrument) const {
  // An expiry date of 0 counts as unknown, not as past. On its last day a contract is still
  // quoted: only a date before the trading day rules it out.
  const bool expired = instrument.expiry_date > 0 && instrument.expiry_date < context_.trading_day;
  return expired ? nullptr : FindQuotedInstrument(instrument);
}

void ContractTable::Bind() {
  const Profile file = LoadDefaults();
  // What the user has set stays in force, even if it could not be saved.
  Products known = std::exchange(products_, {});
  contracts_.clear();
  for (const auto& [listed_code, instrument] : listed_) {
    // FindListed gives null for a code listed on two exchanges, so neither of them becomes
    // tradable.
    const IDS* record = FindListed(listed_code) ? FindQuote(*instrument) : nullptr;
    if (!record) continue;
    CContractInfo& contract = contracts_.emplace_back(*instrument);
    contract.stock = STKPTR::FromNameRecord(record);
    contract.quote_code = record->code;
    contract.quote_name = record->name.view();
    contract.decimals = record->decimals;
    contract.is_option = CalcCenter::Get<OptionsCalculator>().IsOption(contract.stock);

    const Gbk code = contract.product_code = ProductCodeOf(*instrument);
    // The first contract of a product reads its defaults from the file; the others, and a later
    // rebuild, find them in memory.
    const auto [product, is_new] = known.try_emplace(code, contract.is_option);
    if (is_new)
      product->second.defaults = ReadProductDefaults(file, StoredProduct(code), contract.is_option);
    static_cast<ProductDefaults&>(contract) = product->second.defaults;
    // The new map takes in only products that have a contract now. Further contracts of one
    // product change nothing.
    products_.insert(*product);
  }
  // Brings contracts with the same quote together, the earliest expiry first, which the loop below
  // needs as it compares neighbours only.
  std::ranges::stable_sort(contracts_, {}, [](const CContractInfo& contract) {
    const STKPTR stock = contract.stock;
    return std::tuple(stock.market, stock.type, stock.index, contract.expiry_date);
  });
  // A foreign quote names a month and no year. It is that of the contract which expires first; the
  // later years' have none, and can be traded only at a price that the user gives.
  STKPTR taken;
  for (CContractInfo& contract : contracts_) {
    // Compares with the previous contract's quote and remembers this one before it is cleared, so
    // a third year is caught as well. If GC2604 and GC2704 both have GC04, the first keeps it and
    // the second loses it.
    if (std::exchange(taken, contract.stock) != contract.stock) continue;
    contract.stock = STKPTR();
    contract.quote_code = StockCode();
  }
}

void ContractTable::Index() {
  by_code_.clear();
  by_stock_.clear();
  names_.clear();
  std::set<Gbk> named;
  for (const CContractInfo& contract : contracts_) {
    by_code_.emplace(contract.instrument_id, &contract);
    // Contracts whose quote was taken away can be found by code but not by stock.
    if (contract.stock.IsValid()) by_stock_.emplace(Untyped(contract.stock), &contract);
    const Gbk name = contract.GetDisplayName();
    // Each name is listed once, at the place of its first contract.
    if (named.insert(name).second) names_.push_back({name, contract.is_option});
  }
}

const BrokerInstrument* ContractTable::FindListed(GbkView code) const {
  const auto [first, last] = listed_.equal_range(code);
  const auto is_exact = [code](const auto& listed) { return SameContract(listed.first, code); };
  const auto exact = std::find_if(first, last, is_exact);
  // An exact spelling wins, but only if it is listed once. With SI2705 and si2705 both listed,
  // "Si2705" is ambiguous and gives null; with si2705 alone, it finds that one.
  if (exact != last) return std::count_if(exact, last, is_exact) == 1 ? exact->second : nullptr;
  return std::distance(first, last) == 1 ? first->second : nullptr;
}

const CContractInfo* ContractTable::FindTradableContract(GbkView code) const {
  const BrokerInstrument* listed = FindListed(code);
  // Searches by the listed spelling, not the one given. An instrument that is listed but has no
  // quote gives null.
  const auto found = listed ? by_code_.find(listed->instrument_id) : by_code_.end();
  return found != by_code_.end() ? found->second : nullptr;
}

ContractCode ContractTable::ListedCode(GbkView code) const {
  const BrokerInstrument* listed = FindListed(code);
  // An unknown code comes back as it was given.
  return listed ? listed->instrument_id : ContractCode(code);
}

Gbk ContractTable::StoredCode(GbkView code) const {
  const BrokerInstrument* listed = FindListed(code);
  // Only products with a namesake get marks, so the keys of all others stay plain.
  const bool has_namesake = listed && namesakes_.contains(CodeWithoutMonth(*listed));
  return has_namesake ? WithMarkedCapitals(code) : Gbk(code);
}

Gbk ContractTable::StoredProduct(const Gbk& product) const {
  return namesakes_.contains(product) ? WithMarkedCapitals(product) : product;
}

const CContractInfo* ContractTable::FindByStock(STKPTR stock) const {
  const auto found = by_stock_.find(Untyped(stock));
  return found != by_stock_.end() ? found->second : nullptr;
}

STKPTR ContractTable::StockOf(GbkView code) const {
  const CContractInfo* contract = FindTradableContract(code);
  // Invalid for an unknown code, and also for a later year's contract, which has no quote.
  return contract ? contract->stock : STKPTR();
}

// Memory changes first and the file afterwards, so the settings are in force even if false comes
// back. Products that are not in the table are skipped.
bool ContractTable::SetProductDefaults(const std::map<Gbk, ProductDefaults>& by_product) {
  for (const auto& [code, defaults] : by_product) {
    const auto product = products_.find(code);
    if (product == products_.end()) continue;
    const ProductDefaults old = std::exchange(product->second.defaults, defaults);
    for (const size_t side : {ProductDefaults::kLong, ProductDefaults::kShort}) {
      if (old.auto_stops[side] != defaults.auto_stops[side]) {
        LogAutoStop(context_.log, code, product->second, side);
      }
    }
  }
  for (CContractInfo& contract : contracts_) {
    const auto changed = by_product.find(contract.GetProductCode());
    // Contracts hold copies of the defaults, which would otherwise stay old until the next build.
    if (changed != by_product.end()) static_cast<ProductDefaults&>(contract) = changed->second;
  }
  const bool saved = EditProfile(context_.ConsignFile(), [&](Profile& file) {
    for (const auto& [code, product] : products_) {
      if (by_product.contains(code)) {
        WriteProductDefaults(file, StoredProduct(code), product.is_option, product.defaults);
      }
    }
  });
  // Told whether or not the file was written, since the new values already apply.
  context_.events.Tell(&TradeObserver::OnSettingsChanged);
  return saved;
}

}  // namespace vexa
