// Which positions the buttons of the position list are for.
#include <QApplication>

#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "tradewindow/lists/panels/position_list_panel.h"
#include "ui/window/keyboard.h"

namespace vexa {
namespace {

// Who presses again to be sure does so within this time, and means what he had selected.
constexpr std::chrono::milliseconds kTimeToPressAgain(1000);
// What he has ordered may be what he wants to close.
constexpr std::chrono::minutes kOnHisMind(1);

}  // namespace

void PositionListPanel::OnRowChosen(int row) {
  const PositionKey position = rows().KeyAt(row);
  reselected_ = {};
  ordered_ = {};
  // Already, as a contract that is chosen elsewhere is selected alone.
  traded_ = position.instrument_id;
  has_traded_ = true;
  ChooseContract(position.instrument_id, position.hedge);
}

void PositionListPanel::RevealPositionRows(STKPTR stock) {
  const TradeAccount* account = session().account();
  const CContractInfo* contract = account ? account->contracts().FindByStock(stock) : nullptr;
  if (!contract) return;
  const ContractCode before = std::exchange(traded_, contract->instrument_id);
  if (before != traded_) {
    has_traded_ = false;
    ordered_ = {};
    // An option's code begins with that of its future, which was then only typed on the way.
    const QWidget* focus = QApplication::focusWidget();
    const bool is_typed = focus && IsTextField(*focus) && !before.empty();
    if (is_typed && GbkView(traded_).StartsWith(before)) SelectAgain(selected_before_);
  }
  selected_before_ = Selection().positions;
  const bool has_come = TradedHasCome();
  if (has_come) QuickSeries::Get().OnNewMeaning(*this);
  if (has_come) DeselectOthers();
  SelectTraded({});
}

std::vector<int> PositionListPanel::TradedRows() const {
  std::vector<int> found;
  for (int row = 0; row < rows().rowCount(); ++row) {
    if (rows().KeyAt(row).instrument_id == traded_) found.push_back(row);
  }
  return found;
}

bool PositionListPanel::TradedHasCome() {
  const bool had_some = std::exchange(has_traded_, !TradedRows().empty());
  if (!has_traded_) return false;
  ordered_ = {};
  if (!had_some) chosen_taken_ = false;
  return !had_some;
}

// Its first position is shown as chosen, too. A press that comes right then was aimed at what was
// selected before.
void PositionListPanel::FollowTraded() {
  if (TradedHasCome()) SelectTraded(Selection().positions);
}

void PositionListPanel::DeselectOthers() {
  for (const int row : list().SelectedRows()) {
    if (rows().KeyAt(row).instrument_id == traded_) continue;
    list().selectionModel()->select(rows().index(row, 0),
                                    QItemSelectionModel::Deselect | QItemSelectionModel::Rows);
  }
}

void PositionListPanel::SelectAgain(const std::vector<PositionKey>& positions) {
  list().clearSelection();
  for (const PositionKey& position : positions) {
    const QModelIndex cell = rows().index(rows().RowOf(position), 0);
    list().selectionModel()->select(cell, QItemSelectionModel::Select | QItemSelectionModel::Rows);
  }
}

// Not scrolled under the pointer: a click would hit another row than the one it was aimed at. What
// is left of a contract once a stop has closed its other side is not what the user means.
void PositionListPanel::SelectTraded(const std::vector<PositionKey>& meant_at_first) {
  const std::vector<int> found = TradedRows();
  if (!list().underMouse()) std::ranges::for_each(found, [&](int row) { list().RevealRow(row); });
  const std::vector<int> selected = list().SelectedRows();
  const auto is_selected = [&](int row) { return std::ranges::count(selected, row) > 0; };
  if (found.empty() || std::ranges::any_of(found, is_selected) || chosen_taken_) return;
  found.size() == 1 ? list().SelectRow(found.front()) : list().clearSelection();
  meant_at_first_ = meant_at_first;
  reselected_.Begin();
}

void PositionListPanel::OnAccountOpened() {
  traded_ = ContractCode();
  has_traded_ = false;
  ordered_ = {};
}

void PositionListPanel::OnOrderByHand(GbkView code, OffsetFlag offset) {
  if (!IsClosing(offset) && !has_traded_ && SameContract(code, traded_)) ordered_.Begin();
}

PositionListPanel::Choice PositionListPanel::Selection() const {
  return {rows().KeysAt(list().SelectedRows()), rows().rowCount()};
}

std::vector<PositionKey> PositionListPanel::SeenSelection() const {
  return reselected_.IsRunning() ? meant_at_first_ : Selection().positions;
}

void PositionListPanel::KeepChoice() {
  const Choice selection = Selection();
  if (selection.row_count == 0 || !selection.positions.empty()) {
    chosen_ = selection.positions;
    chosen_gone_at_.reset();
    chosen_taken_ = false;
  } else if (!chosen_gone_at_) {
    chosen_gone_at_ = TickCount();
    chosen_taken_ = std::ranges::any_of(chosen_, [this](const PositionKey& position) {
      return seen_lots_.Now(position).held == 0 && seen_lots_.WasClosedByOthers(position);
    });
  }
}

bool PositionListPanel::MayMeanGone() const {
  return chosen_taken_ ||
         (chosen_gone_at_ && TickCount() - *chosen_gone_at_ < kTimeToPressAgain.count());
}

std::set<PositionKey> PositionListPanel::Offered() const {
  const auto set_of = [](const auto& keys) {
    return std::set<PositionKey>(keys.begin(), keys.end());
  };
  const std::vector<PositionKey> selected = SeenSelection();
  if (rows().rowCount() == 0 || !selected.empty()) return set_of(selected);
  std::set<PositionKey> seen = set_of(seen_lots_.PositionsBefore());
  if (seen.empty() && account()) return set_of(account()->book().positions());
  if (MayMeanGone()) seen.insert(chosen_.begin(), chosen_.end());
  return seen;
}

std::vector<PositionKey> PositionListPanel::ChosenOf(OpeningLimits offered) const {
  std::vector<PositionKey> chosen = SeenSelection();
  std::erase_if(chosen, [&](const PositionKey& position) { return !offered.contains(position); });
  const auto has_gone = [this](const PositionKey& one) { return rows().RowOf(one) < 0; };
  if (chosen.empty() && offered.size() == 1) chosen.push_back(offered.begin()->first);
  std::erase_if(chosen, has_gone);
  return chosen;
}

// The order entry and its chart show the contract that is traded, wherever the list is.
QString PositionListPanel::CheckChoice(const std::vector<PositionKey>& chosen, QuickAction action) {
  const QString name = QuickActionName(action);
  if (chosen.empty()) {
    // He may press again before he has read it.
    if (std::exchange(chosen_taken_, false)) chosen_gone_at_ = TickCount();
    return Format("请先选中需要%s的合约。按住 Ctrl 键可进行多选。", name);
  }
  std::vector<int> found;
  QStringList codes;
  for (const PositionKey& position : chosen) {
    if (position.instrument_id == traded_) return {};
    found.push_back(rows().RowOf(position));
    codes.append(position.instrument_id.ToQString());
  }
  if (reselected_.IsRunning()) return "持仓有变，操作未执行";
  unseen_.Show(list(), found, chosen);
  if (ordered_.IsRunning(kOnHisMind)) {
    ordered_ = {};
    doubted_.Begin();
  }
  codes.removeDuplicates();
  if (doubted_.IsRunning(kTimeToPressAgain)) {
    return Format("%s 尚无持仓，稍停再按将%s %s", traded_.ToQString(), name, codes.join("、"));
  }
  return unseen_.HasJustCome() ? "所选持仓刚才不在视野内，请核对后再按" : QString();
}

}  // namespace vexa
