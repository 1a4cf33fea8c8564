// The three ways into the settings dialog, each with what has to follow an OK.
#pragma once

namespace vexa {

class TMFrame;
class TMultiViewChild;

void EditAllOptions(TMFrame& frame);
void EditStatusBarOptions(TMFrame& frame);
// For a chart, a quote table or an option board.
void EditViewOptions(TMFrame& frame, const TMultiViewChild& view);

}  // namespace vexa
