// The commands that take more than turning to a view.
#pragma once

class QWidget;

namespace vexa {

class ViewNavigator;
class ViewPulses;

// To the active chart's next period in the user's order, or with -1 to the one before.
void StepPeriod(QWidget& window, ViewNavigator& navigator, int step);
void EditCycleOrder(QWidget& window);

// 循环报价: asks how often quote tables are to turn their pages, and starts or stops that.
void AskForQuotePaging(QWidget& window, ViewPulses& pulses);

// Leaving it gives the frame the state and the place that it had.
void ToggleFullScreen(QWidget& window);

}  // namespace vexa
