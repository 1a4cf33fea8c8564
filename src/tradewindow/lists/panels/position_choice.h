// Which positions a press of 快捷平仓, 快捷反手 or 快捷锁仓 is for: those that the list showed as
// selected when the user took aim, or the only one that it showed.
#pragma once

#include <set>

#include "orderentry/inputs/press_rule.h"
#include "orderentry/inputs/seen_lots.h"
#include "tradesession/orders/list_actions.h"
#include "tradewindow/trade_desk.h"

namespace vexa {

class PositionChoice : private SessionWatcher {
 public:
  using Positions = std::vector<PositionKey>;

  explicit PositionChoice(TradeSession& session) : SessionWatcher(session), session_(session) {}

  // What the list has to show as selected.
  const Positions& selected() const { return selected_; }
  // Those in the contract of the order entry.
  Positions TradedOf(Positions positions) const;
  Positions Traded() const { return TradedOf(Held()); }

  // The list shows these as selected.
  void Select(Positions positions);
  // The user has chosen it in the list.
  void OnRowChosen(const PositionKey& position);
  // That has been sent for them. What a 反手 opens is selected once it has taken their place.
  void OnActed(QuickAction action, const Positions& chosen);
  // The order entry shows that contract, or positions have come or gone. If that is new or had none
  // before, its position is selected, unless it has several. They answer whether that is so.
  bool OnContractShown(const ContractCode& code, bool is_typed);
  bool OnPositionsChanged();

  // What a press may be for: the selected positions, or else all that the user has seen. That
  // includes those that have just gone, and not those that have just come, unless there was none
  // before.
  std::set<PositionKey> Offered() const;
  PressMeaning MeaningOf(QuickAction action, const std::set<PositionKey>& offered) const;
  // Those of the offered that it acts on. None if the user has to say which.
  Positions ChosenOf(const OpeningLimits& offered) const;
  // What keeps it from acting on them, if anything does.
  QString DoubtAbout(const Positions& chosen, const QString& action);

 private:
  // The user may mean other positions than a press would act on. He is told so once, and has the
  // time to read it.
  class Doubt {
   public:
    void Begin(std::chrono::milliseconds length);
    bool IsRunning() const { return since_.IsRunning(length_); }
    bool IsUntold() const;
    void OnTold(std::chrono::milliseconds time_left);

   private:
    TimeToSee since_;
    std::chrono::milliseconds length_{};
  };

  void OnAccountOpened() override;
  void OnOrderByHand(GbkView code, OffsetFlag offset) override;
  Positions Held() const;
  bool HasGone(const PositionKey& position) const;
  // As the user has last had the time to see it.
  Positions SeenSelection() const { return reselected_.IsRunning() ? Positions() : selected_; }
  // If there were any. Nothing is chosen now.
  void NoteGone(const Positions& chosen);
  void SelectTraded(bool is_new);
  // Answers whether it has.
  bool SelectTurned();

  TradeSession& session_;
  SeenLots seen_lots_{session_};
  // The contract of the order entry.
  ContractCode traded_;
  // All positions, before they change.
  Positions held_;
  Positions selected_;
  // The contract that is typed may only be the beginning of another one.
  Positions selected_before_typing_;
  // The other sides of those that the user has turned.
  Positions turned_;
  // By the program.
  TimeToSee reselected_;
  // What he had chosen until it went.
  Positions gone_;
  Doubt means_gone_;
  // Lots in that contract, of which none have come.
  Doubt means_ordered_;
};

}  // namespace vexa
