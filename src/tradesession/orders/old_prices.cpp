#include "tradesession/orders/old_prices.h"

#include "core/price_text.h"
#include "marketdata/calendar/display_zone.h"
#include "marketdata/market/lookups.h"
#include "platform/os/format.h"
#include "tradesession/log/trade_time.h"

namespace vexa {
namespace {

// As the charts show it, with its date if that is not today's.
QString TimeText(const CContractInfo& contract, PackedTickTime time) {
  if (time.empty()) return "先前";
  const DateTimeFields now = TradeTimeNow().ToFields();
  DateTimeFields stored = DateTimeFields::FromTickTime(time);
  stored.year = now.year - (time.month() > now.month);
  const DateTimeFields shown =
      CReferMgr::GetInstance().ExchangeToDisplayFields(contract.stock.market, stored);
  const bool is_todays = shown.month == now.month && shown.day == now.day;
  const QString date = is_todays ? QString() : Format("%02d-%02d ", shown.month, shown.day);
  return Format(" %s%02d:%02d:%02d ", date, shown.hour, shown.minute, shown.second);
}

}  // namespace

bool OldPrices::AwaitsQuote(const CContractInfo& contract) const {
  if (!contract.NameRecord() || quotes_.IsLive(contract.stock) || quotes_.IsLost()) return false;
  const std::optional<OldPrice> price = Find(contract, 0);
  return !price || price->question;
}

std::optional<OldPrice> OldPrices::Find(const CContractInfo& contract, double price) const {
  const QuoteRecord* quote = contract.NameRecord() ? GetQuoteRecord(contract.stock) : nullptr;
  if (!quote || quotes_.IsLive(contract.stock) || !(quotes_.up() || quotes_.IsLost())) {
    return std::nullopt;
  }
  const PackedTickTime time = quote->time;
  const QString text =
      Format("%s，%s 是%s的价格", quotes_.up() ? "行情尚未更新" : "行情已断开",
             PriceText(price, contract.GetPriceDecimals()), TimeText(contract, time));
  OldPrice old{contract.instrument_id, time, quotes_.break_count(), text + "。\r\n\r\n"};
  if (!IsAccepted(old)) {
    old.question = Prompt{text + "，是否仍以此价格下单？  ", "确认", PromptIcon::kQuestion,
                          PromptButtons::kYesNo};
  }
  return old;
}

bool OldPrices::IsAccepted(const OldPrice& price) const {
  return std::ranges::any_of(accepted_, [&](const OldPrice& accepted) {
    return SameContract(accepted.instrument_id, price.instrument_id) &&
           accepted.time == price.time && accepted.break_count == price.break_count;
  });
}

}  // namespace vexa
