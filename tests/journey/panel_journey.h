// The information panel beside the intraday chart of the whole terminal.
#pragma once

#include <QWheelEvent>
#include <QWindow>

#include "chart/panel/info_panel.h"
#include "chart/panel/panel_tabs.h"
#include "chart/panel/quote_block.h"
#include "chart/panel/tick_list.h"
#include "journey/trend_journey.h"
#include "support/gui/modal_script.h"

namespace vexa {

class PanelJourney : public TrendJourney {
 protected:
  inline static const SimStock kComexGold = {market_code::kComex, "GC04"};

  InfoPanel& panel() { return chart().panel(); }
  QuoteBlock& block() { return panel().quote_block(); }
  TickList& ticks() { return panel().tick_list(); }
  TickRow NewestTick() { return ticks().TickAt(ticks().RowCount() - 1).value_or(TickRow()); }

  [[nodiscard]] bool Show(const SimStock& stock) {
    return Open(stock) && WaitUntil([&] { return !FindPendingRequest(FrameType::kTickHistory); });
  }

  // The first instrument that suits.
  static SimStock FindListed(const std::function<bool(STKPTR)>& suits) {
    for (const auto& market : MarketTable()) {
      for (const IDS& name : market->instruments()) {
        if (suits(STKPTR::FromNameRecord(&name))) return {market->code(), name.code.view()};
      }
    }
    return {};
  }

  // The value beside a label of the quote block.
  QString Item(const QString& label) {
    const auto& texts = block().shown().texts;
    const auto found = std::ranges::find(texts, label, &QuoteLayout::Text::text);
    if (found == texts.end()) return {};
    const QuoteLayout::Text* nearest = nullptr;
    for (const QuoteLayout::Text& text : texts) {
      const bool beside = text.rect.left > found->rect.left &&
                          std::abs(text.rect.Center().y() - found->rect.Center().y()) < 3;
      if (beside && (!nearest || text.rect.left < nearest->rect.left)) nearest = &text;
    }
    return nearest ? nearest->text : QString();
  }

  QPoint Zone(int zone) { return block().shown().zones[zone].rect.Center(); }

  void ClickTab(PanelTab tab) {
    PanelTabs& tabs = panel().tabs();
    Click(tabs, tabs.GetItemRect(tabs.IndexOf(tab)).Center());
    ASSERT_EQ(panel().tab(), tab);
  }

  std::vector<SimTrade> TradesOf(const SimStock& stock) {
    return simulator_.With([&](Simulator& simulator) {
      return simulator.world().FindMarket(stock.market_code)->Find(stock.code)->trades();
    });
  }
};

}  // namespace vexa
