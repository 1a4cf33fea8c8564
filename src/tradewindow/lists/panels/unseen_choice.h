// What is selected out of sight is shown first, and the next press acts on it, wherever the list is
// by then.
#pragma once

#include "tradewindow/lists/table/list_view.h"
#include "ui/window/time_to_see.h"

namespace vexa {

template <typename Key>
class UnseenChoice {
 public:
  // Unless one of the rows is in sight, or has been brought there lately.
  void Show(TradeListView& list, const std::vector<int>& rows, const std::vector<Key>& chosen) {
    // Newer rows may push them out again.
    constexpr std::chrono::seconds kTimeToPressAgain{10};
    const bool knows_them = chosen == shown_ && shown_at_.IsRunning(kTimeToPressAgain);
    const auto is_seen = [&list](int row) { return list.IsInSight(row); };
    if (rows.empty() || knows_them || std::ranges::any_of(rows, is_seen)) return;
    list.RevealRow(rows.front());
    shown_ = chosen;
    shown_at_.Begin();
  }
  // So that the user cannot have meant them yet.
  bool HasJustCome() const { return shown_at_.IsRunning(); }

 private:
  std::vector<Key> shown_;
  TimeToSee shown_at_;
};

}  // namespace vexa
