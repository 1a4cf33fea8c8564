// The commands that take more than turning to a view.
#pragma once

namespace vexa {

class TMFrame;

// To the active chart's next period in the user's order, or with -1 to the one before.
void StepPeriod(TMFrame& frame, int step);

// To the next page of the page table, or with -1 to the one before.
void StepPage(TMFrame& frame, int step);

// 循环报价: asks how often quote tables are to turn their pages, and starts or stops that.
void AskForQuotePaging(TMFrame& frame);

// Leaving it gives the frame the state and the place that it had.
void ToggleFullScreen(TMFrame& frame);

}  // namespace vexa
