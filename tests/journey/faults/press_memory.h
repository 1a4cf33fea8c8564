// What a trader keeps in mind at the order buttons: when lots last went and who has closed them,
// and what he has last pressed. From that he knows whether the next press may open any.
#pragma once

#include <map>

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
    int lots = 0;
    uint32_t at = 0;
    bool has_closed = false;
    // He was asked to leave the button alone for a moment.
    bool is_told = false;
  };
  enum class Opening { kAtOnce, kPerhaps, kNotYet };

  // So many are held by now.
  void OnLots(const PositionKey& position, int held);
  // Not of a press that has done nothing and left him free to press again.
  void OnPressed(const ShownOrder& order, std::span<const OrderRequest> sent, bool is_told);

  void OnNewChoice() { last_ = {}; }

  // Whether the button opens lots, or first says that it would.
  Opening OpeningBy(const ShownOrder& order) const;
  const Press& last() const { return last_; }

 private:
  struct Lots {
    int held = 0;
    std::optional<uint32_t> gone_at;
    // Null for others.
    const QObject* closed_by = nullptr;
  };

  static bool HaveJustGone(const Lots& lots);

  std::map<PositionKey, Lots> lots_;
  Press last_;
};

}  // namespace vexa
