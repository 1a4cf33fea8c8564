#include "tradesession/orders/order_ticket.h"

#include <algorithm>

namespace vexa {
namespace {

constexpr std::pair<OrderError, const char*> kOrderErrorTexts[] = {
    {OrderError::kNotTradable, "非可交易品种"},
    {OrderError::kNoSuchOrder, "内部错误: 改单数据错误"},
    {OrderError::kHasEnded, "委托已成交或已撤，未改单"},
    {OrderError::kOffTick, "下单价格不符合该合约的最小变动价位"},
    {OrderError::kAboveLimit, "下单价格超过当日涨停价"},
    {OrderError::kBelowLimit, "下单价格低于当日跌停价"},
    {OrderError::kPriceNotPositive, "下单价格低于当日跌停价"},
    {OrderError::kNoVolume, "下单数量不能小于1"},
    {OrderError::kNotClosable, "平仓数量超过可平手数"},
};

}  // namespace

std::vector<OrderLeg> SplitOrder(int volume, int closable, ExcessLots excess) {
  std::vector<OrderLeg> legs;
  const int closed = std::max(std::min(volume, closable), 0);
  if (closed > 0) legs.push_back({OffsetFlag::kClose, closed});
  if (volume > closed && excess == ExcessLots::kOpen) {
    legs.push_back({OffsetFlag::kOpen, volume - closed});
  }
  return legs;
}

std::optional<Prompt> OrderErrorPrompt(OrderError error) {
  if (error == OrderError::kNotLoggedIn)
    return Prompt{"尚未登录飒翼", "警告", PromptIcon::kWarning};
  for (const auto& [known, text] : kOrderErrorTexts) {
    if (known == error) return Prompt{text, "错误", PromptIcon::kError};
  }
  return std::nullopt;
}

}  // namespace vexa
