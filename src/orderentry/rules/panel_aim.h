// What a press of a panel's buttons closes and opens, and which position it is meant for. The panel
// tells what the user does there and when lots come or go. The trade window's own entry counts as
// one.
#pragma once

#include "orderentry/rules/lot_watch.h"
#include "orderentry/rules/order_road.h"

namespace vexa {

class PanelAim {
 public:
  // What the panel turns to by itself: the next lots, 开仓 or 平仓.
  enum class Turn { kNone, kNextLots, kOpening, kClosing };

  // `code` is the panel's contract. `closes_either`: it has one button that closes both sides.
  PanelAim(LotWatch& lots, const QObject& panel, const ContractCode& code, bool closes_either)
      : lots_(lots), panel_(panel), code_(code), closes_either_(closes_either) {}

  // The position that a row or a label has filled in to close it, until it goes.
  const std::optional<PositionKey>& filled_in() const { return filled_in_; }

  void OnContract(bool is_new);
  void OnVolume();
  // 开仓, 平仓 or 自动, by the user.
  void OnOffset(bool closes);
  void OnFilledIn(const PositionKey& position);
  // He may want to close it. What he was told before counts no more.
  void OnPointedAt(const PositionKey& position);
  // It is marked in the list of positions.
  void OnMarked(const PositionKey& position);
  Turn OnLots(HedgeFlag hedge, bool is_at_closing);
  void OnInputsReset();
  // The position that was filled in counts no more, but the panel stays at 平仓.
  void EndFill() { filled_in_.reset(); }
  void OnDefaults();
  void OnPressed(const QObject& button, const PanelOrder& order, const PressPlan& plan);
  // Where the user has chosen it, or the panel stays there. Answers whether there are lots to
  // close.
  bool ResumeClosing(bool stays);

  PressPlan PlanOf(const QObject& button, const PanelOrder& order) const;
  // What a press is told that only says first that it opens.
  QString OpensNextText(const PanelOrder& order) const;
  // What the button has closed lots of, if it has not been left alone for a second since.
  std::optional<PositionKey> StillCloses(const QObject& button) const;
  // False if the button has come by itself to another position than the user means.
  bool TakePress(const QObject& button, const PanelOrder& order);

 private:
  // What a press has come to. One whose lots were frozen was for closing, too, and one that was
  // told has heard that the next one opens.
  enum class Deed { kClosed, kTurned, kOpened, kTold };
  struct Press {
    const QObject* button = nullptr;
    PositionKey against;
    Deed deed = Deed::kOpened;
    // Of lots on that side, until then.
    int arrivals = 0;
    TimeToSee since = {};
  };
  // What the panel does with the lots on a side: it closes them, opens against them, which the user
  // knows, or has closed them and turned to opening, which he may not have noticed.
  enum class Standing { kCloses, kOpens, kTurned };

  bool IsHeld(PositionDirection side) const { return lots_.OnSide({code_, side}) > 0; }
  // What the user has marked and others have closed. It is told once.
  std::optional<PositionKey> TakeLost();
  std::optional<PositionKey> NextToClose() const;
  bool Stands(const PositionKey& position, Standing standing) const;
  // Of what is held.
  void StandAt(Standing standing);
  void Forget(Standing standing);
  bool SaysFirst(const QObject& button, const PositionKey& against, PressKind kind) const;
  void NotePress(const QObject& button, const PositionKey& against, Deed deed);

  LotWatch& lots_;
  const QObject& panel_;
  const ContractCode& code_;
  bool closes_either_;
  std::optional<PositionKey> filled_in_;
  // The panel's hedge flag has come with lots, and the user has opened nothing with it since.
  bool hedge_ends_ = false;
  // What closing is for, until the user has closed it himself: the position that he has filled in
  // last or, if one button closes both sides, has only marked.
  std::optional<PositionKey> marked_;
  // The user has last chosen 平仓 himself, which is for whatever contract is held.
  bool closes_ = false;
  std::map<PositionKey, Standing> standings_;
  // The last one by contract and side. One that was more than told ends all the others.
  std::map<PositionKey, Press> presses_;
  // How many the book had when the volume was last changed.
  size_t fills_before_volume_ = 0;
};

}  // namespace vexa
