// What a press of a button that trades may do. Two questions decide it, for every such button.
//
// Was it made for this button? If not, it does nothing: it was aimed at a box, at a field, or at
// what the button stood for before.
//
// Does it go beyond what was shown? It acts on no other position, does not repeat what is done
// once, and opens no lots that were not shown as opened. What it closes is as much as there is by
// then.
#pragma once

#include <functional>
#include <map>
#include <optional>

#include <QObject>

#include "tradesession/orders/opening_limits.h"

class QAbstractButton;
class QInputEvent;
class QWidget;

namespace vexa {

struct Opening {
  // What a press would open now, in lots.
  int lots = 0;
  // What the screen has shown it to open.
  int shown = 0;
};

// The positions that a press acts on, each with what it opens against it. Those that have come
// since its quick series began it leaves alone, and those that have gone keep it from none.
using PressMeaning = std::map<PositionKey, Opening>;

OpeningLimits ShownIn(const PressMeaning& meaning);
// Says at its place how many lots the limits keep a press from opening.
void TellOfLimits(QWidget& place, const PressMeaning& meaning, const OpeningLimits& limits);

class PressRule : public QObject {
 public:
  using Meaning = std::function<PressMeaning()>;
  // Acts on the positions that are named, and opens no more than that. True when it has done what
  // the rest of a quick series must not repeat.
  using Action = std::function<bool(const OpeningLimits&)>;

  // Goes with the button, and runs the action for each press that may act.
  PressRule(QAbstractButton& button, Meaning meaning, Action action);

  // The program has put the pointer on the button. What is left of the quick series that led to it
  // is not meant for the button.
  void OnPointerPutHere();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  struct Series {
    // As its first press found them.
    OpeningLimits limits;
    bool is_done = false;
  };

  void OnInputComes(const QInputEvent& input);
  void EndSeries();
  bool Continues(const QInputEvent& press) const;
  void BeginSeries(const OpeningLimits& now);
  // By a button of the mouse or a key. Whether it acts.
  bool TakePress(const QInputEvent& press);
  void OnDisabled();
  void TakeRelease();
  void Act();

  QAbstractButton& button_;
  Meaning meaning_;
  Action action_;
  // Before the last key or press did anything.
  std::optional<OpeningLimits> shown_;
  // Of quick presses; those of the mouse while it has stayed. Nothing if it was not made for the
  // button.
  std::optional<Series> series_;
  // Why not, unless the user cannot have meant the button.
  QString void_because_;
  // The press that may act, until it does.
  std::optional<OpeningLimits> pressed_;
  // Since then.
  bool was_disabled_ = false;
  std::optional<uint64_t> pressed_at_;
  bool pressed_by_key_ = false;
  std::optional<uint32_t> pointer_put_at_;
};

}  // namespace vexa
