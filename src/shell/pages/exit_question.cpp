#include "shell/pages/exit_question.h"

#include "platform/os/prompt.h"
#include "shell/pages/page_commands.h"
#include "views/pages/page_file.h"
#include "views/pages/page_store.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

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
  if (answer != Answer::kYes) return answer == Answer::kNo;
  if (!CheckNoEmptyPane(page)) return false;
  SavePageAs(page);
  return !HasNoName(page);
}

}  // namespace

bool FormCloseQuery(TMultiViewMain& page) {
  if (HasNoName(page)) return MayLeaveDefaultPage(page);
  return ShowPrompt({"退出金融投资分析系统？  ", "确认", PromptIcon::kQuestion,
                     PromptButtons::kYesNo, kNoButton}) == Answer::kYes;
}

}  // namespace vexa
