// One press of a button that trades acts once. This decides, for every such button, what the quick
// presses after it do.
#pragma once

#include <functional>
#include <optional>

#include <QObject>

#include "tradegw/codes.h"

class QAbstractButton;
class QMouseEvent;

namespace vexa {

// What a press would do now. A quick series goes on only while this stays the same.
struct PressMeaning {
  bool operator==(const PressMeaning&) const = default;

  TradeDirection direction = TradeDirection::kBuy;
  bool closes = false;
  bool opens = false;
  // Done with its first press: a quick close, or one that a row has prepared.
  bool only_once = false;
};

class PressRule : public QObject {
 public:
  using Meaning = std::function<PressMeaning()>;

  // Goes with the button. Without a meaning, each press of a series acts.
  explicit PressRule(QAbstractButton& button, Meaning meaning = {});
  void SetMeaning(Meaning meaning) { meaning_ = std::move(meaning); }

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  bool Continues(const QMouseEvent& press) const;
  bool TakePress(const QMouseEvent& press);

  QAbstractButton& button_;
  Meaning meaning_;
  // Of the last press that acted, while the pointer has stayed.
  std::optional<PressMeaning> last_;
  uint64_t pressed_at_ = 0;
  // One of the series may have gone to what lay over the button.
  bool was_covered_ = false;
};

}  // namespace vexa
