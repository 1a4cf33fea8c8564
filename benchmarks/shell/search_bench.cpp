// The slowest key press of the keyboard search, from the key to the painted list.
#include <random>

#include <QApplication>
#include <QKeyEvent>

#include "benchmarks/shell/quote_table_bench.h"
#include "benchmarks/support/ratio.h"
#include "dialogs/search/smart_keyboard.h"
#include "platform/os/format.h"
#include "support/marketdata/test_store.h"
#include "support/ui/user.h"
#include "ui/controls/edits/xp_edit.h"

namespace vexa {
namespace {

constexpr int kFutures = 15'000;
constexpr int kShares = 5'000;
// Gives 15000 / 250 = 60 products, each with a name and a two-letter code of its own.
constexpr int kContractsPerProduct = 250;
constexpr StockKind kShare{20};

// The last key of each is timed. Few hits cost most: many end the search early.
constexpr const char* kTypedTexts[] = {"h", "ht", "zgyh", "cu27", "SR705", "600519", "vvvv"};

// Of the common characters, which have initials.
Gbk RandomName(std::mt19937& random, int characters) {
  // Each character is two bytes, the lead from 0xB0 to 0xD6 and the trail from 0xA1 to 0xFE.
  constexpr int kFirstLead = 0xB0, kLeads = 39, kFirstTrail = 0xA1, kTrails = 94;
  std::string bytes;
  for (int i = 0; i < characters; ++i) {
    bytes += static_cast<char>(kFirstLead + random() % kLeads);
    bytes += static_cast<char>(kFirstTrail + random() % kTrails);
  }
  return Gbk::FromBytes(bytes);
}

// Futures with their options, whose names are the longest, and shares.
std::vector<TestMarket> ManyInstruments() {
  // Has the default seed, so the names are the same in each run and the timings can be compared.
  std::mt19937 random;
  std::vector<TestInstrument> futures;
  std::vector<TestInstrument> shares;
  Gbk product;
  for (int i = 0; i < kFutures; ++i) {
    if (i % kContractsPerProduct == 0) product = RandomName(random, 2);
    // The product's number spells the two letters of its code, the lower digit first: contract
    // 7000 has number 28, which gives c and b, and so cb2705C7000.
    const int number = i / kContractsPerProduct;
    futures.push_back({FormatGbk("%06d", i), FormatGbk("%s2705C%d", product, i),
                       FormatGbk("%c%c2705C%d", 'a' + number % 26, 'a' + number / 26, i)});
  }
  for (int i = 0; i < kShares; ++i) {
    shares.push_back({FormatGbk("60%04d", i), RandomName(random, 4)});
  }
  return {MakeMarket(market_code::kShfe, "SHFE", MarketKind::kDomesticFutures,
                     {MakeStockType(StockKind::kFuture, "METAL")}, futures),
          MakeMarket(market_code::kShse, "SHSE", MarketKind::kDomesticStocks,
                     {MakeStockType(kShare, "A")}, shares)};
}

// Times one key on top of a text that is already there: for cu27 the field is set to cu2 and its
// search is handled off the clock, then the 7 is sent and its events are handled on it.
double TimeLastKey(TXPEdit& edit, const QString& typed) {
  return Timed([&](benchmark::State& state) {
    for (auto _ : state) {
      state.PauseTiming();
      edit.setText(typed.chopped(1));
      // Puts the cursor at the end and drops the selection; the key would otherwise replace the
      // text instead of adding to it.
      edit.end(false);  // It is selected.
      QApplication::processEvents();
      state.ResumeTiming();
      QKeyEvent key(QEvent::KeyPress, typed.back().toUpper().unicode(), {}, typed.back());
      QApplication::sendEvent(&edit, &key);
      QApplication::processEvents();
    }
  })();
}

// Returns the worst of the typed texts, not their mean, so one slow kind of search cannot hide
// behind quick ones.
double SlowestKey() {
  const TestStore store(ManyInstruments(), TempHome::Content::kShipped);
  if (GetMarket(0)->stock_count() + GetMarket(1)->stock_count() != kFutures + kShares) {
    qFatal("Not all instruments were loaded.");
  }
  QWidget window;
  ShowActive(window);
  TXPEdit& edit = *TSmartKB::Open(window, {}).findChild<TXPEdit*>();
  double slowest = 0;
  for (const char* typed : kTypedTexts) {
    slowest = std::max(slowest, TimeLastKey(edit, typed));
    // After the last round the field must hold the whole text; if not, the timed key never reached
    // the search.
    if (edit.text() != typed) qFatal("A key was lost.");
  }
  return slowest;
}

const Ratio kSearchKey("search-key", 0.5, SlowestKey, TimeReferenceRepaint);

}  // namespace
}  // namespace vexa
