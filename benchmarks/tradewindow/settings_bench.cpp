// How the cost of the trade settings dialog grows with the broker's contracts. No stop is watched
// while it works.
#include "benchmarks/support/ratio.h"
#include "platform/os/format.h"
#include "support/marketdata/test_store.h"
#include "support/platform/scripted_prompts.h"
#include "support/tradesession/hand_session.h"
#include "support/tradewindow/settings_user.h"
#include "tradesession/sheets/product_sheet.h"
#include "ui/style/xp_style.h"

namespace vexa {
namespace {

constexpr int kSettingsProducts = 200;

// "ab1003" is the fourth contract of its product.
std::vector<BrokerInstrument> MakeListedFutures(int count) {
  // Spreads the contracts evenly over the products: 20'000 give each 100 months, 2000 give 10.
  // `count` must be at least 200, or `months` is zero and the division below fails.
  constexpr int kLetters = 26;
  constexpr int kFirstMonth = 1000;
  const int months = count / kSettingsProducts;
  std::vector<BrokerInstrument> futures(count);
  for (int i = 0; i < count; ++i) {
    // With 100 months, contract 103 is month 3 of product 1, hence "ab1003". The last product,
    // 199, is "hr".
    const int product = i / months;
    futures[i].exchange_id = GbkView("SHFE");
    futures[i].instrument_id = FormatGbk("%c%c%i", 'a' + product / kLetters,
                                         'a' + product % kLetters, kFirstMonth + i % months);
    futures[i].price_tick = 1;
  }
  return futures;
}

TestMarket MarketOfFutures(const std::vector<BrokerInstrument>& futures) {
  std::vector<TestInstrument> quoted;
  for (const BrokerInstrument& future : futures) {
    // The quote code is a running number, "000000" first, unlike the broker's code, which is
    // passed along as the third value.
    quoted.push_back({FormatGbk("%06i", quoted.size()), "合约", future.instrument_id.view()});
  }
  return MakeMarket(market_code::kShfe, "SHFE", MarketKind::kDomesticFutures,
                    {MakeStockType(StockKind::kFuture, "FUTURE")}, std::move(quoted));
}

// The login takes long, so it is made once, and the best of a few rounds counts.
Measurement OpenAndResetAll(int contracts) {
  return [contracts] {
    constexpr int kRounds = 9;
    const std::vector<BrokerInstrument> futures = MakeListedFutures(contracts);
    const TestStore store({MarketOfFutures(futures)});
    ScriptedPrompts prompts;
    HandSession trader;
    trader.LogIn(futures, {});
    ContractTable& table = trader.session().account()->contracts();
    // The ratio means something only if the broker's table really has the asked number of
    // contracts.
    if (std::ssize(table.all()) != contracts) qFatal("contracts are missing");
    TradeListMgr columns;
    InstallXPStyle();

    // Longer than any round, so the first one replaces it.
    std::chrono::duration<double> best = std::chrono::hours(1);
    for (int round = 0; round < kRounds; ++round) {
      // Gives every product a value other than the default before each round, so that the reset
      // always has all of them to change. The check after the clock looks for 1 on the last
      // contract.
      std::ignore = ChangeAllProducts(table, [](auto& all) { all.default_open_volume = 2; });
      prompts.WillAnswer(Answer::kYes);
      const auto start = std::chrono::steady_clock::now();
      // The time covers building and showing the dialog, opening the tab and the reset, but not
      // the dialog's destruction at the end of the round.
      TOptionDlg dialog(nullptr, trader.session(), columns);
      dialog.show();
      DrainEvents();
      OpenSettingsTab(dialog, "默认开仓手数");
      Press(dialog, "XPButton5");
      DrainEvents();
      best = std::min<decltype(best)>(best, std::chrono::steady_clock::now() - start);
      if (table.all().back().default_open_volume != 1) qFatal("nothing was reset");
    }
    return best.count();
  };
}

// Ten times the contracts over the same 200 products, so only the months per product grow.
const Ratio kTradeSettings("trade-settings", 4, OpenAndResetAll(20'000), OpenAndResetAll(2000));

}  // namespace
}  // namespace vexa
