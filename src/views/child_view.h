// The base of every view with content. Each brings its own pop-up menu.
#pragma once

#include "platform/gui/paint/font.h"
#include "views/panes/multi_view_child.h"

namespace vexa {

// The fonts of the information panels, shared by all views.
struct ViewFonts {
  Font title;
  Font label;
  Font figure;
  Font enlarged_figure;
};

class TChildView : public TMultiViewChild {
 public:
  explicit TChildView(const ViewSetup& setup);

  // From the current theme.
  static void CreateViewFonts();
  static const ViewFonts& Fonts();

 protected:
  void contextMenuEvent(QContextMenuEvent* event) override;
};

// Asks for one of the user's blocks, adds the instrument to it and tells every view.
void ChooseBlockAndAddStock(TMultiViewChild& owner, STKPTR stock);

// These wrap around. An instrument that the block lacks comes back as it is.
STKPTR NextStockInBlock(BlockId block, STKPTR stock);
STKPTR PrevStockInBlock(BlockId block, STKPTR stock);

}  // namespace vexa
