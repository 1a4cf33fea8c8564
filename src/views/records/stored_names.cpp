#include "views/records/stored_names.h"

#include "marketdata/block/block_group.h"
#include "marketdata/block/ini_blocks.h"
#include "marketdata/market/late_names.h"
#include "marketdata/market/lookups.h"

namespace vexa {
namespace {

void Renumber(StoredBlocks& blocks, size_t name_count,
              const std::function<BlockId(size_t position)>& find) {
  const std::vector<BlockId> old_ids = blocks.Ids();
  std::vector<BlockId> ids;
  BlockId current = blocks.Current();
  for (size_t i = 0; i < std::min(old_ids.size(), name_count); ++i) {
    const BlockId id = find(i);
    if (id == BlockId::kNone) continue;
    ids.push_back(id);
    if (old_ids[i] == blocks.Current()) current = id;
  }
  if (ids.empty()) ids = {BlockId::kFirst};
  blocks.Assign(ids, current);
}

// No market is ever loaded there, so a stand-in names nothing, also once the names have come.
constexpr uint8_t kStandInMarket = kNoMarket - 1;

std::vector<StockText>& WaitingStocks() {
  static std::vector<StockText> texts;
  return texts;
}

// Beyond the block table.
constexpr uint16_t kFirstStandInBlock = kMaxBlocks;

std::vector<BlockIdentity>& LackingBlocks() {
  static std::vector<BlockIdentity> identities;
  return identities;
}

template <typename Name>
uint16_t PlaceOf(const Name& name, std::vector<Name>& names) {
  const auto place = std::ranges::find(names, name) - names.begin();
  if (place == std::ssize(names)) names.push_back(name);
  return static_cast<uint16_t>(place);
}

BlockId FindStoredBlock(const BlockIdentity& identity) {
  const BlockId found = Blocks().FindBlockIdByIdentity(identity);
  // The user's own blocks are gone when he has deleted them.
  const bool gone = identity.empty() || identity.view().StartsWith(kUserIdentityStart);
  if (found != BlockId::kNone || gone) return found;
  return BlockId(kFirstStandInBlock + PlaceOf(identity, LackingBlocks()));
}

BlockIdentity IdentityOf(BlockId id) {
  if (IsStandIn(id)) return LackingBlocks()[static_cast<size_t>(id) - kFirstStandInBlock];
  const BLOCK* block = Blocks().FindBlockById(id);
  return block ? block->identity : BlockIdentity();
}

bool EndsOverlays(STKPTR stock) {
  return stock.market == kNoMarket || stock.type == kNoStockType || stock.index == kNoStock;
}

}  // namespace

StockText StockTextOf(STKPTR stock) {
  const IDS* record = GetNameRecord(stock);
  if (!record) return IsStandIn(stock) ? WaitingStocks()[stock.index] : StockText();
  return StockText(GetMarket(stock.market)->folder() + " " + record->code);
}

bool IsStandIn(STKPTR stock) {
  return stock.market == kStandInMarket && stock.index < WaitingStocks().size();
}

STKPTR StandInFor(const StockText& text) {
  return {kStandInMarket, 0, PlaceOf(text, WaitingStocks())};
}

std::optional<STKPTR> FindStockByText(GbkView text) {
  const size_t blank = text.Find(' ');
  if (blank == GbkView::npos) return std::nullopt;
  const TMarketData* market = FindMarketByName(text.Left(blank));
  const IDS* record = market ? market->FindStockByCode(text.Mid(blank + 1)) : nullptr;
  if (!record) return std::nullopt;
  return STKPTR::FromNameRecord(record);
}

bool IsWaiting(GbkView text) {
  return !text.empty() &&
         LacksNames(FindMarketByName(text.Left(std::min(text.Find(' '), text.size()))));
}

OverlayTexts OverlayTextsOf(const ChartData& chart) {
  OverlayTexts texts;
  for (size_t i = 0; i < kMaxOverlays && !EndsOverlays(chart.overlay_stocks[i]); ++i) {
    texts[i] = StockTextOf(chart.overlay_stocks[i]);
  }
  return texts;
}

void FindOverlaysAgain(ChartData& chart, OverlayTexts& texts) {
  std::ranges::stable_partition(texts, [](const StockText& text) { return !IsWaiting(text); });
  for (size_t i = 0; i < kMaxOverlays; ++i) {
    const std::optional<STKPTR> stock = FindStockByText(texts[i]);
    chart.overlay_stocks[i] = stock.value_or(STKPTR());
    if (!stock) return;
  }
}

void KeepWaitingTexts(OverlayTexts& texts, const OverlayTexts& old_texts) {
  for (const StockText& text : old_texts) {
    const auto free = std::ranges::find_if(texts, &StockText::empty);
    if (free != texts.end() && IsWaiting(text)) *free = text;
  }
}

std::array<BlockIdentity, kMaxViewBlocks> IdentitiesOf(const StoredBlocks& blocks) {
  std::array<BlockIdentity, kMaxViewBlocks> identities;
  std::ranges::transform(blocks.Ids(), identities.begin(), IdentityOf);
  return identities;
}

bool IsStandIn(BlockId id) {
  const size_t place = static_cast<size_t>(id);
  return place >= kFirstStandInBlock && place - kFirstStandInBlock < LackingBlocks().size();
}

void FindBlocksAgain(StoredBlocks& blocks, std::span<const BlockIdentity> identities) {
  Renumber(blocks, identities.size(), [&](size_t i) { return FindStoredBlock(identities[i]); });
}

void FindBlocksAgain(StoredBlocks& blocks, std::span<const BlockName> names) {
  Renumber(blocks, names.size(), [names](size_t i) {
    const BLOCK* block = Blocks().FindBlockByName(names[i]);
    return block ? block->id : BlockId::kNone;
  });
}

}  // namespace vexa
