/*
 * Brings notices and questions to the UI thread: directly if the caller is on it, otherwise by a
 * posted task. The installed presenter gets the prompt, the callback and the subject. Without one,
 * ShowPrompt is used, the subject is dropped, and the callback runs on OK or Yes.
 */
#include "platform/os/unasked.h"

#include <tuple>
#include <utility>

#include "platform/os/format.h"
#include "platform/os/messages.h"

namespace vexa {
namespace {

UnaskedPresenter unasked_presenter;

void Present(const Prompt& prompt, const std::function<void()>& agreed, const QString& subject) {
  if (unasked_presenter) return unasked_presenter(prompt, agreed, subject);
  const Answer answer = ShowPrompt(prompt);
  if (agreed && (answer == Answer::kOk || answer == Answer::kYes)) agreed();
}

}  // namespace

void ShowUnasked(const QString& text, const QString& caption, PromptIcon icon) {
  ShowUnasked({text, caption, icon});
}

void ShowUnasked(const Prompt& prompt, const std::function<void()>& agreed,
                 const QString& subject) {
  if (IsUiThread()) return Present(prompt, agreed, subject);
  // Captures copies, since what the caller's references name may be gone when the task runs.
  PostTask([=] { Present(prompt, agreed, subject); });
}

QString TimeText(UtcTime time) {
  const CalendarTime at = ToCalendar(time, kChinaZone);
  const CalendarTime now = ChinaNow();
  const QString clock = Format("%02d:%02d:%02d", at.hour, at.minute, at.second);
  const bool is_today =
      std::tie(at.year, at.month, at.day) == std::tie(now.year, now.month, now.day);
  return is_today ? clock : Format("%d月%d日 %s", at.month, at.day, clock);
}

UnaskedPresenter SetUnaskedPresenter(UnaskedPresenter presenter) {
  return std::exchange(unasked_presenter, std::move(presenter));
}

}  // namespace vexa
