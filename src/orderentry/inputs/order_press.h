// A press of a button that trades. It acts if it was made for that button, and for what the button
// stood for when the user took aim. What it then closes and opens is not decided here.
#pragma once

#include <functional>
#include <optional>

#include <QObject>

#include "tradesession/context/position_key.h"

class QAbstractButton;
class QInputEvent;
class QKeyEvent;

namespace vexa {

class TradeSession;

class OrderPress : public QObject {
 public:
  // The positions that a press is for, with their lots. It still applies while one of them does.
  using Target = std::function<LotCounts()>;
  // Is given what the press met. Lots may have come and gone since.
  using Action = std::function<void(const LotCounts& met)>;

  // Goes with the button, and runs the action for each press that may act.
  OrderPress(QAbstractButton& button, const TradeSession& session, Target target, Action action);

  // By a key that does not need the button's keyboard.
  void PressByKey(const QKeyEvent& key);
  // The program has put the pointer on the button. What is left of the quick clicks that led to it
  // is not meant for the button.
  void OnPointerPutHere();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void OnInputComes(const QInputEvent& input);
  // Whether Enter and Space press it. Otherwise it tells why not.
  bool TakesKeys() const;
  // By a button of the mouse or a key. Whether it may act.
  bool TakePress(const QInputEvent& press);
  bool IsMeantForButton(const QInputEvent& press) const;
  bool IsUncovered(const QInputEvent& press) const;
  void OnDisabled();
  void TakeRelease();
  void Act();
  // In a moment, if the broker has not answered by then.
  void TellOfWait(const LotCounts& met) const;

  QAbstractButton& button_;
  const TradeSession& session_;
  Target target_;
  Action action_;
  // Before the last key or press did anything.
  std::optional<LotCounts> shown_;
  // The press that may act, until it does.
  std::optional<LotCounts> pressed_;
  bool pressed_by_key_ = false;
  // The button has had this press, and the one before it.
  bool has_click_ = false;
  bool has_first_click_ = false;
  uint64_t last_input_at_ = 0;
  // Once a key has led here, until the user clicks or turns to something else.
  bool takes_keys_ = false;
  // Since the press.
  bool was_disabled_ = false;
  std::optional<uint32_t> pointer_put_at_;
};

}  // namespace vexa
