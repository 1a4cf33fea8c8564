/*
 * Puts the stops and armed condition orders of an account into words, one row for each.
 * CheckListRows walks the positions and then the conditions, and the other functions build the
 * text of the trigger column. Beside its texts, a row carries a copy of what identifies the entry,
 * by which it can be deleted later. The rows do not follow the account and have to be made again
 * when it changes.
 */
#include "tradewindow/login/check_list_rows.h"

#include "core/price_text.h"
#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"

namespace vexa {
namespace {

// Padded to `bytes` of GBK, so that the rows line up; a longer one still ends with a blank.
QString StopPart(const char* name, double price, size_t bytes) {
  const QString part =
      IsPriceSet(price) ? Format("%s: %s", name, PriceText(price)) : Format("%s: ---", name);
  // Measured in GBK because a Chinese character takes two bytes there, as it takes two cells in a
  // fixed-pitch font. "止损: ---" is 9 bytes and gets 7 blanks to reach 16, though it has only 7
  // characters.
  const size_t size = Gbk(part).size();
  return part + QString(static_cast<qsizetype>(size < bytes ? bytes - size : 1), u' ');
}

QString ReviewedKindName(ConditionKind kind) {
  constexpr const char* kNames[] = {"价格触发", "价格触发", "开盘触发", "时间触发"};
  // A negative code becomes a huge index, so the one comparison below catches codes out of range
  // at both ends.
  const auto index = static_cast<size_t>(CodeOf(kind));
  return index < std::size(kNames) ? kNames[index] : "未知";
}

// Ends with "以" and a blank so that the price can follow directly. For a kind that is none of
// those tested it is empty, and the review text then begins with the price.
QString ReviewedTrigger(const ConditionOrder& order, int decimals) {
  if (order.WatchesPrice()) {
    return Format("当 %s%s%.*f 时以 ", PriceSourceName(order.price_source),
                  order.kind == ConditionKind::kRising ? ">=" : "<=", decimals,
                  order.trigger_price);
  }
  if (order.kind == ConditionKind::kAtOpening) return "当开盘时以 ";
  if (order.kind != ConditionKind::kAtTime) return {};
  const auto time = order.TriggerTime().ToFields();
  return Format("当时间到达 %02u:%02u:%02u 时以 ", time.hour, time.minute, time.second);
}

QString ReviewedPrice(const ConditionOrder& order, int decimals) {
  // A stored mode outside the known range is shown as the opposite price, not as an error.
  const auto code = static_cast<PriceKind>(order.price_mode);
  const PriceKind kind = code >= PriceKind::kTyped && code <= PriceKind::kLastExchangeType
                             ? code
                             : PriceKind::kOpposite;
  if (kind == PriceKind::kTyped) return Format("%.*f", decimals, order.order_price);
  // The adjustment is told for kinds up to kLast. A typed price has returned before, and the
  // exchange's own types are named without it.
  const bool adjusted = kind <= PriceKind::kLast && order.price_adjustment != 0;
  return GetPriceTypeName(kind) + (adjusted ? Format(" 调整%i价位", order.price_adjustment) : "");
}

}  // namespace

QString StopTriggerText(const StopOrder& entry) {
  constexpr size_t kPriceBytes = 16;
  constexpr size_t kTrailBytes = 20;
  return StopPart("止损", entry.stop_price, kPriceBytes) +
         StopPart("浮动止损", entry.float_step, kTrailBytes) +
         StopPart("止盈", entry.take_profit_price, kPriceBytes);
}

QString ConditionReviewText(const ConditionOrder& order, int decimals) {
  const char* offset = order.offset == OffsetFlag::kOpen    ? "开仓"
                       : order.offset == OffsetFlag::kClose ? "平仓"
                                                            : "平今";
  // The side follows from the direction alone, whatever the offset is.
  return ReviewedTrigger(order, decimals) + ReviewedPrice(order, decimals) + u' ' +
         PositionSideName(SideOpenedBy(order.direction)) + offset;
}

std::vector<CheckListRow> CheckListRows(const TradeAccount& account) {
  std::vector<CheckListRow> rows;
  for (const InvestorPosition_Lite& position : account.book().positions()) {
    // A position with several stop entries gives several rows, each with the key of that position.
    for (const StopOrder& entry : position.stops.entries) {
      rows.push_back({ReviewedStop{position.key(), entry}, "止损止盈", position.instrument_id,
                      entry.volume, StopTriggerText(entry)});
    }
  }
  const std::span<const ConditionOrder> conditions = account.conditions().all();
  // A row made without arguments holds std::monostate, which is what marks it as the separator.
  if (!rows.empty() && !conditions.empty()) rows.emplace_back();
  for (auto order = conditions.rbegin(); order != conditions.rend(); ++order) {
    if (!order->IsArmedHere()) continue;
    // Without its contract a price is shown as finely as one can be.
    constexpr int kFinestDecimals = 4;
    const auto* contract = account.contracts().FindTradableContract(order->instrument_id);
    const int decimals = contract ? contract->GetPriceDecimals() : kFinestDecimals;
    rows.push_back({order->key(), ReviewedKindName(order->kind), order->instrument_id,
                    order->volume, ConditionReviewText(*order, decimals)});
  }
  return rows;
}

}  // namespace vexa
