// The trade window's place, as Consign.ini keeps it.
#pragma once

#include <optional>

#include <QRect>

#include "platform/os/files/path.h"
#include "tradesession/settings/trade_settings.h"

namespace vexa {

// The user folder's own: the saved logins, and the height with which the window starts.
Path SharedConsignFile();

int StoredDockedHeight(const Path& file, int fallback);
// The stored place, unless that is too small or all but outside the frame: then one in its middle.
QRect StoredFloatPlace(const Path& file, QSize frame, int docked_height);

struct StoredTradeLayout {
  [[nodiscard]] bool Save() const;

  // The account's.
  Path file;
  TradeSettings settings;
  // Without one the height is stored.
  std::optional<QRect> float_place;
  int docked_height = 0;
};

}  // namespace vexa
