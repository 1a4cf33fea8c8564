#include "views/records/stored_names.h"

#include "marketdata/block/block_group.h"
#include "marketdata/market/late_names.h"
#include "marketdata/market/lookups.h"

namespace vexa {
namespace {

void Renumber(StoredBlocks& blocks, size_t name_count,
              const std::function<const BLOCK*(size_t position)>& find) {
  const std::vector<BlockId> old_ids = blocks.Ids();
  std::vector<BlockId> ids;
  BlockId current = blocks.Current();
  for (size_t i = 0; i < std::min(old_ids.size(), name_count); ++i) {
    const BLOCK* block = find(i);
    if (!block) continue;
    ids.push_back(block->id);
    if (old_ids[i] == blocks.Current()) current = block->id;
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
  std::vector<StockText>& texts = WaitingStocks();
  const auto place = std::ranges::find(texts, text) - texts.begin();
  if (place == std::ssize(texts)) texts.push_back(text);
  return {kStandInMarket, 0, static_cast<uint16_t>(place)};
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
  std::ranges::transform(blocks.Ids(), identities.begin(), [](BlockId id) {
    const BLOCK* block = Blocks().FindBlockById(id);
    return block ? block->identity : BlockIdentity();
  });
  return identities;
}

void FindBlocksAgain(StoredBlocks& blocks, std::span<const BlockIdentity> identities) {
  Renumber(blocks, identities.size(), [identities](size_t i) {
    return identities[i].empty() ? nullptr : Blocks().FindBlockByIdentity(identities[i]);
  });
}

void FindBlocksAgain(StoredBlocks& blocks, std::span<const BlockName> names) {
  Renumber(blocks, names.size(), [names](size_t i) {
    return names[i].empty() ? nullptr : Blocks().FindBlockByName(names[i]);
  });
}

}  // namespace vexa
