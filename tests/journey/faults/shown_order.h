// What the screen says that a button will order, read from the controls around it as a trader reads
// them, and what a press must come to: all that there is to close by then, and no more opened than
// was shown.
#pragma once

#include <optional>
#include <span>

#include <QString>

#include "tradegw/requests.h"

class QAbstractButton;
class QWidget;

namespace vexa {

struct ShownOrder {
  // The quick buttons go by what is held, and not by a volume.
  enum class Takes { kItsLots, kAllToClose, kAllToReverse, kAllToLock };

  int LotsOpened() const;
  // As it was shown before the press.
  int LotsItMayOpen() const { return adds ? lots : LotsOpened(); }
  int LotsDue() const;
  // Whether these orders, which one press has sent, are together what it must come to.
  bool Covers(std::span<const OrderRequest> sent) const;
  QString Text() const;

  QString contract;
  // 平仓 names none, and closes the only one that is held.
  std::optional<TradeDirection> side;
  bool goes_by_lots = false;
  // Neither where the panel decides by what is held.
  std::optional<bool> closes;
  // It opens against lots of the other side, as long as there are any.
  bool locks = false;
  // With lots on its own side, too, it is not aimed at those of the other.
  bool adds = false;
  int lots = 0;
  Takes takes = Takes::kItsLots;
  // Of what it closes or locks, when the button is let go.
  int held = 0;
  int closable = 0;
  // As many as it was shown to open before the first press of a quick series.
  int may_open = INT_MAX;
  // A quick close shows none, and a screen that stands still an old one.
  std::optional<double> price;
  // When the link breaks at the first of two orders, or that is refused, the second is not sent.
  bool may_end_early = false;
  // Then the rest of its series closes as well, and opens nothing.
  bool has_closed = false;
  // Others have just closed what it was to close.
  bool has_lost_lots = false;
  // Nothing keeps the press from reaching the button, and the button from ordering.
  bool must_act = false;
};

ShownOrder ReadShownOrder(const QAbstractButton& button);
// The panel that the button belongs to, or the classic entry.
const QWidget& EntryAround(const QWidget& button);

}  // namespace vexa
