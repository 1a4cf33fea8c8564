#include "tradewindow/lists/rows/position_rows.h"

#include "marketdata/market/lookups.h"
#include "platform/os/format.h"
#include "tradewindow/lists/rows/cell_texts.h"

namespace vexa {
namespace {

using Held = const ListRecord<InvestorPosition_Lite>&;

constexpr int kStopDecimalsWithoutContract = 2;

bool HasPrices(Held held) { return held.contract && !DirectionCell(held->direction).isEmpty(); }

QString ProfitCell(Held held, double cost) {
  const double price = HasPrices(held) ? GetValuationPrice(held.contract->NameRecord()) : 0;
  if (price == 0) return {};
  const double units = 1.0 * held->volume * held.contract->volume_multiple;
  return TrimTrailingZeros(Format("%.2f", SignOf(held->direction) * (price - cost) * units));
}

QString HoldingProfitCell(Held held) {
  return held->holding_price == 0 ? QString() : ProfitCell(held, held->holding_price);
}

QString StopCell(Held held, double NearestStops::* price, int NearestStops::* volume) {
  const NearestStops stops = held->GetNearestStops();
  if (stops.*volume == 0) return {};
  const int decimals =
      held.contract ? held.contract->GetPriceDecimals() : kStopDecimalsWithoutContract;
  return Format("%.*f/%i", decimals, stops.*price, stops.*volume);
}

QString StopLossCell(Held held) {
  return StopCell(held, &NearestStops::stop_price, &NearestStops::stop_volume);
}

QString TakeProfitCell(Held held) {
  return StopCell(held, &NearestStops::take_profit_price, &NearestStops::take_profit_volume);
}

constexpr RecordColumn<InvestorPosition_Lite> kPositionColumns[] = {
    {{"合约", 54}, [](Held held) { return held->instrument_id.ToQString(); }},
    {{"方向", 40, DirectionTint}, [](Held held) { return DirectionCell(held->direction); }},
    // A position holds today's lots and the older ones alike.
    {{"属性", 40}, [](Held) { return QString(u'-'); }},
    {{"持仓", 47}, [](Held held) { return QString::number(held->volume); }},
    {{"可用", 47}, [](Held held) { return QString::number(held->ClosableVolume()); }},
    {{"开仓均价", 90},
     [](Held held) {
       return HasPrices(held) ? PriceCell(held->open_price, held.contract) : QString();
     }},
    {{.caption = "持仓均价", .width = 90, .shown = false},
     [](Held held) {
       return OptionalPriceCell(HasPrices(held) ? held->holding_price : 0, held.contract);
     }},
    {{"浮动盈亏", 90, ProfitTint}, [](Held held) { return ProfitCell(held, held->open_price); }},
    {{.caption = "持仓盈亏", .width = 90, .tint = ProfitTint, .shown = false}, HoldingProfitCell},
    {{"止损/数量", 75}, StopLossCell},
    {{"止盈/数量", 75}, TakeProfitCell},
    {{"投保", 0}, [](Held held) { return HedgeFlagName(held->hedge); }},
    {{"名称", 72}, [](Held held) { return ContractNameCell(held.contract); }},
};

}  // namespace

ListCatalog PositionRows::Catalog() {
  return {std::begin(kPositionColumns), std::end(kPositionColumns)};
}

QString PositionRows::CellText(int row, int id) const {
  const auto* position = account() ? account()->book().FindPosition(KeyAt(row)) : nullptr;
  if (!position) return {};
  return TextOfColumn(kPositionColumns, id, {*position, ContractOf(position->instrument_id)});
}

void PositionRows::Refill() {
  if (!account()) return Assign({});
  const std::span<const InvestorPosition_Lite> positions = account()->book().positions();
  Assign({positions.begin(), positions.end()});
}

// New orders change what is frozen.
void PositionRows::OnListReplaced(TradeList list) {
  if (list != TradeList::kFills) Refill();
}

void PositionRows::OnPositionChanged(const PositionKey& key, RowChange change) {
  change == RowChange::kChanged ? TouchRow(RowOf(key)) : Refill();
}

void PositionRows::OnTradeQuote(STKPTR stock) {
  for (const size_t place : account()->book().PositionsOf(stock)) {
    TouchCell(static_cast<int>(place), kFloatingProfit);
    TouchCell(static_cast<int>(place), kHoldingProfit);
  }
}

}  // namespace vexa
