// The programs that the menus start, none of which is ours. A failure is shown to the user.
#pragma once

#include <QString>

class QWidget;

namespace vexa {

void StartCalculator();
void StartNetworkDiagnosis();
// The theme is loaded again when the program ends.
void StartColorProgram(QWidget& window);

// The order programs of Trading.ini, numbered from 0. The name is empty where there is none.
QString TradingProgramName(int number);
void StartTradingProgram(int number);

}  // namespace vexa
