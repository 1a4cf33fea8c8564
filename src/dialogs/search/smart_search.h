// What the keyboard search finds for a few typed characters. It has no widgets.
#pragma once

#include <variant>
#include <vector>

#include "core/keys/commands.h"
#include "dialogs/search/stock_matcher.h"

namespace vexa {

class TMarketData;

struct CommandHit {
  Command command;
};
struct FormulaHit {
  int number;
};
struct PageHit {
  // In the page table.
  int position;
};
// An instrument is a copy of its record, as the tables may change while the hit is shown.
using SmartHit = std::variant<CommandHit, IDS, FormulaHit, PageHit>;

class SmartSearch {
 public:
  SmartSearch();

  // Commands, then formulas, pages and instruments. Futures come before other instruments, and an
  // exact code before the rest.
  const std::vector<SmartHit>& Search(GbkView typed);
  const std::vector<SmartHit>& hits() const { return hits_; }

 private:
  void MatchCommands(GbkView typed);
  void MatchFormulas(GbkView typed);
  void MatchPages(GbkView typed);
  void MatchStocks(GbkView typed);
  void MatchDigitShortcut(GbkView typed);
  void MatchMarket(const TMarketData& market, GbkView typed, GbkView with_decade);

  PinyinMatcher pinyin_;
  std::vector<SmartHit> hits_;
  std::vector<const IDS*> stocks_;
  size_t exact_count_ = 0;
};

}  // namespace vexa
