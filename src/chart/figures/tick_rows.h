// The rows of the tick list, oldest first: all the trades, or the big ones.
#pragma once

#include <vector>

#include "chart/price_display.h"
#include "core/settings/theme_roles.h"
#include "marketdata/history/data_agent.h"

namespace vexa {

struct TickRow {
  // In the chosen zone.
  int hour = 0;
  int minute = 0;
  int second = 0;
  // The row before has another minute.
  bool new_minute = true;
  QString price;
  ThemeColor price_color = ThemeColor::kLevel;
  // Empty where the instrument has none.
  QString volume;
  QString interest_change;
  QStringView nature;
  // Of the volume and the nature.
  ThemeColor side_color = ThemeColor::kLevel;
};

// Whether the list has the columns of open interest and nature.
bool ListsTickNature(const LoadedStock& stock);

class TickRows {
 public:
  // Below 2 lots, every trade is listed. Update comes next.
  void SetFilter(int big_volume);
  int big_volume() const { return big_volume_; }
  bool filtered() const { return big_volume_ > 1; }

  // Looks only at the ticks that are new, unless the agent has read them afresh. True when the rows
  // that it had are as they were.
  bool Update(AgentId agent);

  int count() const { return count_; }
  // Nothing when the agent has lost that tick since the last Update.
  std::optional<TickRow> At(int position, const PriceDisplay& display) const;

 private:
  size_t IndexOf(int position) const { return filtered() ? big_ticks_[position] : position; }
  void Restart();

  AgentId agent_ = AgentId::kNone;
  uint32_t load_count_ = 0;
  int big_volume_ = 0;
  int count_ = 0;
  size_t examined_ = 0;
  std::vector<size_t> big_ticks_;
};

}  // namespace vexa
