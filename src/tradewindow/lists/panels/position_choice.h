// Which positions 快捷平仓, 快捷反手 and 快捷锁仓 are for: what is selected in the list, or else
// the only position.
#pragma once

#include "tradesession/orders/list_actions.h"
#include "ui/window/time_to_see.h"

namespace vexa {

class PositionChoice {
 public:
  using Positions = std::vector<PositionKey>;

  // What the list has to show as selected, and in the contract of the order entry.
  const Positions& selected() const { return selected_; }
  Positions Traded() const { return TradedOf(held_); }
  Positions TradedOf(Positions positions) const;

  // The contract that the user has chosen last, by a row or in the order entry.
  const ContractCode& Meant() const {
    return presses_.row.instrument_id.empty() ? traded_ : presses_.row.instrument_id;
  }

  // The list shows these as selected.
  void Select(Positions positions) { selected_ = std::move(positions); }
  // By the user, who has chosen that row last.
  void OnRowChosen(const PositionKey& position);
  // The order entry keeps that contract, whatever row is chosen.
  void OnContractKept(const ContractCode& code);
  // The order entry shows that contract. Its position is selected, unless it has several. Answers
  // whether the user has turned to it only now.
  bool OnContractShown(const ContractCode& code);
  // The user chooses or orders what it has kept. Answers whether he has meant another row until
  // then.
  bool OnContractMeant(const ContractCode& code);
  // These are held now. `closes_row`: the user has just closed the row that he had chosen himself.
  // Answers whether others are selected for that.
  bool OnPositionsChanged(const Positions& held, bool closes_row);
  const PositionKey& row() const { return presses_.row; }
  // Whether a fill has taken the selection away from another row, which he may still mean.
  bool IsTakenOver() const { return presses_.is_taken_over; }
  // The user has ordered or held lots in that contract.
  void OnTraded(const ContractCode& code);

  // What a press may be for. It acts on those with lots: of the others the user has still to
  // choose, or to see that they have changed.
  LotCounts Offered(const TradeBook& book) const;
  // Answers what keeps the press from acting on them, if anything does.
  QString OnPressed(const Positions& chosen, QuickAction action);
  // A press that has come too soon for any position. A row that the user has marked since the last
  // one that has acted may still be closed at once.
  void OnHeldBack() {
    if (!presses_.last.empty()) presses_.last_at.Begin();
  }
  void OnActed(const Positions& chosen, QuickAction action);
  // Whether the program has selected them since the user has last pressed.
  bool AreNew(const Positions& chosen) const {
    return !presses_.last.empty() && !std::ranges::includes(presses_.last, chosen);
  }

 private:
  // Since the user has last chosen a position or a contract.
  struct Presses {
    // What the last one that has acted was for, and the contract that a note has named.
    Positions last;
    QuickAction action = QuickAction::kClose;
    ContractCode named;
    // Since any press, and since one that has acted or named a contract. Or since the program has
    // selected others for a row that has gone.
    TimeToSee last_at;
    TimeToSee told_at;
    // That he has chosen, and whether it has gone without him and left only its other side.
    PositionKey row;
    bool has_lost_row = false;
    // The other sides that a 反手 is to bring.
    Positions turned;
    bool is_taken_over = false;
    // In the contract of the order entry. He may mean lots that he has ordered or held there.
    bool has_traded = false;
  };

  void TurnTo(const ContractCode& code);
  void SelectTraded();
  // Whether any of them is in the contract of the row that he has chosen last.
  bool HaveContractOfRow(const Positions& positions) const;
  // Whether that is the other side of the row that has gone without him.
  bool HasLostRow(const PositionKey& chosen) const;
  // Why he may mean another one, if that is so.
  QString WhyNot(const PositionKey& chosen) const;
  // Answers whether he means these.
  bool TakePress(const Positions& chosen, QuickAction action);

  Positions held_;
  // The contract of the order entry.
  ContractCode traded_;
  Positions selected_;
  // Whether the user has selected them himself.
  bool is_chosen_ = false;
  // Since the program has last changed what a press is for.
  TimeToSee changed_;
  Presses presses_;
};

}  // namespace vexa
