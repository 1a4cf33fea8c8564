#include "platform/os/prompt.h"

#include <utility>

#include "platform/os/messages.h"

namespace vexa {
namespace {

PromptPresenter current_presenter;

void Tell(Prompt prompt) {
  if (IsUiThread()) {
    ShowPrompt(prompt);
  } else {
    PostTask([prompt = std::move(prompt)] { ShowPrompt(prompt); });
  }
}

}  // namespace

Answer ShowPrompt(const Prompt& prompt) {
  Q_ASSERT(IsUiThread());
  if (current_presenter) return current_presenter(prompt);
  qWarning("%s: %s", qUtf8Printable(prompt.caption), qUtf8Printable(prompt.text));
  if (prompt.buttons == PromptButtons::kOk) return Answer::kOk;
  return prompt.buttons == PromptButtons::kYesNo ? Answer::kNo : Answer::kCancel;
}

void ShowInformation(const QString& text, const QString& caption) {
  Tell({text, caption, PromptIcon::kInformation});
}

void ShowWarning(const QString& text, const QString& caption) {
  Tell({text, caption, PromptIcon::kWarning});
}

void ShowError(const QString& text, const QString& caption) {
  Tell({text, caption, PromptIcon::kError});
}

bool Confirm(const QString& text, const QString& caption) {
  return ShowPrompt({text, caption, PromptIcon::kQuestion, PromptButtons::kYesNo}) == Answer::kYes;
}

PromptPresenter SetPromptPresenter(PromptPresenter presenter) {
  return std::exchange(current_presenter, std::move(presenter));
}

}  // namespace vexa
