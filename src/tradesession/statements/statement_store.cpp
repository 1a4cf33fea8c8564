/*
 * Fetches a range of days one after another, as a chain of broker replies: a reply is parsed and
 * cached, the days after it that are on disk are read at once, and the first that is not is asked
 * for. date_ carries the state: it names the day that is awaited, and is empty before a walk and
 * after it. A walk ends with a message to the query's window, for done or failed.
 */
#include "tradesession/statements/statement_store.h"

#include "marketdata/calendar/trading_calendar.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/market_info.h"
#include "platform/os/files/folder.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "tradesession/statements/statement_cache.h"
#include "tradesession/statements/statement_parser.h"

namespace vexa {
namespace {

bool SaysThereIsNoStatement(GbkView failure) {
  return failure.Contains("未发布"_gbk) || failure.Contains("未生成"_gbk);
}

}  // namespace

bool StatementStore::BeginWalk(const StatementQueryContext& query) {
  if (!date_.empty() || query.start_date.empty()) return false;
  query_ = query;
  series_ = {};
  date_ = query.start_date.view();
  step_ = 0;
  std::ignore = CreateFolders(CacheFolder());  // Without it every day is fetched again.
  // The first day is asked for even if it is cached. A refused request still counts as a walk
  // begun; the window learns of it by message.
  AskBroker();
  return true;
}

bool StatementStore::TakeReply(const TradeReply& reply) {
  // What the user has asked for meanwhile must not be kept as the pending day's.
  if (date_.empty() || reply.code != ReplyCode::kStatement) return false;
  if (Answers(reply, QueryTag::kQueryPage)) return false;
  reply.failed && !SaysThereIsNoStatement(reply.text) ? Fail(reply.text)
                                                      : SettleStatementStep(reply);
  return true;
}

void StatementStore::SettleStatementStep(const TradeReply& reply) {
  if (!reply.failed) {
    Parse(reply.text);
    const std::optional<Bytes> packed = PackStatementFile(reply.text);
    if (packed && !PathExists(CacheFile())) {
      std::ignore = SaveFile(CacheFile(), *packed, {.owner_only = true, .flush = false});
    }
  }
  for (NextStatementDate(); !date_.empty(); NextStatementDate()) {
    // Fail also clears date_, so that another walk can begin.
    if (!IsAlive(query_.window)) return Fail({});
    const std::optional<Bytes> cached = ReadWholeFile(CacheFile());
    if (!cached) return AskBroker();
    Parse(UnpackStatementFile(*cached));
  }
  Post(query_.window, StatementWalkDone{});
}

void StatementStore::Parse(GbkView text) {
  StatementParser::ParseStatement(text, *LoadProfile(kStatementLayoutFile), query_, series_);
}

void StatementStore::NextStatementDate() {
  const uint8_t market = FindMarketIndexByCode(market_code::kShfe);
  // Days are counted back from the end date: with a day_count of 3 the steps try two days before
  // it, one day before it, and the end date itself.
  while (date_.view() != query_.end_date.view() && ++step_ <= query_.day_count) {
    auto day = DateTimeFields::FromYmdHms(query_.end_date.view().ToInt());
    for (int back = step_; back < query_.day_count; ++back) day.PrevDay();
    // The limit date itself is no longer fetched.
    if (day.ToYmd() >= query_.limit_date.ToYmd()) break;
    date_ = FormatGbk("%08u", day.ToYmd());
    // A day without trading is replaced in the next turn, or cleared below.
    if (CWorkdayMgr::GetInstance().IsTradingDay(market, day)) return;
  }
  date_ = {};
}

void StatementStore::AskBroker() {
  const TradeResult result = context_.gateway.TradeQuerySettlement({date_}, {.wait = false});
  if (result != TradeResult::kOk) Fail(FormatGbk("查询结算单失败 (%i) ", CodeOf(result)));
}

void StatementStore::Fail(const Gbk& text) {
  date_ = {};
  Post(query_.window, StatementWalkFailed{text});
}

}  // namespace vexa
