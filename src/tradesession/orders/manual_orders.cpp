// The orders of the trade window's own entry.
#include "core/price_text.h"
#include "platform/os/format.h"
#include "platform/os/numbers.h"
#include "tradesession/book/trade_texts.h"
#include "tradesession/context/price_field.h"
#include "tradesession/orders/order_service.h"

namespace vexa {
namespace {

// kTyped for any other text.
PriceKind EntryPriceKindNamed(const QString& text) {
  for (const PriceKind kind : {PriceKind::kOpposite, PriceKind::kQueue, PriceKind::kLast,
                               PriceKind::kLimitUp, PriceKind::kLimitDown}) {
    if (text == GetPriceTypeName(kind)) return kind;
  }
  return PriceKind::kTyped;
}

Prompt ManualOrderQuestion(const OrderTicket& order) {
  const QString price = order.price.is_market() ? "市价（任意价）" : PriceText(order.price.value);
  return {Format("%s %s %s %i手 价格: %s，%s，确认吗？  ", order.instrument_id,
                 TradeDirectionName(order.direction), OffsetFlagName(order.offset), order.volume,
                 price, HedgeFlagName(order.hedge)),
          "确认", PromptIcon::kQuestion, PromptButtons::kYesNo};
}

}  // namespace

std::optional<OrderPrice> OrderService::PriceManualOrder(const ManualTicket& ticket,
                                                         const CContractInfo& contract) const {
  if (ticket.at_market) return OrderPrice::Market();
  QString refusal;
  double price = PriceInField(ticket.price_text);
  if (IsPriceSet(price)) {
    if (!IsPriceOnTick(price, contract.price_tick)) refusal = OffTickPriceText(contract);
  } else {
    const TradeSettings& settings = context_.settings;
    const PriceKind kind = EntryPriceKindNamed(ticket.price_text);
    const int ticks = SaturateCast<int>(1.0 * settings.manual_offset + settings.auto_adjust_price);
    price = PriceOfKind(kind, ticket.direction, contract, {ticks, settings.use_last_close});
    if (price == 0) refusal = MissingPriceText(kind, ticket.direction);
  }
  if (refusal.isEmpty()) return OrderPrice::Limit(price);
  context_.events.Notify(refusal, "下单出错", PromptIcon::kWarning,
                         TradeNotice::Focus::kPriceField);
  return std::nullopt;
}

bool OrderService::PlaceManualOrder(const ManualTicket& ticket, const OrderQuestion& ask) {
  const CContractInfo* contract = contracts_.FindTradableContract(Gbk(ticket.instrument_id));
  if (!contract || !context_.state.TakesOrdersByHand()) return false;
  const std::optional<OrderPrice> price = PriceManualOrder(ticket, *contract);
  if (!price) return false;

  OrderTicket order{contract->instrument_id,
                    ticket.direction,
                    OffsetFor(*contract, ticket.offset),
                    ticket.hedge,
                    *price,
                    ticket.volume};
  order.is_auto = ticket.is_auto;
  context_.log.WriteTradeLog(
      TradeLogCode::kOrderRequest,
      FormatGbk("%s|%c|%c|%c|%.4f|%i|手动", order.instrument_id, CodeOf(order.direction),
                CodeOf(ticket.offset), CodeOf(order.hedge), price->value, order.volume));
  if (order.offset != ticket.offset) {
    context_.log.WriteTradeLog(TradeLogCode::kMessage, FormatGbk("0|市场%s无需使用平今，以平仓代替",
                                                                 contract->exchange_id));
  }

  const auto closable = [&] {
    return book_.ClosableVolume(order.instrument_id, order.direction, order.hedge);
  };
  const int closable_before = closable();
  const std::optional<OldPrice> old_price =
      price->is_market() || IsPriceSet(PriceInField(ticket.price_text))
          ? std::nullopt
          : old_prices_.Find(*contract, price->value);
  std::optional<Prompt> question = ManualOrderQuestion(order);
  if (old_price) question->text.prepend(old_price->warning);
  if (context_.settings.express_order) question = old_price ? old_price->question : std::nullopt;

  const Handle life = context_.life.handle();
  const bool confirmed = !question || ask(*question);
  if (!IsAlive(life)) return false;
  if (confirmed && old_price) old_prices_.Accept(*old_price);
  if (!confirmed) context_.log.WriteTradeLog(TradeLogCode::kMessage, "0|用户放弃下单");
  if (!confirmed) return false;
  // Under the question, others may have closed some of it.
  if (IsClosing(order.offset) && order.volume <= closable_before) {
    order.volume = std::min(order.volume, closable());
    if (order.volume == 0) {
      EndOpenings(order.instrument_id);
      context_.events.Notify(kLotsAreClosedText, "提示", PromptIcon::kWarning,
                             TradeNotice::Focus::kTradeWindow);
      return false;
    }
  }
  return SendOrder(order);
}

bool OrderService::PlaceAutoOffsetOrder(ManualTicket ticket, const OrderQuestion& ask) {
  const ContractCode code = contracts_.ListedCode(Gbk(ticket.instrument_id));
  const int closable = book_.ClosableVolume(code, ticket.direction, ticket.hedge);
  const std::vector<OrderLeg> legs = SplitOrder(ticket.volume, closable);
  ticket.is_auto = true;
  // The close may be refused under the question for the rest.
  const Handle life = context_.life.handle();
  const OrderQuestion ask_on = [&, failures = failed_closes_](const Prompt& question) {
    return ask(question) && IsAlive(life) && failures == failed_closes_;
  };
  for (const OrderLeg& leg : legs) {
    ticket.offset = leg.offset;
    ticket.volume = leg.volume;
    if (!PlaceManualOrder(ticket, ask_on)) return false;
  }
  return !legs.empty();
}

}  // namespace vexa
