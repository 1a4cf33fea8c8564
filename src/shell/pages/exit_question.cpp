/*
 * Decides whether the program may end, asking as few questions as the state allows. Unfinished
 * work of the trade session is gathered into one text and asked about first. After that a page
 * without a name of its own brings the question about saving it. The plain question whether to
 * exit comes only if neither of the others was needed.
 */
#include "shell/pages/exit_question.h"

#include "platform/os/prompt.h"
#include "shell/pages/page_commands.h"
#include "tradesession/book/trade_texts.h"
#include "tradesession/session/trade_session.h"
#include "tradewindow/frame/account_texts.h"
#include "views/pages/page_file.h"
#include "views/pages/page_store.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

// Button positions count from 0 in the order yes, no, cancel.
constexpr int kNoButton = 1;
constexpr int kCancelButton = 2;

bool HasNoName(const TMultiViewMain& page) {
  return page.path().empty() || IsDefaultPage(page.path());
}

// Whoever wanted the page saved and has not got it saved stays on it.
bool MayLeaveDefaultPage(TMultiViewMain& page) {
  const Answer answer =
      ShowPrompt({"对默认页面所作的修改不会被保存，是否另存当前页面？  ", "确认",
                  PromptIcon::kQuestion, PromptButtons::kYesNoCancel, kCancelButton});
  // No leaves without saving, cancel stays, and only yes goes on to the saving below.
  if (answer != Answer::kYes) return answer == Answer::kNo;
  if (!CheckNoEmptyPane(page)) return false;
  SavePageAs(page);
  // Success is judged by the page itself: if the saving was given up, it still has no name and the
  // program stays open.
  return !HasNoName(page);
}

// Nobody would see these through.
QString DescribeUnfinishedWork(const TradeSession& session) {
  // Without an account there is nothing to warn of, and the empty text tells the caller so.
  if (!session.account()) return {};
  const OrderTaskRunner& tasks = session.account()->tasks();
  const auto describe = [](const char* what, const QStringList& lines) {
    // An empty list gives no heading either. The caller takes any text at all as unfinished work,
    // so a heading alone would raise a false warning.
    return lines.isEmpty() ? QString() : what + lines.join("\r\n") + "\r\n\r\n";
  };
  QStringList lots_of_stops;
  for (const auto& [position, lots] : tasks.LotsOfFiredStops()) {
    // Positions with no lots left to close are passed over.
    if (lots > 0) lots_of_stops += HeldLotsText(position, lots);
  }
  QStringList conditions;
  for (const auto& condition : tasks.ConditionsWithoutOrder()) conditions += condition.text;
  return describe("以下持仓的止损止盈已触发，但尚未全部平仓，退出后不再跟踪：\r\n\r\n",
                  lots_of_stops) +
         describe("以下条件单已触发，但还没有下单，退出后不再下单：\r\n\r\n", conditions) +
         describe("", session.account()->orders().UnfinishedOrders()) + RestingStopsText(session);
}

bool ConfirmExit(const QString& reason_to_stay) {
  return ShowPrompt({reason_to_stay + "退出金融投资分析系统？  ", "确认", PromptIcon::kQuestion,
                     PromptButtons::kYesNo, kNoButton}) == Answer::kYes;
}

}  // namespace

bool FormCloseQuery(TMultiViewMain& page, const TradeSession& session) {
  const QString unfinished = DescribeUnfinishedWork(session);
  // Refusing here ends the matter before any question about the page.
  if (!unfinished.isEmpty() && !ConfirmExit(unfinished)) return false;
  if (HasNoName(page)) return MayLeaveDefaultPage(page);
  // Whoever has agreed to leave unfinished work is not asked again. With a named page and nothing
  // unfinished, the plain question is the only one.
  return !unfinished.isEmpty() || ConfirmExit({});
}

}  // namespace vexa
