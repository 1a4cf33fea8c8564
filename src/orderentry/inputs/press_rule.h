// One press of a button that trades acts once, and orders what the button stood for when it was
// made, or nothing. This decides it for every such button.
#pragma once

#include <functional>
#include <optional>

#include <QObject>

#include "platform/os/gbk.h"
#include "tradegw/codes.h"

class QAbstractButton;
class QInputEvent;
class QMouseEvent;

namespace vexa {

// What a press would order now. A price that follows the quotes is no part of it.
struct PressMeaning {
  bool operator==(const PressMeaning&) const = default;
  // Whether a quick series may go on with this one, though the contract's lots have changed.
  bool GoesOnFrom(const PressMeaning& last) const;

  // The contract, or the positions with their lots.
  Gbk subject = {};
  TradeDirection direction = TradeDirection::kBuy;
  // In lots.
  int closes = 0;
  int opens = 0;
  // Done with its first press: a quick close, or one that a row has prepared.
  bool only_once = false;
  // Some of the lots that it opens could still be closed a moment ago.
  bool has_just_turned = false;
};

class PressRule : public QObject {
 public:
  using Meaning = std::function<PressMeaning()>;

  // Goes with the button. Without a meaning, each press of a series acts.
  explicit PressRule(QAbstractButton& button, Meaning meaning = {});
  void SetMeaning(Meaning meaning) { meaning_ = std::move(meaning); }

  // The program has put the pointer on the button. What is left of the quick series that led to it
  // is not meant for the button.
  void OnPointerPutHere();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  PressMeaning MeaningNow() const { return meaning_ ? meaning_() : PressMeaning(); }
  void OnInputComes(const QMouseEvent* press);
  bool Continues(const QInputEvent& press) const;
  bool IsUnseen(const PressMeaning& now) const;
  // By a button of the mouse or a key. Whether it acts.
  bool TakePress(const QInputEvent& press);
  void TakeRelease();

  QAbstractButton& button_;
  Meaning meaning_;
  // Before the last key or press did anything.
  std::optional<PressMeaning> shown_;
  // Of the press that is held.
  std::optional<PressMeaning> held_;
  // Of the last press that acted, while the pointer has stayed.
  std::optional<PressMeaning> last_;
  std::optional<uint64_t> pressed_at_;
  // One of the series may have gone to what lay over the button.
  bool was_covered_ = false;
  std::optional<uint32_t> pointer_put_at_;
};

}  // namespace vexa
