#include "platform/os/unasked.h"

#include <utility>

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
  PostTask([=] { Present(prompt, agreed, subject); });
}

UnaskedPresenter SetUnaskedPresenter(UnaskedPresenter presenter) {
  return std::exchange(unasked_presenter, std::move(presenter));
}

}  // namespace vexa
