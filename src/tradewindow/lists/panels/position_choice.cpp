#include "tradewindow/lists/panels/position_choice.h"

#include "platform/os/format.h"

namespace vexa {
namespace {

using std::chrono::milliseconds;

// Who presses again to be sure does so within this time, and means what he had selected.
constexpr milliseconds kTimeToPressAgain(1000);
// The same, once he has been asked which position he means: as long as after his own close.
constexpr milliseconds kTimeToChoose(3000);
// What he has ordered may be what he wants to close.
constexpr std::chrono::minutes kOnHisMind(1);

}  // namespace

void PositionChoice::Doubt::Begin(milliseconds length) {
  since_.Begin();
  length_ = length;
}

bool PositionChoice::Doubt::IsUntold() const { return IsRunning() && length_ > kTimeToChoose; }

void PositionChoice::Doubt::OnTold(milliseconds time_left) {
  if (IsUntold()) Begin(time_left);
}

PositionChoice::Positions PositionChoice::Held() const {
  const TradeAccount* account = session_.account();
  if (!account) return {};
  const std::span<const InvestorPosition_Lite> held = account->book().positions();
  return {held.begin(), held.end()};
}

PositionChoice::Positions PositionChoice::TradedOf(Positions positions) const {
  std::erase_if(positions, [this](const PositionKey& one) { return one.instrument_id != traded_; });
  return positions;
}

void PositionChoice::OnAccountOpened() {
  traded_ = ContractCode();
  means_ordered_ = {};
  turned_.clear();
}

void PositionChoice::OnOrderByHand(GbkView code, OffsetFlag offset) {
  const bool opens = !IsClosing(offset);
  if (opens && Traded().empty() && SameContract(code, traded_)) means_ordered_.Begin(kOnHisMind);
}

bool PositionChoice::HasGone(const PositionKey& position) const {
  return seen_lots_.Now(position).held == 0;
}

void PositionChoice::Select(Positions positions) {
  std::erase_if(positions, [this](const PositionKey& one) { return HasGone(one); });
  const Positions before = std::exchange(selected_, std::move(positions));
  selected_.empty() ? NoteGone(before) : void(means_gone_ = {});
}

void PositionChoice::NoteGone(const Positions& chosen) {
  if (Held().empty()) {
    means_gone_ = {};
  } else if (!chosen.empty()) {
    // He may not have noticed, and is asked however late.
    const bool was_taken = std::ranges::any_of(chosen, [this](const PositionKey& one) {
      return HasGone(one) && seen_lots_.WasClosedByOthers(one);
    });
    gone_ = chosen;
    means_gone_.Begin(was_taken ? milliseconds::max() : kTimeToPressAgain);
  }
}

// The order entry then shows no new contract, so what was selected with it stays selected.
void PositionChoice::OnRowChosen(const PositionKey& position) {
  traded_ = position.instrument_id;
  means_ordered_ = {};
  reselected_ = {};
  turned_.clear();
}

void PositionChoice::OnActed(QuickAction action, const Positions& chosen) {
  turned_ = action == QuickAction::kReverse ? chosen : Positions();
  for (PositionKey& side : turned_) {
    side.direction = SideClosedBy(OpeningDirection(side.direction));
  }
}

bool PositionChoice::OnContractShown(const ContractCode& code, bool is_typed) {
  const ContractCode last = std::exchange(traded_, code);
  const bool is_new = code != last;
  if (is_new) {
    means_ordered_ = {};
    turned_.clear();
    // An option's code begins with that of its future, which was then only typed on the way.
    const bool goes_on = is_typed && !last.empty() && GbkView(code).StartsWith(last);
    if (goes_on) Select(selected_before_typing_);
  }
  const Positions before = selected_;
  SelectTraded(is_new);
  selected_before_typing_ = is_typed ? before : selected_;
  return is_new && !Traded().empty();
}

bool PositionChoice::OnPositionsChanged() {
  const Positions before = TradedOf(std::exchange(held_, Held()));
  const bool has_turned = SelectTurned();
  if (Traded().empty()) {
    // None is selected while it has several.
    if (selected_.empty()) NoteGone(before);
    return has_turned;
  }
  means_ordered_ = {};
  const bool has_come = before.empty();
  if (has_come) SelectTraded(true);
  return has_come || has_turned;
}

bool PositionChoice::SelectTurned() {
  const auto has_gone = [this](const PositionKey& one) { return HasGone(one); };
  if (turned_.empty() || !selected_.empty() || std::ranges::any_of(turned_, has_gone)) return false;
  Select(std::exchange(turned_, {}));
  reselected_.Begin();
  return true;
}

void PositionChoice::SelectTraded(bool is_new) {
  const Positions traded = Traded();
  const Positions selected = TradedOf(selected_);
  if (!selected.empty()) {
    if (is_new) Select(selected);
    return;
  }
  // What is left of a contract once a stop has closed its other side is not what the user means.
  if (traded.empty() || (!is_new && means_gone_.IsUntold())) return;
  Select(traded.size() == 1 ? traded : Positions());
  reselected_.Begin();
}

std::set<PositionKey> PositionChoice::Offered() const {
  const auto set_of = [](const Positions& positions) {
    return std::set<PositionKey>(positions.begin(), positions.end());
  };
  const Positions selected = SeenSelection();
  const Positions held = Held();
  if (held.empty() || !selected.empty()) return set_of(selected);
  std::set<PositionKey> seen = set_of(seen_lots_.PositionsBefore());
  if (seen.empty()) return set_of(held);
  if (means_gone_.IsRunning()) seen.insert(gone_.begin(), gone_.end());
  return seen;
}

// A 反手 opens what it closes, and a 锁仓 what is held.
PressMeaning PositionChoice::MeaningOf(QuickAction action,
                                       const std::set<PositionKey>& offered) const {
  const auto opened = [action](const SeenLots::Lots& lots) {
    if (action == QuickAction::kReverse) return lots.closable;
    return action == QuickAction::kLock ? lots.held : 0;
  };
  const bool only_asks_which = offered.size() > 1 && SeenSelection().empty();
  PressMeaning meaning;
  for (const PositionKey& position : offered) {
    Opening& opening = meaning[position];
    const SeenLots::Lots now = seen_lots_.Now(position);
    opening.closable = now.held;
    opening.lots = only_asks_which ? 0 : opened(now);
    opening.shown = opened(seen_lots_.Least(position));
  }
  return meaning;
}

PositionChoice::Positions PositionChoice::ChosenOf(const OpeningLimits& offered) const {
  Positions chosen = SeenSelection();
  std::erase_if(chosen, [&](const PositionKey& one) { return !offered.contains(one); });
  if (chosen.empty() && offered.size() == 1) chosen.push_back(offered.begin()->first);
  std::erase_if(chosen, [this](const PositionKey& one) { return HasGone(one); });
  return chosen;
}

QString PositionChoice::DoubtAbout(const Positions& chosen, const QString& action) {
  if (chosen.empty()) {
    means_gone_.OnTold(kTimeToChoose);
    return Format("请先选中需要%s的合约。按住 Ctrl 键可进行多选。", action);
  }
  if (!TradedOf(chosen).empty()) return {};
  if (reselected_.IsRunning()) return "持仓有变，操作未执行";
  if (!means_ordered_.IsRunning()) return {};
  means_ordered_.OnTold(kTimeToPressAgain);
  QStringList codes;
  for (const PositionKey& position : chosen) codes.append(position.instrument_id.ToQString());
  codes.removeDuplicates();
  return Format("%s 尚无持仓，稍停再按将%s %s", traded_.ToQString(), action, codes.join("、"));
}

}  // namespace vexa
