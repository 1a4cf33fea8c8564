#include "tradewindow/lists/panels/condition_list_panel.h"

#include "platform/os/format.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

// Of the contracts whose quotes will give the orders' prices, and are not live.
QString OldPriceWarnings(const TradeAccount& account, std::span<const ConditionKey> keys) {
  QStringList warnings;
  for (const ConditionKey key : keys) {
    const ConditionOrder* order = account.conditions().Find(key);
    const CContractInfo* contract =
        order ? account.contracts().FindTradableContract(order->instrument_id) : nullptr;
    if (!contract || order->price_mode == TaskPriceKind::kFixed) continue;
    const double last = QuotePrices::Of(*contract).last;
    const auto old_price = account.orders().old_prices().Find(*contract, last);
    if (old_price) warnings.append(old_price->warning);
  }
  warnings.removeDuplicates();
  return warnings.join(QString());
}

QString UnplacedWarning(const TradeAccount& account, std::span<const ConditionKey> keys) {
  const auto count = std::ranges::count_if(
      keys, [&](ConditionKey key) { return account.conditions().MayOrderAgain(key); });
  if (count == 0) return {};
  return Format("其中 %i个已触发、还可能下单，删除后不再下单。\r\n\r\n", count);
}

}  // namespace

ConditionListPanel::ConditionListPanel(ListContext& context)
    : ListPanel(
          "PanelConditionOrder", context, TradeListId::kConditions,
          new TradeListView("XPListViewConditionOrder", new ConditionRows(context.desk.session()),
                            {.number_font = false})) {
  auto* tabs = Make<TXPTabControl>("XPTabControl4");
  tabs->SetTabs({" 条件单 "});
  SetContent(tabs,
             BarAndList({pause_, MakeBarButton("Button6", u"修改", [this] { Modify(); }),
                         MakeBarButton("Button5", u"删除", [this] { Delete(); }),
                         MakeBarButton("XPButton29", u"立即下单", [this] { FireNow(); })},
                        "XPButton54"),
             1);
  SetContent(this, tabs, 0);
  connect(&list(), &TradeListView::SelectionChanged, this, &ConditionListPanel::ShowPauseMode);
  connect(&list(), &TradeListView::RowChosen, this, [this](int row) {
    if (const ConditionOrder* order = rows().OrderAt(row)) ChooseContract(order->instrument_id);
  });
}

void ConditionListPanel::ShowNewest() {
  list().SelectOnly({});
  list().RevealRow(0);
  FocusList();
}

std::vector<ConditionKey> ConditionListPanel::DemandSelection(const QString& hint) {
  std::vector<ConditionKey> keys = rows().KeysAt(list().SelectedRows());
  if (keys.empty() && rows().rowCount() > 0) Tell(hint);
  unseen_.Show(keys);
  const QString doubt = unseen_.Doubt();
  if (doubt.isEmpty()) return keys;
  TellHeldBack(*this, doubt);
  return {};
}

bool ConditionListPanel::Resumes() const {
  bool any_paused = false;
  for (const int row : list().SelectedRows()) {
    const ConditionOrder* order = rows().OrderAt(row);
    if (!order || order->IsOnServer()) continue;
    if (order->state == ConditionState::kArmed) return false;
    any_paused |= order->state == ConditionState::kPaused;
  }
  return any_paused;
}

void ConditionListPanel::ShowPauseMode() { pause_->setText(Resumes() ? "启用" : "暂停"); }

TradeAccount* ConditionListPanel::AskFirst(const QString& question) {
  const Handle id = session().id();
  return Confirm(question, "提示") ? session().Resume(id) : nullptr;
}

void ConditionListPanel::Tell(const QString& text) {
  ShowInformation(text);
  FocusList();
}

void ConditionListPanel::PauseOrResume() {
  const auto keys = DemandSelection("请先选中要暂停的本地条件单，按住 Ctrl 键可进行多选。  ");
  if (!keys.empty() && !account()->conditions().SetPaused(keys, !Resumes())) {
    Tell("服务器条件单不能暂停。“已触发”或“过期”的条件单不能暂停。  ");
  }
}

void ConditionListPanel::Modify() {
  const auto keys = DemandSelection("请先选中要修改的条件单。  ");
  const ConditionOrder* order = keys.empty() ? nullptr : account()->conditions().Find(keys.front());
  if (!order) return;
  if (order->IsOnServer()) return Tell("服务器条件单不能修改，请删除后重新添加。  ");
  if (order->IsFinished()) return Tell("已触发或过期的条件单不能修改。  ");
  if (!account()->contracts().FindTradableContract(order->instrument_id)) return;
  Q_EMIT requests().EditConditionOrder(keys.front());
  FocusList();
}

void ConditionListPanel::Delete() {
  std::vector<ConditionKey> keys =
      DemandSelection("请先选中要删除的条件单，按住 Ctrl 键可进行多选。  ");
  if (keys.empty()) return;
  const auto is_over = [](const TradeAccount& account, ConditionKey key) {
    const ConditionOrder* order = account.conditions().Find(key);
    return order && order->IsFinished() && !account.conditions().MayOrderAgain(key);
  };
  std::vector<ConditionKey> waiting = keys;
  std::erase_if(waiting, [&](ConditionKey key) { return is_over(*account(), key); });
  TradeAccount* same = AskFirst(UnplacedWarning(*account(), keys) + "删除选中的条件单？  ");
  if (!same) return;
  // Their orders are at work, which the list is to show.
  const size_t fired = std::erase_if(keys, [&](ConditionKey key) {
    return std::ranges::count(waiting, key) > 0 && is_over(*same, key);
  });
  if (!keys.empty()) same->conditions().Delete(keys);
  if (fired > 0) Tell("刚刚触发的条件单没有删除，请检查其委托。  ");
}

void ConditionListPanel::FireNow() {
  const auto keys = DemandSelection("请先选中要触发的本地条件单。按住 Ctrl 键可进行多选。  ");
  if (keys.empty()) return;
  TradeAccount* account =
      AskFirst(OldPriceWarnings(*this->account(), keys) +
               "立即触发选中的本地条件单，根据其设定的参数（买卖、开平、数量、价格）下单？  ");
  if (account && !account->conditions().FireByHand(keys)) {
    Tell("服务器条件单不能手动触发。“已触发”或“过期”的条件单不能手动触发。  ");
  }
}

}  // namespace vexa
