#include "orderentry/rules/order_road.h"

#include "core/price_text.h"
#include "orderentry/rules/press_texts.h"
#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"
#include "ui/dialogs/msg_box_ex.h"

namespace vexa {
namespace {

int ClosableBy(const TradeAccount& account, const OrderTicket& ticket) {
  return account.book().ClosableVolume(ticket.instrument_id, ticket.direction, ticket.hedge);
}

bool PassesOrderCheck(const TradeAccount* account, const PanelOrder& order) {
  const OrderTicket& ticket = order.ticket;
  const OrderError error =
      account ? account->orders().CheckOrder(ticket.instrument_id, ticket.price, ticket.volume)
              : OrderError::kNotLoggedIn;
  if (error == OrderError::kPriceNotPositive) {
    ShowWarning(MissingPriceText(order.price_kind, ticket.direction), "下单出错");
  } else if (error != OrderError::kNone) {
    ShowOrderError(error);
  } else {
    return true;
  }
  return false;
}

// "平仓 3手", or "平仓 3手，开仓 2手".
QString DescribeLegs(const std::vector<OrderLeg>& legs) {
  QStringList texts;
  for (const OrderLeg& leg : legs) {
    texts.append(Format("%s %d手", OffsetFlagName(leg.offset), leg.volume));
  }
  return texts.join("，");
}

// Nothing for a price that is live, or that no quote gives.
std::optional<OldPrice> OldPriceOf(const TradeAccount& account, const PanelOrder& order) {
  if (!HasQuotedPrice(order) || order.closes_all) return std::nullopt;
  const CContractInfo& contract =
      *account.contracts().FindTradableContract(order.ticket.instrument_id);
  return account.orders().old_prices().Find(contract, order.ticket.price.value);
}

bool ConfirmPanelOrder(const OrderTicket& ticket, const std::vector<OrderLeg>& legs,
                       const ConfirmWording& wording, const QString& warning) {
  const QString price = ticket.price.is_market() && wording.names_market
                            ? GetPriceTypeName(PriceKind::kMarket)
                            : PriceText(ticket.price.value);
  const QString text = Format(wording.hedge_in_question ? "%s %s %s 价格: %s\r\n\r\n%s, 确认吗？"
                                                        : "%s %s %s 价格: %s, %s\r\n\r\n确认吗？",
                              ticket.instrument_id, TradeDirectionName(ticket.direction),
                              DescribeLegs(legs), price, HedgeFlagName(ticket.hedge));
  return VXMsgBoxEx_MessageBox(wording.box_key, "下单提示", warning + text) == kBoxOk;
}

// The lots to close after all; 0 when the user gives up.
int AskAboutShortage(const OrderTicket& ticket, int closable) {
  if (closable >= ticket.volume) return ticket.volume;
  const QString text = Format(
      "%s 在 %s, %s 方向%s，当前下单数量为 %d 手，持仓数量可能不足。\r\n\r\n"
      "是否仍然以此数量下单？\r\n选“否”则%s。",
      ticket.instrument_id, HedgeFlagName(ticket.hedge),
      TradeDirectionName(OpeningDirection(SideClosedBy(ticket.direction))),
      closable > 0 ? Format("仅有 %d 手持仓", closable) : "无持仓", ticket.volume,
      closable > 0 ? Format("只平这 %d 手", closable) : "不下单");
  const MsgBoxExAnswer answer =
      VXMsgBoxEx_MessageBox(closable > 0 ? "持仓不足确认" : "持仓不足确认2", "持仓不足", text);
  if (answer == kBoxCancel) return 0;
  return answer == kBoxNo ? closable : ticket.volume;
}

// Under a question, others may have closed some of what it was about.
void LeaveOutWhatWent(std::vector<OrderLeg>& legs, int closable_before, int closable) {
  for (OrderLeg& leg : legs) {
    if (IsClosing(leg.offset) && leg.volume <= closable_before) {
      leg.volume = std::min(leg.volume, closable);
    }
  }
}

}  // namespace

PanelOrder PricedAnew(PanelOrder order, const CContractInfo& contract) {
  order.ticket.price = OrderPrice::Limit(
      PriceOfKind(order.price_kind, order.ticket.direction, contract, {order.adjust_ticks}));
  return order;
}

bool PlacePanelOrder(TradeSession& session, const PanelOrder& order, const PressPlan& plan,
                     const ConfirmWording& wording) {
  const OrderTicket& ticket = order.ticket;
  if (!PassesOrderCheck(session.account(), order)) return false;

  std::vector<OrderLeg> legs;
  if (plan.closes > 0) legs.push_back({OffsetFlag::kClose, plan.closes});
  if (plan.opens > 0) legs.push_back({OffsetFlag::kOpen, plan.opens});
  int closable = ClosableBy(*session.account(), ticket);

  const Handle login = session.id();
  const std::optional<OldPrice> old_price = OldPriceOf(*session.account(), order);
  QString warning = old_price ? old_price->warning : QString();
  if (plan.held_against > 0) {
    warning += HeldText(SideClosedBy(ticket.direction), plan.held_against) +
               "，此委托不是平仓，而是反向开仓。\r\n\r\n";
  } else if (plan.has_lost_lots) {
    warning += "持仓已平，此委托不是平仓，而是开仓。\r\n\r\n";
  }
  const bool confirmed =
      session.settings().express_order
          ? !old_price || !old_price->question || AskByPrompt(*old_price->question)
          : ConfirmPanelOrder(ticket, legs, wording, warning);
  if (!confirmed || !session.Resume(login)) return false;
  if (old_price) session.account()->orders().old_prices().Accept(*old_price);

  if (order.asks_if_short && plan.closes > closable) {
    closable = ClosableBy(*session.account(), ticket);
    const int lots = AskAboutShortage(ticket, closable);
    if (lots == 0 || !session.Resume(login)) return false;
    legs = {{OffsetFlag::kClose, lots}};
  }
  LeaveOutWhatWent(legs, closable, ClosableBy(*session.account(), ticket));
  if (legs.front().volume == 0) {
    if (order.press == PressKind::kClose) {
      session.account()->orders().EndOpenings(ticket.instrument_id);
    }
    ShowWarning(kLotsAreClosedText);
    return false;
  }
  OrderTicket sent = ticket;
  sent.is_auto = order.press != PressKind::kClose;
  return session.account()->orders().SendOrderLegs(sent, legs);
}

void ShowOrderError(OrderError error) {
  if (const std::optional<Prompt> prompt = OrderErrorPrompt(error)) ShowPrompt(*prompt);
}

}  // namespace vexa
