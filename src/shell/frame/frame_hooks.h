// Where features plug into the main frame. A collaborator adds its steps in its constructor.
#pragma once

#include <cstdint>
#include <optional>

#include "marketdata/market/quote_notice.h"
#include "shell/frame/step_list.h"

namespace vexa {

enum class BlockId : uint16_t;
enum class ChartCycle : uint8_t;
enum class ViewType : uint16_t;
struct IDS;
struct QuoteRecord;
struct ViewNotice;
class WantedStocks;

// After a login that went through, with the markets and the blocks loaded, but no page yet.
enum class CreationStage { kMenus, kRealTimeLogin, kTradeWindow, kBars, kAlarms, kLast };

// Only a frame whose creation has finished runs these, so they save nothing that was never read.
// What they leave is released when the frame is destroyed, the markets last.
enum class CloseStage { kTimers, kTrading, kLinks, kToolWindows, kSettings, kAlarms };

// The views have heard of the quote by then.
enum class QuoteStage { kStops, kOrderPrice, kAlarms, kHistory, kStatusBar, kQuoteBoard, kLast };

enum class SecondStage { kTradeWindow, kClock, kLinks, kViews, kTrading };

struct QuoteUpdate {
  STKPTR stock;
  QuoteChanges changes;
  const IDS& name;
  const QuoteRecord& quote;
  // Only the previous day's figures, the open or the limits have arrived: no stop is touched off.
  bool static_record;
};

struct FrameHooks {
  StepList<CreationStage> creation;
  // The page window has been made, and is about to be given its first page.
  Listeners<> page_window_made;
  StepList<CloseStage> closing;
  // With the count of seconds since the creation.
  StepList<SecondStage, uint32_t> each_second;

  // Synchronous and never coalesced. A listener allocates nothing and paints nothing.
  StepList<QuoteStage, const QuoteUpdate&> quote;
  // What the quotes have changed is to be shown.
  Listeners<> batch_end;
  // Midnight has passed in Beijing. The subscriptions are refreshed afterwards.
  Listeners<> new_day;
  // Whoever needs live quotes, other than the views.
  Listeners<WantedStocks&> subscription_sources;

  // With the market's index, or kNoMarket for all. Until new ones come, there is no price to show.
  Listeners<uint8_t> quotes_cleared;
  // A market's name table was replaced. Before the blocks are rebuilt, note by name what is held
  // by position; afterwards, find it again. The subscriptions are refreshed at the end.
  Listeners<uint8_t> before_blocks_rebuilt;
  Listeners<uint8_t> after_blocks_rebuilt;

  // The theme has been loaded again and the views are restyled.
  Listeners<> style_changed;
  Listeners<> skin_changed;
  // The settings dialog was closed with OK. The subscriptions are refreshed afterwards.
  Listeners<> settings_changed;
  Listeners<> resized;
  // Also once at the creation. Whoever shows a hot key writes it anew.
  Listeners<> hot_keys_changed;

  // What the page and its views ask of the frame; see ViewHost.
  Listeners<const ViewNotice&> before_views_notified;
  Listeners<ViewType> show_view_commands;
  Listeners<bool> release_period_buttons;
  Listeners<std::optional<ChartCycle>> press_period_button;
  Listeners<int> page_saved_as;
};

}  // namespace vexa
