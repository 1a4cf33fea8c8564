// Answers message boxes in the user's place, and remembers them.
#pragma once

#include <deque>
#include <vector>

#include <QStringList>

#include "platform/os/prompt.h"

namespace vexa {

class ScriptedPrompts {
 public:
  ScriptedPrompts();
  ~ScriptedPrompts();

  // For the next box that offers a choice. Without a queued answer, such a box is declined.
  void WillAnswer(Answer answer) { answers_.push_back(answer); }

  const std::vector<Prompt>& shown() const { return shown_; }
  // The texts shown since the last call.
  QStringList TakeTexts();

 private:
  Answer Present(const Prompt& prompt);

  PromptPresenter old_presenter_;
  std::deque<Answer> answers_;
  std::vector<Prompt> shown_;
};

}  // namespace vexa
