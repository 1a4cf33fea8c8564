// What the screen says that a button will order, read from the controls around it as a trader reads
// them.
#pragma once

#include <optional>
#include <span>

#include <QString>

#include "tradegw/requests.h"

class QAbstractButton;
class QWidget;

namespace vexa {

struct ShownOrder {
  // Whether these orders, which one press has sent, are together what was shown.
  bool Covers(std::span<const OrderRequest> sent) const;
  QString Text() const;

  QString contract;
  // 平仓 names no side.
  std::optional<TradeDirection> side;
  // Neither where the panel decides by what is held.
  std::optional<bool> closes;
  int lots = 0;
  // A quick close shows none, and a screen that stands still an old one.
  std::optional<double> price;
  // When the link breaks at the first of two orders, or that is refused, the second is not sent.
  bool may_end_early = false;
};

ShownOrder ReadShownOrder(const QAbstractButton& button);
// The panel that the button belongs to, or the classic entry.
const QWidget& EntryAround(const QWidget& button);

}  // namespace vexa
