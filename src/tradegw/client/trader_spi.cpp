/*
 * Shapes the results of calls and the items pushed in between into TradeReply values for one
 * receiver. A finished query goes through RepliesTo, which picks the rows of the wanted type out
 * of the mixed items, filters or sums them and arranges them by reply code; a pushed item goes
 * through PushReplies, by its type. Both ways end in ReplyAll. An empty vector has a meaning of
 * its own: after a query it is turned into a failure, after a push it posts nothing.
 */
#include "tradegw/client/trader_spi.h"

#include "tradegw/client/report_texts.h"
#include "tradegw/exchanges.h"

namespace vexa::gateway {
namespace {

using Replies = std::vector<TradeReply>;

// Keeps the order of the items and passes over those of other types, so that a caller may draw
// several kinds of row from one result, as OrderReplies does.
template <typename T>
std::vector<T> RowsOf(const CallResult& result) {
  std::vector<T> rows;
  for (const Item& item : result.items) {
    if (const T* row = std::get_if<T>(&item)) rows.push_back(*row);
  }
  return rows;
}

// A reply without data closes the list: three rows make four replies, and no rows make one. So the
// result is never empty, and OnQueryEnded does not take an account without orders for a failure.
template <typename T>
Replies ListOf(ReplyCode code, const std::vector<T>& rows) {
  Replies replies;
  replies.reserve(rows.size() + 1);
  for (const T& row : rows) replies.push_back({.code = code, .data = row});
  replies.push_back({.code = code});
  return replies;
}

Gbk JoinedTexts(const CallResult& result, GbkView separator) {
  Gbk joined;
  for (const Text& piece : RowsOf<Text>(result)) {
    // Tests what has been joined so far, so that no separator stands in front of the first text.
    if (!joined.empty()) joined += separator;
    joined += piece.text;
  }
  return joined;
}

// A product class may be a character that has no name in the enum; such rows go too.
std::vector<BrokerInstrument> TradableInstruments(const CallResult& result) {
  std::vector<BrokerInstrument> instruments = RowsOf<BrokerInstrument>(result);
  std::erase_if(instruments, [](const BrokerInstrument& instrument) {
    return instrument.product_class != ProductClass::kFutures &&
           instrument.product_class != ProductClass::kOptions;
  });
  return instruments;
}

// Adds up the rows that share contract, side and hedge flag, in the order in which each such key
// first appears. The map holds indexes rather than pointers, since push_back may move the sums.
std::vector<PostedPositionRecord> SummedPositions(const CallResult& result) {
  std::vector<PostedPositionRecord> sums;
  std::map<std::tuple<Gbk, PositionDirection, HedgeFlag>, size_t> places;
  for (const PostedPositionRecord& row : RowsOf<PostedPositionRecord>(result)) {
    // The size is the index that a new key's row is about to get. For a known key try_emplace
    // changes nothing and gives back the old place.
    const auto [place, is_new] =
        places.try_emplace({Gbk(row.instrument_id), row.direction, row.hedge}, sums.size());
    if (is_new) {
      sums.push_back(row);
      continue;
    }
    PostedPositionRecord& sum = sums[place->second];
    // Stops at the largest volume instead of overflowing: at 2147483640, a row of 10 adds only 7.
    // This relies on volumes not being negative.
    sum.volume += std::min(row.volume, INT32_MAX - sum.volume);
    sum.open_cost += row.open_cost;
    sum.position_cost += row.position_cost;
  }
  return sums;
}

// Brokers that tell yesterday's lots apart close them under this offset.
template <typename Record>
Record WithPlainClose(Record record) {
  // The enum has no name for '4' but can hold it, its underlying type being char. '4' becomes '1',
  // while kCloseToday, '3', stays as it is.
  constexpr OffsetFlag kCloseYesterday{'4'};
  if (record.offset == kCloseYesterday) record.offset = OffsetFlag::kClose;
  return record;
}

// Changes the offsets as PushReplies does, so that a fill reads the same whether it was listed or
// pushed.
Replies FillReplies(const CallResult& result) {
  std::vector<Trade_Lite> fills = RowsOf<Trade_Lite>(result);
  std::ranges::transform(fills, fills.begin(), WithPlainClose<Trade_Lite>);
  return ListOf(ReplyCode::kFill, fills);
}

// Orders whose insertion was rejected are left out of the list. Condition orders travel in the
// same list under a code of their own.
Replies OrderReplies(const CallResult& result) {
  std::vector<CVexaOrderField> orders = RowsOf<CVexaOrderField>(result);
  std::erase_if(orders, [](const CVexaOrderField& order) {
    return order.submit_status == SubmitStatus::kInsertRejected;
  });
  std::ranges::transform(orders, orders.begin(), WithPlainClose<CVexaOrderField>);
  Replies replies = ListOf(ReplyCode::kOrder, orders);
  for (const ServerConditionOrder& order : RowsOf<ServerConditionOrder>(result)) {
    // Goes in before the closing reply, which ListOf always adds, so end() - 1 exists even without
    // orders. Two orders and one condition order give order, order, condition order, close.
    replies.insert(replies.end() - 1, {.code = ReplyCode::kConditionOrder, .data = order});
  }
  return replies;
}

// The base currency comes first, and replaces the last list.
Replies FundsReplies(const CallResult& result) {
  std::vector<CurrencyFunds> currencies = RowsOf<CurrencyFunds>(result);
  // Made before the rows are moved or copied below, so that it is given just the rows of the
  // result.
  const Gbk text = FundsText(currencies);
  const auto base = std::ranges::find_if(currencies, [](const CurrencyFunds& funds) {
    return funds.currency.view() == kBaseCurrency;
  });
  if (base != currencies.end()) {
    // Brings the base row to the front and keeps the others in order: A, BSC, B becomes BSC, A, B.
    std::rotate(currencies.begin(), base, base + 1);
  } else if (!currencies.empty()) {
    // Without a base row, the first row is doubled and the copy renamed: A, B becomes BSC, A, B,
    // where BSC carries A's amounts. No rows at all stay none.
    currencies.insert(currencies.begin(), currencies.front());
    currencies.front().currency = kBaseCurrency;
  }
  Replies replies = ListOf(ReplyCode::kFunds, currencies);
  // The text rides on the closing reply, which is there even when there are no currencies.
  replies.back().text = text;
  return replies;
}

// None when the answer makes no sense.
Replies RepliesTo(ReplyCode code, const CallResult& result) {
  // A contract that cannot be read is only not traded. Any other gap would falsify the book.
  if (result.Find<Unreadable>() && code != ReplyCode::kInstrument) return {};
  // Texts go out as one reply, rows as a list with its closing reply.
  switch (code) {
    case ReplyCode::kStatement:
      return {{.code = code, .text = JoinedTexts(result, "")}};
    case ReplyCode::kSystemNotice:
      return {{.code = code, .text = JoinedTexts(result, "\r\n\r\n")}};
    case ReplyCode::kPositionDetail:
      return {{.code = code, .text = PositionDetailText(RowsOf<Lot>(result))}};
    case ReplyCode::kInstrument:
      return ListOf(code, TradableInstruments(result));
    case ReplyCode::kPosition:
    case ReplyCode::kSinglePosition:
      return ListOf(code, SummedPositions(result));
    case ReplyCode::kBankAddress:
      return ListOf(code, RowsOf<BankAddress>(result));
    case ReplyCode::kFill:
      return FillReplies(result);
    case ReplyCode::kOrder:
      return OrderReplies(result);
    case ReplyCode::kFunds:
      return FundsReplies(result);
    case ReplyCode::kMaxVolume:
      // Without its one row this answer is worth nothing, and returning none makes OnQueryEnded
      // report a failure.
      if (const auto* most = result.Find<MaxVolumeReply>()) return {{.code = code, .data = *most}};
      return {};
    default:
      // For requests of which only the success matters, such as kStatementConfirmed.
      return {{.code = code}};
  }
}

// Called by std::visit with whatever type the item holds; one overload is chosen for each.
struct PushReplies {
  Replies operator()(const CVexaOrderField& order) const {
    return {{.code = ReplyCode::kOrderPush, .data = WithPlainClose(order)}};
  }
  Replies operator()(const Trade_Lite& fill) const {
    return {{.code = ReplyCode::kFillPush, .data = WithPlainClose(fill)}};
  }
  Replies operator()(const ServerConditionOrder& order) const {
    return {{.code = ReplyCode::kConditionPush, .data = order}};
  }
  Replies operator()(const Rejected& rejected) const {
    // The order number goes along as data, so that the receiver can tell which order was refused.
    return {{.code = ReplyCode::kOrderRejected,
             .failed = true,
             .text = rejected.reason,
             .data = RefusedOrder{rejected.order_number}}};
  }
  Replies operator()(const Text& notice) const {
    return {{.code = ReplyCode::kTradingNotice, .text = notice.text}};
  }
  Replies operator()(const MarginCentreToken& token) const {
    return {{.code = ReplyCode::kMarginCentre, .data = token}};
  }
  Replies operator()(const ExchangeStatus& status) const {
    // Every phase but these two counts as not trading.
    const bool trading = status.phase == ExchangePhase::kContinuous ||
                         status.phase == ExchangePhase::kAuctionOrdering;
    return {{.code = ReplyCode::kExchangeStatus,
             .data = ExchangeTradingState{status.exchange_id, trading}}};
  }
  // Takes the types that are not pushed to the receiver. The overloads above win for their own
  // types, and without this one std::visit would not compile for the rest.
  Replies operator()(const auto& /*other*/) const { return {}; }
};

}  // namespace

void CTraderSpi::OnLogin(const Session& session) const {
  Reply({.code = ReplyCode::kLogin,
         .text = InvestorText(session),
         .data = TradeLoginState{session.statement_to_confirm}});
}

void CTraderSpi::OnPush(const Item& item) const { ReplyAll(std::visit(PushReplies(), item)); }

void CTraderSpi::OnQueryEnded(ReplyCode code, uint32_t tag, const CallResult& result) const {
  Replies replies = result.ok() ? RepliesTo(code, result) : Replies();
  // Two ways lead here: a failed call, which brings its own reason, and a successful one whose
  // items made no replies, which gets kUnreadableText.
  if (replies.empty()) {
    replies = {
        {.code = code, .failed = true, .text = result.ok() ? kUnreadableText : result.reason}};
  }
  // Rows, closing reply and failure alike carry the tag, by which they can be matched to the
  // query.
  for (TradeReply& reply : replies) reply.tag = tag;
  ReplyAll(std::move(replies));
}

// One by one, so that they stay in order when a receiver opens a box.
void CTraderSpi::ReplyAll(Replies replies) const {
  for (TradeReply& reply : replies) {
    // The task owns its reply and a copy of the receiver's handle, so it needs nothing of this
    // call's stack when it runs.
    PostTask(life_.handle(), [to = receiver_, reply = std::move(reply)] { Send(to, reply); });
  }
}

}  // namespace vexa::gateway
