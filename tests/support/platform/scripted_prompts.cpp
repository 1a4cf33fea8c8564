/*
 * Takes the place of the message box presenter while it lives, notes each prompt and answers it
 * from a queue.
 */
#include "support/platform/scripted_prompts.h"

#include <utility>

namespace vexa {

ScriptedPrompts::ScriptedPrompts()
    : old_presenter_(SetPromptPresenter([this](const Prompt& prompt) { return Present(prompt); })) {
}

ScriptedPrompts::~ScriptedPrompts() { SetPromptPresenter(std::move(old_presenter_)); }

QStringList ScriptedPrompts::TakeTexts() {
  QStringList texts;
  for (const Prompt& prompt : std::exchange(shown_, {})) texts << prompt.text;
  return texts;
}

Answer ScriptedPrompts::Present(const Prompt& prompt) {
  shown_.push_back(prompt);
  // A box without a choice leaves the queue alone, so the answer waits for the next one.
  if (prompt.buttons == PromptButtons::kOk) return Answer::kOk;
  if (answers_.empty()) {
    return prompt.buttons == PromptButtons::kYesNo ? Answer::kNo : Answer::kCancel;
  }
  const Answer answer = answers_.front();
  answers_.pop_front();
  return answer;
}

}  // namespace vexa
