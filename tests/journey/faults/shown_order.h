// What the screen says that a button will do, read from the controls around it as a trader reads
// them, and what a press of it may and must come to.
#pragma once

#include <climits>
#include <optional>
#include <span>

#include <QString>

#include "platform/os/clock.h"
#include "tradegw/requests.h"
#include "tradesession/context/position_key.h"

class QAbstractButton;
class QObject;
class QWidget;

namespace vexa {

struct ShownOrder {
  // The ladder does as 自动 does, whatever orders hold.
  // One that sweeps closes both sides.
  enum class Deed { kOpens, kCloses, kAuto, kLadder, kReverses, kLocks, kSweeps };
  struct Bounds {
    int least = 0;
    int most = 0;
  };

  // What there is to close, and what comes to be opened with it.
  int Closes() const;
  int Opens() const;
  // By the lots that the press meets.
  void SettleBounds();
  void MayDoLess() { closes.least = opens.least = 0; }
  // What is wrong with these orders, which one press has sent, if anything is.
  const char* FaultOf(std::span<const OrderRequest> sent) const;
  QString Text() const;
  // That it closes, or opens against.
  PositionKey position() const;

  const QObject* button = nullptr;
  // Around the button.
  const QObject* entry = nullptr;
  uint32_t pressed_at = TickCount();
  QString contract;
  // 平仓 of 三键下单 names none. Its price tells, or what it has just closed.
  std::optional<TradeDirection> side;
  // That button has just been pressed for the same side. It is for no other yet.
  bool goes_on = false;
  Deed deed = Deed::kOpens;
  // An opening one of 三键下单 that is aimed at lots of the other side.
  bool locks = false;
  // One that opens there has yet to fill.
  bool is_under_way = false;
  // A question comes before it.
  bool is_asked = false;
  // The quick buttons go by what is held, and not by a volume.
  int lots = INT_MAX;
  // A quick close shows none, and a screen that stands still an old one.
  std::optional<double> price;
  // Of the position.
  int held = 0;
  int closable = 0;
  // On its other side, which a lock fills up.
  int locked = 0;
  // Before the press. It opens no more.
  int opens_shown = 0;
  Bounds closes;
  Bounds opens;
  // Nothing keeps the press from reaching the button.
  bool arrives = false;
};

ShownOrder ReadShownOrder(const QAbstractButton& button);
// The panel that the button belongs to, or the classic entry.
const QWidget& EntryAround(const QWidget& button);

}  // namespace vexa
