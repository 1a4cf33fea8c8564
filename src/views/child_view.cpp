/*
 * Gives content views their shared panel fonts, and lets the user put an instrument into a block
 * or step through one. All views read a single set of fonts, which CreateViewFonts overwrites in
 * place, so references from Fonts() see the new ones.
 */
#include "views/child_view.h"

#include <QContextMenuEvent>

#include "marketdata/block/block_group.h"
#include "views/modal_scope.h"
#include "views/panes/multi_view_main.h"
#include "views/records/stored_names.h"
#include "views/user_blocks.h"
#include "views/view_paint.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

ViewFonts& SharedFonts() {
  static ViewFonts fonts;
  return fonts;
}

Font EnlargedFigureFont() {
  const int zoom = view_setting::kPanelZoom.Get();
  return zoom < 1 ? FontOf(ThemeFont::kPanelFigure) : EnlargedFontOf(ThemeFont::kPanelFigure, zoom);
}

STKPTR StepInBlock(BlockId id, STKPTR stock, int step) {
  const BLOCK* block = Blocks().FindBlockById(id);
  if (!block) return stock;
  const auto& items = block->items;
  const auto found = std::ranges::find_if(
      items, [stock](const BLKSTKPTR& item) { return item.ToStkPtr().SameInstrument(stock); });
  if (found == items.end()) return stock;
  // Adding the size keeps the sum from going negative: among 5 items, a step of -1 from index 0
  // gives (0 - 1 + 5) % 5 = 4.
  return items[(found - items.begin() + step + std::ssize(items)) % items.size()].ToStkPtr();
}

}  // namespace

// Each new view rebuilds the fonts for all of them.
TChildView::TChildView(const ViewSetup& setup) : TMultiViewChild(setup) { CreateViewFonts(); }

void TChildView::CreateViewFonts() {
  SharedFonts() = {FontOf(ThemeFont::kPanelTitle), FontOf(ThemeFont::kPanelLabel),
                   FontOf(ThemeFont::kPanelFigure), EnlargedFigureFont()};
}

const ViewFonts& TChildView::Fonts() { return SharedFonts(); }

// An ignored event goes on to the parent widget.
void TChildView::contextMenuEvent(QContextMenuEvent* event) { event->ignore(); }

void ChooseBlockAndAddStock(TMultiViewChild& owner, STKPTR stock) {
  ViewHost& host = owner.page().host();
  const StockText text = StockTextOf(stock);  // A new name table may come behind the dialog.
  std::optional<BlockId> id;
  {
    // The scope closes before the stock is added, so the hot keys are held back just for the
    // dialog.
    const ModalScope modal;
    id = host.ChooseUserBlock(owner);
  }
  const auto found = FindStockByText(text);
  // Nothing is added without a chosen block, or if the text no longer finds an instrument.
  if (id && found) AddStockToBlock(host, *id, *found);
}

STKPTR NextStockInBlock(BlockId block, STKPTR stock) { return StepInBlock(block, stock, +1); }

STKPTR PrevStockInBlock(BlockId block, STKPTR stock) { return StepInBlock(block, stock, -1); }

}  // namespace vexa
