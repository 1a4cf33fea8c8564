// Keeps the stops of the book's positions within their lots and in their files.
#pragma once

#include <set>

#include "tradesession/book/trade_book.h"
#include "tradesession/context/trade_context.h"
#include "tradesession/contracts/contract_table.h"

namespace vexa {

class StopEdit;

// What is under way, and what nobody would see through if the program died.
struct UnfinishedWork {
  struct Condition {
    int number = 0;
    // For the user.
    QString text;
    // Empty until it has one. The broker may have it all the same.
    OrderName order;
  };

  struct Close {
    int lots = 0;
    // That are to close them.
    std::vector<OrderName> orders;
  };

  // The lots that fired stops have yet to close.
  std::map<PositionKey, Close> stops;
  // Those that have fired and have no order that the broker has told of.
  std::vector<Condition> conditions;
};

class StopStore {
 public:
  StopStore(const TradeContext& context, const ContractTable& contracts, TradeBook& book)
      : context_(context), contracts_(contracts), book_(book) {}
  StopStore(const StopStore&) = delete;
  StopStore& operator=(const StopStore&) = delete;
  ~StopStore();

  // What a new entry gets as its expiry_day, by the account's setting.
  int32_t DefaultExpiryDay() const;
  bool HasAny() const;

  // In the review before the session is armed. An entry that has changed meanwhile stays.
  void RemoveReviewed(const PositionKey& key, const StopOrder& entry);
  void RemoveAllReviewed();

  // The rest is for those who keep the book.

  // For the first positions of a session. `closed` are the lots that fills have closed today.
  void LoadStopOrders(const LotCounts& closed);
  // For later lists, whose positions have taken over the stops of `before`. `closed` are the lots
  // that fills have closed, and that `before` still has.
  void FitToNewPositions(std::span<const InvestorPosition_Lite> before, const LotCounts& closed);
  // Sorts, trims and saves the list.
  void AddStopOrder(InvestorPosition_Lite& position, const StopOrder& setting);
  // With the stops as the user saves them, or as new lots have joined them, while the position
  // still has the old ones. Those without a row, too, are to go if he `removes_all`.
  using StopChange = std::function<void(const InvestorPosition_Lite& position,
                                        const StopOrderPointer& changed, bool removes_all)>;
  void TellOfChanges(StopChange told) { on_change_ = std::move(told); }
  // Of a stop that has fired, for lots that have no order. False if they have another one.
  bool GiveBack(InvestorPosition_Lite& position, const StopOrder& fired);
  // At the login, once its book is there, of those that the last session has left without an order.
  // One that is still in its list fires yet.
  void NameFiredConditions(const std::function<bool(int number)>& is_waiting);
  // For the user, and in the log.
  void NameBareLots(const char* why, const LotCounts& bare) const;
  // Call it once all lots that came meanwhile have their stop or are named. Nothing is written
  // before the user has been told: should the program die, the next login starts from where this
  // one has.
  void BeginState();
  // Call it every second, and when it changes. Should the program die, the next login names what is
  // left of it.
  void KeepState(UnfinishedWork work);
  // How many of today's fills an earlier session has seen. That position's file is up to date with
  // those.
  size_t FillsSeenBefore(const PositionKey& key) const;
  void TrimStopOrders(InvestorPosition_Lite& position);
  // Before the position is removed.
  void DropStopOrders(InvestorPosition_Lite& position);
  // Also logs all stops, and tells the observers. A failure is reported to the user.
  void SaveStopOrders(const InvestorPosition_Lite& position);

  // At the close, as there may be room on the disk by now.
  void SaveUnsaved();

  bool IsBeingEdited(const PositionKey& key) const;
  // Whose stops may have been reached while an edit let them rest, or before they came with a fill.
  std::set<PositionKey> TakeUntested();
  // A quote has tested them since.
  void NoteTested(const PositionKey& key) { untested_.erase(key); }
  // With the entry that an opening fill has just armed, if any.
  void SyncEditWithPosition(const PositionKey& key, const StopOrder* added);
  // At a refresh, a lock and the close.
  void InterruptEdit();

 private:
  friend class StopEdit;

  Gbk FileNameOf(const PositionKey& key) const;
  Path FileOf(const PositionKey& key) const;
  // For each stop that no longer watches these lots, a line.
  struct LostStops {
    QStringList expired;
    // They were for lots that were closed before those that are held now were opened.
    QStringList outlived;
  };
  struct LeftCondition {
    int number;
    // The name that it was to have.
    Gbk order;
    QString text;
  };
  void LoadStopsOf(InvestorPosition_Lite& position, const Profile* legacy, LostStops& lost);
  // Later, as long as the user is yet to be told what the login has found.
  void SaveFileOf(const InvestorPosition_Lite& position);
  void WriteFile(const InvestorPosition_Lite& position);
  void ReportFailedSave();
  void SetDamagedFileAside(const InvestorPosition_Lite& position) const;
  void WarnIfUnwatched(std::span<const InvestorPosition_Lite> positions) const;
  void RenameFilesOfNamesakes() const;
  // The same. Gives a line for each stop in them, unless fills have closed its position.
  QStringList DeleteOrphanFiles(const LotCounts& closed);
  void RemoveOrphanFiles();
  void TellOfUnlisted(const QStringList& stops) const;
  void SaveState();
  void ReadLeftWork();
  void NameFiredLots();
  // `position` is null if the broker does not list it.
  int LotsLeftOf(const Profile::Entry& record, const InvestorPosition_Lite* position) const;

  const TradeContext& context_;
  const ContractTable& contracts_;
  TradeBook& book_;
  StopEdit* edit_ = nullptr;
  // By the tick from which on they need no other quote.
  std::map<PositionKey, uint32_t> untested_;
  // A trailing stop on a full disk must not open a box at every step.
  bool failure_reported_ = false;
  std::set<PositionKey> unsaved_;
  // Of no position, as the first list has shown.
  std::vector<Path> orphans_;
  StopChange on_change_;
  // What an earlier session has stored of them, for positions that the broker has yet to list.
  Profile left_lots_;
  std::vector<LeftCondition> left_conditions_;
  UnfinishedWork work_;
  // As it is stored, from BeginState on.
  std::optional<Bytes> state_;
};

// While one lives, the stops of its position rest and the position's changes are passed on. It may
// outlive the session. A second one interrupts the first.
class StopEdit {
 public:
  // Both come from the middle of a step, as an observer's events do.
  struct Listener {
    // The lots have changed or are gone. `added` is the entry that a fill has armed, or null.
    std::function<void(const StopOrder* added)> position_changed;
    // The edit is over, unsaved, and the stops are watched again.
    std::function<void()> interrupted;
    // One that had fired is in the list again.
    std::function<void(const StopOrder& fired)> given_back = {};
  };

  StopEdit(StopStore& store, const PositionKey& key, Listener listener);
  StopEdit(const StopEdit&) = delete;
  StopEdit& operator=(const StopEdit&) = delete;
  ~StopEdit() { End(); }

  // Null once it is closed or the edit is interrupted.
  const InvestorPosition_Lite* position() const;
  // Gives the position the valid entries, sorted and trimmed. False when there is no position().
  // Lots whose stop has fired are in no entry. That stop does not come back once the user has
  // removed all that there were (`removes_all` if none was listed).
  bool Save(StopOrderPointer stops, bool removes_all = false);

 private:
  friend class StopStore;

  void LogStep(const char* step) const;
  void End();

  StopStore* store_;
  PositionKey key_;
  Listener listener_;
};

}  // namespace vexa
