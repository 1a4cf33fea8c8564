// Message boxes for code that has no widgets. platform/gui shows them; tests script the answers.
#pragma once

#include <functional>

#include <QString>

namespace vexa {

enum class PromptIcon { kNone, kInformation, kQuestion, kWarning, kError };
enum class PromptButtons { kOk, kOkCancel, kYesNo, kYesNoCancel };
enum class Answer { kOk, kCancel, kYes, kNo };

struct Prompt {
  QString text;
  QString caption;
  PromptIcon icon = PromptIcon::kNone;
  PromptButtons buttons = PromptButtons::kOk;
  // The button that Enter presses, counting from 0.
  int default_button = 0;
};

// Waits for the answer, while timers, sockets and messages go on. UI thread only.
Answer ShowPrompt(const Prompt& prompt);

// On any other thread these return at once, and the UI thread tells the user as ShowUnasked does.
void ShowInformation(const QString& text, const QString& caption = "提示");
void ShowWarning(const QString& text, const QString& caption = "警告");
void ShowError(const QString& text, const QString& caption = "错误");

// A question with Yes and No. UI thread only.
[[nodiscard]] bool Confirm(const QString& text, const QString& caption = "确认");

// Returns the presenter that it replaces. Without one, prompts go to standard error and are
// declined.
using PromptPresenter = std::function<Answer(const Prompt&)>;
PromptPresenter SetPromptPresenter(PromptPresenter presenter);

}  // namespace vexa
