// What a press of an order button closes and what it opens.
#pragma once

#include <algorithm>

namespace vexa {

// Why a press has closed and opened nothing.
inline constexpr char kHasChangedText[] = "合约或开平已变，操作未执行";
inline constexpr char kLotsAreFrozenText[] = "持仓已被平仓挂单冻结，撤单后才能平仓";
inline constexpr char kCloseUnansweredText[] = "平仓委托已发出，等待柜台应答";
inline constexpr char kNoneToCloseText[] = "已无可平，操作未执行";
inline constexpr char kChooseOpeningText[] = "已无可平，开仓请先选择“开仓”";
inline constexpr char kOpensNextText[] = "已无可平，稍停再按才开仓";

// Why it has closed less.
inline constexpr char kLotsAreKeptText[] = "另有 %d 手的平仓委托还未成交，没有重复平仓。";

// Of the position that the order stands against.
struct LotsHeld {
  // Of so many to close, those that orders hold.
  constexpr int KeptOf(int volume) const {
    return std::clamp(volume - closable, 0, held - closable);
  }

  int held = 0;
  int closable = 0;
  // Closes of it have left, and the broker has not answered them all.
  bool awaits_answer = false;
};

enum class PressKind {
  // 平仓 closes what there is, and never opens.
  kClose,
  // 自动 closes what there is and opens the rest, but nothing while orders hold some of the lots.
  kAuto,
  // The ladder does so whatever orders hold.
  kCloseAndOpen,
  kOpen,
  // 锁仓 names the lots that it opens against.
  kLock,
};

constexpr bool OnlyOpens(PressKind kind) {
  return kind == PressKind::kOpen || kind == PressKind::kLock;
}

struct PressPlan {
  int closes = 0;
  int opens = 0;
  // It would open, and only says so. A plan without any of the three has found nothing to close.
  bool says_first = false;
  // The question has to tell what it opens against, or that what the user may mean has gone.
  int held_against = 0;
  bool has_lost_lots = false;
  // More lots are to be closed than there have been since the volume was typed.
  bool is_short = false;
};

// `most`: the lots that the volume may have been typed for. Only who closes them all turns the
// position. `says_first`: the user may not know that the press would open.
constexpr PressPlan PlanPress(PressKind kind, int volume, const LotsHeld& lots, int most,
                              bool says_first) {
  const int closes = OnlyOpens(kind) ? 0 : std::min(volume, lots.closable);
  const bool is_held_back = kind == PressKind::kAuto
                                ? lots.closable < lots.held
                                : kind == PressKind::kCloseAndOpen && lots.awaits_answer;
  if (kind == PressKind::kClose || is_held_back) return {closes};
  if (closes == 0 && says_first) return {.says_first = true};
  return {closes, closes == 0 || closes >= most ? volume - closes : 0};
}

}  // namespace vexa
