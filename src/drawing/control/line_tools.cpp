/*
 * Holds the one shared tool selection and signals only real changes.
 */
#include "drawing/control/line_tools.h"

namespace vexa {

LineTools& LineTools::Current() {
  static LineTools tools;
  return tools;
}

void LineTools::SetTool(LineTool tool) {
  if (std::exchange(tool_, tool) != tool) Q_EMIT ToolChanged();
}

}  // namespace vexa
