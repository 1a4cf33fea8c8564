// What a trader keeps in mind at the order buttons: which lots others have just closed, against
// which he has opened, and what he has last pressed. From that he knows whether the next press may
// open any.
#pragma once

#include <map>
#include <set>

#include "journey/faults/shown_order.h"

namespace vexa {

class PressMemory {
 public:
  struct Press {
    // Whether it was for what that order is for.
    bool IsLike(const ShownOrder& order) const {
      return button == order.button && position == order.position();
    }

    const QObject* button = nullptr;
    PositionKey position;
    uint32_t at = 0;
    bool has_closed = false;
    bool has_opened = false;
    // Orders held the lots.
    bool was_frozen = false;
    // He was asked to leave the button alone for a moment.
    bool is_told = false;
    // He has gone on to another button, without an answer.
    bool may_be_over = false;
  };
  enum class Opening { kAtOnce, kPerhaps, kNotYet };
  // Instead of an order: that the next press opens, or that orders hold the lots.
  enum class Told { kNothing, kOpensNext, kLotsAreHeld };

  // So many are held by now. After a broken link he does not know who has closed the others.
  enum class Closer { kHimself, kOthers, kUnknown };
  void OnLots(const PositionKey& position, int held, Closer closer);
  // Not of a press that has done nothing and left him free to press again.
  void OnPressed(const ShownOrder& order, std::span<const OrderRequest> sent, Told told);
  // It may have left, and then he has agreed to what it opens.
  void OnUnanswered(const ShownOrder& order) {
    if (order.held > 0) known_.insert({order.entry, order.position()});
    Press& last = last_[order.entry];
    last.may_be_over |= last.button != order.button;
  }
  // In that entry he has chosen to open, or whether it opens.
  void OnNewChoice(const QObject& entry, const std::set<PositionKey>& held);
  // At another contract, or at a row that may have been chosen before. The terminal tells him anew.
  void OnNewAim() { new_aim_at_ = TickCount(); }
  // The entry has been given another contract or a position.
  void Forget(const QObject& entry);

  // Whether the button opens lots, or first says that it would.
  Opening OpeningBy(const ShownOrder& order) const;
  // In that entry.
  Press LastIn(const QObject* entry) const {
    const auto last = last_.find(entry);
    return last == last_.end() ? Press() : last->second;
  }

 private:
  struct Lots {
    int held = 0;
    std::optional<uint32_t> gone_at;
    // By others.
    std::optional<uint32_t> taken_at;
    std::optional<uint32_t> missed_at;
    // By his own 全平 elsewhere. A button that only opens takes it that he knows.
    std::optional<uint32_t> swept_at;
    // Where he has last closed some.
    const QObject* closed_in = nullptr;
    uint32_t closed_at = 0;
  };
  // That the button opens against such lots, or that there are none.
  struct Warning {
    const QObject* button = nullptr;
    uint32_t at = 0;
    // There were none, and these have come since.
    bool is_outdated = false;
  };

  std::map<PositionKey, Lots> lots_;
  std::map<std::pair<const QObject*, PositionKey>, Warning> warnings_;
  // By the entry that has opened against them.
  std::set<std::pair<const QObject*, PositionKey>> known_;
  std::map<const QObject*, Press> last_;
  uint32_t new_aim_at_ = 0;
};

}  // namespace vexa
