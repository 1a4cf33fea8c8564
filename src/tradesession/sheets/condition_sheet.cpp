/*
 * Checks a condition order as the user filled it in, asks about what is doubtful, and then stores
 * it with the account or sends it to the server. Submit leads: it settles the contract and the
 * order price first, then puts one question at a time, about stops between ticks and last about
 * the time, and holds the trigger and stop prices against the market again before each. A refusal
 * shows a warning and names the field to correct. After every question the session and the
 * contract are looked up afresh, as either may have changed under the box.
 */
#include "tradesession/sheets/condition_sheet.h"

#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "tradesession/contracts/traded_time.h"
#include "tradesession/log/trade_time.h"

namespace vexa {
namespace {

constexpr GbkView kFullViewKey = "SetCO";
constexpr GbkView kConditionValidityKey = "COExpiredDefault";

// Serves both as a refusal and as a question that the user may answer with OK.
struct ConditionObjection {
  QString text;
  ConditionField field;
};

// `price` must lie beyond `bound`: above it for a side of +1, below for -1. Both may be unset.
struct PriceOrderRule {
  double price;
  int side;
  double bound;
  // With a "%s" for 大 or 小.
  const char* text;
  ConditionField field;
};

std::optional<ConditionObjection> CheckOrderPrice(const ConditionOrder& order,
                                                  const CContractInfo& contract) {
  const bool priced = order.price_mode == TaskPriceKind::kFixed && IsPriceSet(order.order_price);
  if (priced && !IsPriceOnTick(order.order_price, contract.price_tick)) {
    return {{OffTickPriceText(contract), ConditionField::kPrice}};
  }
  // A fixed price that gets this far is on a tick, and a market order needs none.
  if (priced || order.price_mode == TaskPriceKind::kMarket) return std::nullopt;
  if (order.IsOnServer()) {
    return {{"服务器条件单的下单价格只能为“市价”或具体价格。  ", ConditionField::kPrice}};
  }
  // What is left is a local order. Modes other than kFixed need no typed price, while kFixed comes
  // here only when its price is unset.
  if (order.price_mode != TaskPriceKind::kFixed) return std::nullopt;
  return {{"请填入正确的下单价格。  ", ConditionField::kPrice}};
}

// The trigger is held against the last price, whichever price it is to watch.
std::optional<ConditionObjection> CheckConditionPrices(const ConditionOrder& order, double last) {
  using Field = ConditionField;
  const bool by_price = order.WatchesPrice() || order.IsOnServer();
  // Zero counts as unset, so for a local order that does not watch a price the rules against the
  // trigger drop out.
  const double trigger = by_price ? order.trigger_price : 0;
  if (by_price && !IsPriceSet(trigger)) return {{"请指定条件价格。  ", Field::kTrigger}};

  const bool rising =
      order.kind == ConditionKind::kRising || order.kind == ConditionKind::kServerRising;
  // The side on which the order would profit: a take-profit belongs there and a stop-loss on the
  // other.
  const int gain = SignOf(order.direction);
  // The first rule that is broken decides the message and the field. A rule with an unset price on
  // either end is skipped, for instance the first one while there is no last price.
  const PriceOrderRule rules[] = {
      {trigger, rising ? 1 : -1, last, "条件价格必须%s于最新价。  ", Field::kTrigger},
      {order.stop_loss, -gain, trigger, "止损价应%s于触发价格。  ", Field::kStopLoss},
      {order.take_profit, gain, trigger, "止盈价应%s于触发价格。  ", Field::kTakeProfit},
      {order.stop_loss, -gain, order.order_price, "止损价应%s于下单价格。  ", Field::kStopLoss},
      {order.take_profit, gain, order.order_price, "止盈价应%s于下单价格。  ", Field::kTakeProfit},
      {order.stop_loss, -gain, order.take_profit, "止损价应%s于止盈价。  ", Field::kStopLoss},
  };
  for (const auto& [price, side, bound, text, field] : rules) {
    // With a gain of 1, a trigger of 100 and a stop-loss of 101, the side is -1 and -1 * (101 -
    // 100) = -1, which is refused. Equal prices give 0 and are refused as well.
    if (IsPriceSet(price) && IsPriceSet(bound) && side * (price - bound) < kPriceTolerance) {
      return {{Format(text, side > 0 ? "大" : "小"), field}};
    }
  }
  if (IsPriceSet(order.trailing_distance) && !IsPriceSet(order.stop_loss)) {
    return {{"浮动止损必须与止损同时指定，单独使用时浮动止损无效。  ", Field::kTrailing}};
  }
  return std::nullopt;
}

// These are questions and not refusals, as an uneven price matters only if the exit is placed at
// that price. The order of the list is the order in which the user is asked.
std::vector<ConditionObjection> FindOffTickStops(const ConditionOrder& order,
                                                 const CContractInfo& contract) {
  const struct {
    double price;
    const char* name;
    const char* exit;
    ConditionField field;
  } prices[] = {{order.stop_loss, "止损价", "止损", ConditionField::kStopLoss},
                {order.trailing_distance, "浮动止损", "止损", ConditionField::kTrailing},
                {order.take_profit, "止盈价", "止盈", ConditionField::kTakeProfit}};
  std::vector<ConditionObjection> doubts;
  for (const auto& [price, name, exit, field] : prices) {
    if (!IsPriceSet(price) || IsPriceOnTick(price, contract.price_tick)) continue;
    doubts.push_back(
        {Format("%s不是 %.*f 的倍数。如启用了“%s时以%s价下单”功能，下单可能失败。  \r\n"
                "如需修改%s，请点击“取消”。  ",
                name, contract.GetPriceDecimals(), contract.price_tick, exit, exit, name),
         field});
  }
  return doubts;
}

// A time order fires within the minute after its time, and one for today on no later trading day.
std::optional<ConditionObjection> DoubtTime(const ConditionTerms& terms,
                                            const CContractInfo& contract, int32_t trading_day) {
  if (terms.trigger.way != ConditionWay::kTime) return std::nullopt;
  const TradedTimes times(&contract, trading_day);
  // For an order that is good for today only, a time on another trading day counts as no time at
  // all.
  const auto holds = [&](const std::optional<TradedTime>& time) {
    return time && (!terms.for_today || time->trading_day == trading_day);
  };
  const CTime32 now = TradeTimeNow();
  CTime32 minute_ago = now;
  minute_ago.PrevMinute();
  const auto last = times.Last(terms.trigger.time, now);
  const char* outcome = nullptr;
  // Confirming 10:00:00 at 10:00:30 would fire at once, as that time is less than a minute old. At
  // 10:05 it has passed, and an order for today is then doubted if the time does not come again
  // within the trading day.
  if (holds(last) && last->at > minute_ago) {
    outcome = "已到，委托将立即发出";
  } else if (terms.for_today && !holds(times.Next(terms.trigger.time, now))) {
    outcome = "在本交易日内不会再到，当日有效的条件单不会发出";
  }
  if (!outcome) return std::nullopt;
  const DateTimeFields due = terms.trigger.time.ToFields();
  return {{Format("指定的时间 %02u:%02u:%02u %s。  \r\n如需修改时间，请点击“取消”。  ", due.hour,
                  due.minute, due.second, outcome),
           ConditionField::kTrigger}};
}

ConditionSheet::Outcome RefuseCondition(const ConditionObjection& objection) {
  ShowWarning(objection.text, "提示");
  return {.field = objection.field};
}

ConditionSheet::Outcome RefuseUntradable() {
  return RefuseCondition({"指定的合约不可交易。  ", ConditionField::kContract});
}

}  // namespace

ConditionSheet::ConditionSheet(TradeSession& session, HedgeFlag hedge)
    : session_(session), login_(session.id()), hedge_(hedge) {}

ConditionSheet::ConditionSheet(TradeSession& session, const ConditionOrder& edited)
    : ConditionSheet(session, edited.hedge) {
  // Having this key is what makes Store replace an order instead of adding one.
  edited_ = edited.key();
}

bool ConditionSheet::PrefersFullView() const { return Recall("UI", kFullViewKey); }

bool ConditionSheet::PrefersToday() const { return Recall("Script", kConditionValidityKey); }

ConditionSheet::Outcome ConditionSheet::Submit(const ConditionTerms& terms, bool in_full_view) {
  // An outcome that is neither stored nor names a field tells the caller there is nothing for the
  // user to correct.
  if (!session_.Resume(login_)) return {};
  const CContractInfo* contract = FindContract(terms.code);
  if (!contract) return RefuseUntradable();
  // A local price order is triggered from quotes, so it needs a stock to watch.
  if (terms.trigger.way == ConditionWay::kLocalPrice && !contract->stock.IsValid()) {
    return RefuseCondition({"没有该合约的行情，不能按价格触发。  ", ConditionField::kContract});
  }
  // Built once and stored as it is at the end. The later rounds check it again but do not rebuild
  // it.
  const ConditionOrder order =
      ConditionOfTerms(terms, *contract, session_.account()->trading_day());
  if (const auto objection = CheckOrderPrice(order, *contract)) return RefuseCondition(*objection);
  // Kept from here on even if the user then cancels a question, whereas the choice of view is kept
  // only once the order is stored.
  Remember("Script", kConditionValidityKey, terms.for_today);

  // The market and the contracts go on under a question, so the checks follow each one again.
  std::vector<ConditionObjection> doubts = FindOffTickStops(order, *contract);
  // Counts the questions answered with OK. With two uneven prices, rounds 0 and 1 ask about those,
  // and round 2 finds the list used up and judges the time.
  for (size_t asked = 0;; ++asked) {
    if (const auto objection = CheckConditionPrices(order, QuotePrices::Of(*contract).last)) {
      return RefuseCondition(*objection);
    }
    // So does the clock, and the time is judged last.
    const bool judges_time = asked == doubts.size();
    if (judges_time) {
      const auto doubt = DoubtTime(terms, *contract, session_.account()->trading_day());
      if (!doubt) break;
      // Added at the end, so that doubts[asked] below is this question.
      doubts.push_back(*doubt);
    }
    // Copied to the stack so that neither login_ nor session_ is read after the box until IsAlive
    // has confirmed the handle.
    const Handle login = login_;
    constexpr int kCancelButton = 1;
    const Answer answer = ShowPrompt({doubts[asked].text, "提示", PromptIcon::kWarning,
                                      PromptButtons::kOkCancel, judges_time ? kCancelButton : 0});
    if (!IsAlive(login) || !session_.Resume(login)) return {};
    if (answer != Answer::kOk) return {.field = doubts[asked].field};
    // The old pointer must not be used after a box, as the table it points into may have been
    // replaced.
    contract = FindContract(terms.code);
    if (!contract) return RefuseUntradable();
    if (!judges_time) continue;
    // The OK holds only for the question as it was put. If the user was told that the order fires
    // at once but answered after that minute was over, the doubt is now gone or reads differently,
    // and the order is refused.
    const auto doubt = DoubtTime(terms, *contract, session_.account()->trading_day());
    if (doubt && doubt->text == doubts[asked].text) break;
    return RefuseCondition(
        {"指定的时间已过，条件单未保存，请核对后再确定。  ", ConditionField::kTrigger});
  }
  if (!Store(order)) return {};
  Remember("UI", kFullViewKey, in_full_view);
  return {.stored = true};
}

const CContractInfo* ConditionSheet::FindContract(GbkView code) const {
  return session_.account()->contracts().FindTradableContract(code);
}

bool ConditionSheet::Store(ConditionOrder order) {
  TradeAccount& account = *session_.account();
  order.hedge = hedge_;
  order.created = TradeTimeNow();
  // Comes before the test for the server, so an edited order is replaced among the local ones and
  // is not sent.
  if (edited_) return account.conditions().Replace(*edited_, order);
  if (!order.IsOnServer()) return account.conditions().Add(order).has_value();

  // The contract is used without a test because Submit has looked it up since the last box.
  const TradeResult result = account.orders().InsertServerCondition(
      RequestOfCondition(order, *FindContract(order.instrument_id)));
  if (result == TradeResult::kOk) return true;
  ShowError("交易服务器未连接，服务器条件单没有发出。  ");
  return false;
}

bool ConditionSheet::Recall(GbkView section, GbkView key) const {
  const TradeAccount* account = session_.Resume(login_);
  // False as well when the session cannot be resumed or the key is missing.
  return account && GetProfileInt(account->ConsignFile(), section, key, 0) != 0;
}

// A habit that is lost is not worth a box.
void ConditionSheet::Remember(GbkView section, GbkView key, bool value) const {
  if (const TradeAccount* account = session_.Resume(login_)) {
    std::ignore = WriteProfileString(account->ConsignFile(), section, key, FormatGbk("%i", value));
  }
}

}  // namespace vexa
