/*
 * Passes each prompt to the installed presenter, or without one logs it and answers for the user.
 * The three Show functions share Tell, which hands the prompt to ShowUnasked when the caller is
 * off the UI thread. Confirm goes straight to ShowPrompt and counts anything but Yes as a no.
 */
#include "platform/os/prompt.h"

#include <utility>

#include "platform/os/messages.h"
#include "platform/os/unasked.h"

namespace vexa {
namespace {

PromptPresenter current_presenter;

// Whoever works on another thread has not been asked just now.
void Tell(const Prompt& prompt) {
  if (!IsUiThread()) return ShowUnasked(prompt);
  ShowPrompt(prompt);
}

}  // namespace

Answer ShowPrompt(const Prompt& prompt) {
  Q_ASSERT(IsUiThread());
  if (current_presenter) return current_presenter(prompt);
  qWarning("%s: %s", qUtf8Printable(prompt.caption), qUtf8Printable(prompt.text));
  // A box with only OK offers nothing to decline, so it gives kOk. kYesNoCancel gives kCancel, not
  // kNo.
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
