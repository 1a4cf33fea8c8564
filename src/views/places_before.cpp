#include "views/places_before.h"

#include <algorithm>

#include "platform/os/clock.h"
#include "ui/window/time_to_see.h"

namespace vexa {

bool PlacesBefore::Move::IsSeen() const { return TickCount() - tick >= TimeToSee::kLength.count(); }

void PlacesBefore::Keep(std::vector<Place> places) {
  std::erase_if(moves_, std::mem_fn(&Move::IsSeen));
  moves_.push_back({TickCount(), std::move(places)});
}

STKPTR PlacesBefore::Aimed(QPoint point, STKPTR now) const {
  const auto unseen = std::ranges::find_if_not(moves_, &Move::IsSeen);
  if (unseen == moves_.end()) return now;
  const auto place = std::ranges::find_if(
      unseen->places_before, [point](const Place& before) { return before.rect.Contains(point); });
  return place == unseen->places_before.end() ? STKPTR() : place->stock;
}

}  // namespace vexa
