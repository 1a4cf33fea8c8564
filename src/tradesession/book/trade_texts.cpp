#include "tradesession/book/trade_texts.h"

#include <optional>

#include "platform/os/format.h"
#include "tradesession/book/trade_book.h"

namespace vexa {
namespace {

struct StatusWording {
  OrderStatus status;
  // Any, when there is none.
  std::optional<SubmitStatus> submit_status;
  const char* text;
};

// The first that fits counts.
constexpr StatusWording kStatusWordings[] = {
    {OrderStatus::kPartTradedQueueing, SubmitStatus::kCancelSubmitted, "部分成交，申请撤单"},
    {OrderStatus::kPartTradedQueueing, SubmitStatus::kModifySubmitted, "部分成交，申请修改"},
    {OrderStatus::kPartTradedQueueing, SubmitStatus::kCancelRejected, "部分成交，拒绝撤单"},
    {OrderStatus::kPartTradedQueueing, SubmitStatus::kModifyRejected, "部分成交，拒绝修改"},
    {OrderStatus::kPartTradedQueueing, {}, "部分成交"},
    {OrderStatus::kPartTradedNotQueueing, {}, "部分成交 (NQ)"},
    {OrderStatus::kNoTradeQueueing, SubmitStatus::kInsertSubmitted, "正在申报"},
    {OrderStatus::kNoTradeQueueing, SubmitStatus::kCancelSubmitted, "未成交，申请撤单"},
    {OrderStatus::kNoTradeQueueing, SubmitStatus::kModifySubmitted, "未成交，申请修改"},
    {OrderStatus::kNoTradeQueueing, SubmitStatus::kAccepted, "已申报，未成交"},
    {OrderStatus::kNoTradeQueueing, SubmitStatus::kCancelRejected, "未成交，拒绝撤单"},
    {OrderStatus::kNoTradeQueueing, SubmitStatus::kModifyRejected, "未成交，拒绝修改"},
    {OrderStatus::kNoTradeQueueing, {}, "未成交 (Q)"},
    {OrderStatus::kNoTradeNotQueueing, SubmitStatus::kInsertRejected, "拒绝申报"},
    {OrderStatus::kNoTradeNotQueueing, {}, "未成交 (NQ)"},
    {OrderStatus::kAllTraded, {}, "已成交"},
    {OrderStatus::kUnknown, {}, "正在申报"},
    {OrderStatus::kNotTouched, {}, "未触发"},
    {OrderStatus::kTouched, {}, "已触发"},
};

}  // namespace

QString OrderStatusText(const CVexaOrderField& order) {
  if (order.status == OrderStatus::kCancelled) {
    return order.traded_volume > 0 ? "部分成交，已撤单" : "未成交，已撤单";
  }
  for (const auto& [status, submit_status, text] : kStatusWordings) {
    if (status == order.status && (!submit_status || submit_status == order.submit_status)) {
      return text;
    }
  }
  return "未知";
}

QString TradeDirectionName(TradeDirection direction) {
  return direction == TradeDirection::kBuy ? "买入" : "卖出";
}

QString PositionSideName(PositionDirection side) {
  return side == PositionDirection::kLong ? "买" : "卖";
}

QString OffsetFlagName(OffsetFlag offset) {
  if (offset == OffsetFlag::kClose) return "平仓";
  return offset == OffsetFlag::kCloseToday ? "平今" : "开仓";
}

QString HedgeFlagName(HedgeFlag hedge) {
  if (hedge == HedgeFlag::kArbitrage) return "套利";
  return hedge == HedgeFlag::kHedge ? "保值" : "投机";
}

QString HedgeFlagShortName(HedgeFlag hedge) {
  if (hedge == HedgeFlag::kArbitrage) return "  套";
  return hedge == HedgeFlag::kHedge ? "  保" : "投";
}

QString OrderTermsText(GbkView code, TradeDirection direction, OffsetFlag offset, int volume) {
  return Format("%s %s%s%i手", code, direction == TradeDirection::kBuy ? "买" : "卖",
                offset == OffsetFlag::kOpen ? "开" : "平", volume);
}

QString OrderTermsText(const CVexaOrderField& order) {
  const int pending = PendingVolume(order);
  return OrderTermsText(order.instrument_id, order.direction, order.offset,
                        pending > 0 ? pending : order.volume);
}

QString HeldLotsText(const PositionKey& position, int lots) {
  return Format("%s %s持仓%i手", position.instrument_id, PositionSideName(position.direction),
                lots);
}

QString TrimTrailingZeros(QString number) {
  if (!number.contains(u'.')) return number;
  while (number.endsWith(u'0')) number.chop(1);
  if (number.endsWith(u'.')) number.chop(1);
  return number == "-0" ? "0" : number;
}

}  // namespace vexa
