// Why each order at the broker was sent: what the trade log tells, and what the user agreed to.
#pragma once

#include "support/shell/terminal.h"

namespace vexa {

// To be told of each question that the user has answered with yes. It is noted in the trade log.
void NoteAgreement(Terminal& terminal, const Prompt& question);

// Today's orders have one entry each in the trade log, and one cause each: what the user agreed to,
// a stop or condition that fired, a close by button, or an earlier order that was placed again.
void ExpectOneCauseForEachOrder(TestSimulator& simulator);

}  // namespace vexa
