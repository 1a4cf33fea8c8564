// Back to what a pane showed before, or to where the user was led from.
//
// A look at an index or a share is one for all linked charts, and ends in all of them first.
#pragma once

namespace vexa {

class TMultiViewChild;
class TMultiViewMain;

// For Msg::kGoBack. A list then stands on what is chosen.
void GoBack(TMultiViewChild& view);

// Ends the look in all linked charts, and in `also`. False if there was none.
bool EndLooks(TMultiViewMain& page, const TMultiViewChild* also = nullptr);
// What the user has chosen in a list during a look is what they will go back to.
void ChooseUnderLooks(TMultiViewMain& page);
// The user has come to this view. A look that it does not show is over for the order entry.
void EndLookUnlessIn(TMultiViewChild& view);

// The user has turned from the minutes of one of their days to another contract, or asks for them.
void BringKLinesBack(TMultiViewChild& view);

}  // namespace vexa
