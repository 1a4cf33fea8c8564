// What the user is told or asked though it does not answer what he has just done. He may be typing
// an order, so it takes no keyboard and is shown beside his work.
#pragma once

#include "platform/os/clock.h"
#include "platform/os/prompt.h"

namespace vexa {

// These return at once, on any thread. `agreed` runs when he presses the first button of a
// question, if ever. A text takes the place of an earlier one on the same subject, which he may not
// have read yet: so it must say all that that one did.
void ShowUnasked(const QString& text, const QString& caption = "提示",
                 PromptIcon icon = PromptIcon::kInformation);
void ShowUnasked(const Prompt& prompt, const std::function<void()>& agreed = {},
                 const QString& subject = {});

// In China, with the date unless that is today's: such a text may stand for days.
QString TimeText(UtcTime time);

// Without one, these are prompts like all others.
using UnaskedPresenter =
    std::function<void(const Prompt&, const std::function<void()>& agreed, const QString& subject)>;
UnaskedPresenter SetUnaskedPresenter(UnaskedPresenter presenter);

}  // namespace vexa
