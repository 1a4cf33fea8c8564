// What a press of a button that trades may do. Two questions decide it, for every such button.
//
// Was it made for this button? If not, it does nothing: it was aimed at a box, at a field, or at
// what the button stood for before.
//
// Does it go beyond what was shown? It acts on no other position, and opens no lots that were not
// shown as opened. What it closes is as much as there is by then. A press that goes on with a
// series does what the first one did, as QuickSeries has it.
#pragma once

#include "orderentry/inputs/quick_series.h"

class QAbstractButton;
class QKeyEvent;

namespace vexa {

inline constexpr char kNothingToClose[] = "已无可平，操作未执行";
// But the next press may open.
inline constexpr char kNothingLeft[] = "已无可平，稍停再按才开仓";

struct Opening {
  // What a press would open now, in lots.
  int lots = 0;
  // What the screen has shown it to open.
  int shown = 0;
  // What could be closed of the position.
  int closable = 0;
  // Nor will a later press open any.
  bool only_closes = false;
};

// The positions that a press acts on, each with what it opens against it. Those that have come
// since its series began it leaves alone, and those that have gone keep it from none.
using PressMeaning = std::map<PositionKey, Opening>;

OpeningLimits ShownIn(const PressMeaning& meaning);

struct PressTerms {
  // The positions to act on, and the lots to open at most.
  OpeningLimits limits;
  // Of a close that is repeated.
  std::optional<int> lots = {};
};
// Answers the order that has gone out, if any.
using PressAction = std::function<std::optional<QuickSeries::Order>(const PressTerms&)>;

// For a press of the series that runs. What it is kept from, and an order that has no answer yet,
// are told at its place.
void ActInSeries(QWidget& place, const PressMeaning& now, const OpeningLimits& limits,
                 const PressAction& action);

class PressRule : public QObject {
 public:
  using Meaning = std::function<PressMeaning()>;

  // Goes with the button, and runs the action for each press that may act.
  PressRule(QAbstractButton& button, const TradeSession& session, Meaning meaning,
            PressAction action);

  // By a key that does not need the button's keyboard. Quick presses of it are one series, as those
  // of the button are.
  void PressByKey(const QKeyEvent& key);

  // The program has put the pointer on the button. What is left of the quick clicks that led to it
  // is not meant for the button.
  void OnPointerPutHere();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void OnInputComes(const QInputEvent& input);
  QuickSeries::Start Begin() const;
  // Whether Enter and Space press it. Otherwise it tells why not.
  bool TakesKeys() const;
  // By a button of the mouse or a key. Whether it acts.
  bool TakePress(const QInputEvent& press);
  void OnDisabled();
  void TakeRelease();
  void Act();

  QAbstractButton& button_;
  const TradeSession& session_;
  Meaning meaning_;
  PressAction action_;
  // Before the last key or press did anything.
  std::optional<OpeningLimits> shown_;
  // The press that may act, until it does.
  std::optional<OpeningLimits> pressed_;
  bool pressed_by_key_ = false;
  // Since the Tab key last led here.
  bool was_clicked_ = false;
  // Since then.
  bool was_disabled_ = false;
  std::optional<uint32_t> pointer_put_at_;
};

}  // namespace vexa
