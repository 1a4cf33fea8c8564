/*
 * Walks through four broker queries, for orders, fills, positions and funds, where the end of one
 * answer sends the next query and a failure ends the walk. `step_` holds the place, `Ask` moves it
 * on, and `End` resets it before telling anyone. The query for funds after an order runs beside
 * this walk with its own flags and tag, by which `OnFundsEnded` tells the two replies apart.
 */
#include "tradesession/stops/refresh_sequence.h"

#include "platform/os/format.h"

namespace vexa {
namespace {

// By step.
constexpr const char* kRefreshSubjects[] = {"当日委托", "当日成交", "持仓", "可用资金"};

}  // namespace

void RefreshSequence::StartByHand() {
  if (!context_.state.TakesOrdersByHand()) return;
  if (!running()) {
    // Set before `Start`, because the first query may fail at once and `End` reads the flag on its
    // way out.
    by_hand_ = true;
    return Start();
  }
  context_.events.Notify(
      "前次查询尚未完成，请稍后重试。\r\n\r\n"
      "建议：当日委托、当日成交和持仓均为自动刷新，通常您无需手工刷新，更不必频繁刷新。  ",
      "提示", PromptIcon::kWarning, TradeNotice::Focus::kTradeWindow);
}

void RefreshSequence::StartAtLogin(Ending ending) {
  login_ending_ = std::move(ending);
  Ask(Step::kOrders);
}

void RefreshSequence::Start() {
  // However many wishes come during a run, one more run follows, which `End` starts.
  wanted_again_ = running();
  if (running()) return;
  stops_.InterruptEdit();
  Ask(Step::kOrders);
}

void RefreshSequence::Ask(Step step) {
  step_ = step;
  if (const TradeResult result = Query(); result != TradeResult::kOk) {
    return End(Format("查询%s失败 (%i) ", kRefreshSubjects[CodeOf(step)], CodeOf(result)));
  }
  ShowStatus({});
  if (step != Step::kFunds) {
    context_.events.Tell(&TradeObserver::OnListAsked, static_cast<TradeList>(step));
  }
}

TradeResult RefreshSequence::Query() const {
  const QueryTerms terms = Queued(QueryTag::kRefresh);
  switch (step_) {
    case Step::kOrders:
      return context_.gateway.TradeQueryOrders(terms);
    case Step::kFills:
      return context_.gateway.TradeQueryTrades({}, {}, terms);
    case Step::kPositions:
      return context_.gateway.TradeQueryPositions(terms);
    default:
      return context_.gateway.TradeQueryAccount({}, terms);
  }
}

void RefreshSequence::ShowProgress(size_t records) const {
  if (login_ending_) ShowStatus(QString::number(records));
}

void RefreshSequence::ShowStatus(const QString& tail) const {
  if (!login_ending_) return;
  context_.events.Tell(&TradeObserver::OnStageChanged, context_.state.stage,
                       Format("正在查询%s...%s", kRefreshSubjects[CodeOf(step_)], tail));
}

void RefreshSequence::OnListEnded() { Ask(static_cast<Step>(CodeOf(step_) + 1)); }

void RefreshSequence::OnListFailed(const QString& text) { End(text); }

void RefreshSequence::OnFundsEnded(const TradeReply& reply) {
  if (Answers(reply, QueryTag::kAfterOrder)) {
    asking_funds_ = false;
    if (std::exchange(funds_wanted_again_, false)) RequestAccountQuery();
  } else if (Answers(reply, QueryTag::kRefresh) && step_ == Step::kFunds) {
    End(reply.failed ? std::optional(reply.text.ToQString()) : std::nullopt);
  }
}

void RefreshSequence::End(const std::optional<QString>& failure) {
  // Everything is reset before anyone is called, so `ending` finds the sequence idle.
  const Step last = std::exchange(step_, Step::kIdle);
  const bool by_hand = std::exchange(by_hand_, false);
  if (const Ending ending = std::exchange(login_ending_, {})) {
    ending(failure);
    if (failure) return;
  } else if (failure && last != Step::kFunds) {
    // Failed funds are left out here, as they have no TradeList.
    context_.events.TellLater(&TradeObserver::OnListFailed, static_cast<TradeList>(last), *failure,
                              by_hand);
  }
  if (wanted_again_) Start();
}

void RefreshSequence::RequestAccountQuery() {
  // Until then the login's own query is still to come.
  if (context_.state.stage < TradeStage::kLoadingBook) return;
  // Wishes during a query merge into one more, sent when the answer comes. If the gateway refuses
  // the query, `asking_funds_` is false and the next wish tries again.
  funds_wanted_again_ = asking_funds_;
  if (asking_funds_) return;
  asking_funds_ =
      context_.gateway.TradeQueryAccount({}, Queued(QueryTag::kAfterOrder)) == TradeResult::kOk;
}

}  // namespace vexa
