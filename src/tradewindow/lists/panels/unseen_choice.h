// What is selected out of sight is shown first, and the next press acts on it, wherever the list is
// by then.
#pragma once

#include "platform/os/format.h"
#include "tradewindow/lists/table/list_view.h"
#include "ui/window/time_to_see.h"

namespace vexa {

template <typename Key>
class UnseenChoice {
 public:
  // The list has KeyedRows<Key>, and `kind` is what it calls its records.
  UnseenChoice(TradeListView& list, const char* kind) : list_(list), kind_(kind) {}

  // Unless one of them is in sight, or has been brought there lately.
  void Show(const std::vector<Key>& chosen) {
    // Newer rows may push them out again.
    constexpr std::chrono::seconds kTimeToPressAgain{10};
    const std::vector<int> rows = static_cast<KeyedRows<Key>&>(list_.rows()).RowsOf(chosen);
    const bool knows_them = chosen == shown_ && shown_at_.IsRunning(kTimeToPressAgain);
    const auto is_seen = [this](int row) { return list_.IsInSight(row); };
    if (rows.empty() || knows_them || std::ranges::any_of(rows, is_seen)) return;
    list_.RevealRow(rows.front());
    shown_ = chosen;
    shown_at_.Begin();
  }
  // What keeps a press from acting: they have just come, so that the user cannot mean them yet.
  QString Doubt() const {
    if (!shown_at_.IsRunning()) return {};
    return Format("所选%s刚才不在视野内，请核对后再按", kind_);
  }

 private:
  TradeListView& list_;
  const char* kind_;
  std::vector<Key> shown_;
  TimeToSee shown_at_;
};

}  // namespace vexa
