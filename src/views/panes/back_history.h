// What a pane showed before, newest last. It keeps one record of each kind of view.
#pragma once

#include <vector>

#include "views/records/view_attr.h"

namespace vexa {

// An index, a share or the like: it empties the order entry.
bool IsOnlyWatched(STKPTR stock);

// At such a thing, where no list has led to it. The user then goes back to what he had.
bool IsLook(const VIEW_ATTR_15& attr);

// Whether the two differ only in what they show. A look takes the place of looks alone.
bool IsSameKind(const VIEW_ATTR_15& one, const VIEW_ATTR_15& other);

class BackHistory {
 public:
  const std::vector<VIEW_ATTR_15>& records() const { return records_; }
  std::vector<VIEW_ATTR_15>& records() { return records_; }
  // Null when there is none.
  const VIEW_ATTR_15* NewestOfType(ViewType type) const;
  // What a look has covered. Null when `shown` is none, or when the pane began with it.
  VIEW_ATTR_15* CoveredBy(const VIEW_ATTR_15& shown);

  // The record takes the place of the newest of its kind, but a table at the very start stays. An
  // empty pane is nothing to go back to.
  void Remember(const VIEW_ATTR_15& attr);
  void TrimEnd(size_t count);
  // Drops the newest record, which was gone back to. A table at the very start stays.
  void TrimAfterGoingBack();

 private:
  std::vector<VIEW_ATTR_15> records_;
};

}  // namespace vexa
