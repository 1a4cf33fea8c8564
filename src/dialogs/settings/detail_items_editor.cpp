/*
 * Lets the user tick and order the figures for each category, with one check list shared by all
 * tabs. The list shows the current tab alone, while items_ keeps the chosen ids of each tab. So
 * ReadList() has to bring the list back into items_ before the tab changes or Save() writes, and
 * FillList() shows the new tab afterwards. SetCategories() empties items_, hence Load() has to
 * follow it before the choices mean anything.
 */
#include "dialogs/settings/detail_items_editor.h"

#include "marketdata/market/market_table.h"
#include "ui/layout/dialog.h"

namespace vexa {
namespace {

using enum DetailCategory;

constexpr int kItemListColumns = 4;
constexpr int kListHeight = 146;
constexpr int kItemRowHeight = 14;
constexpr int kPageMargin = 4;

// By DetailCategory.
constexpr const char* kCategoryNames[kDetailCategoryCount] = {
    "期货", "股票", "外汇", "指数", "港股", "国外期货", "现货", "国债利率", "国债期货"};

// The items on offer, with the names that they have where no other is given below.
constexpr struct ItemName {
  // Zero cannot serve as an id, because FillList() takes the first zero in a DetailItems as the
  // end of the choice.
  uint8_t id;
  const char* name;
} kItemNames[] = {
    {1, "最新"},  {2, "均价"},  {3, "涨跌"},  {4, "昨结"},  {5, "幅度"},  {6, "开盘"},
    {7, "总手"},  {8, "最高"},  {9, "现手"},  {10, "最低"}, {11, "金额"}, {12, "量比"},
    {13, "外盘"}, {14, "内盘"}, {15, "委比"}, {16, "委差"}, {17, "买一"}, {18, "买二"},
    {19, "买三"}, {20, "买四"}, {21, "买五"}, {27, "卖一"}, {28, "卖二"}, {29, "卖三"},
    {30, "卖四"}, {31, "卖五"}, {37, "涨停"}, {38, "跌停"}, {39, "买均"}, {40, "卖均"},
    {43, "昨收"}, {44, "市盈"}, {45, "市净"}, {46, "换手"}, {47, "均价"}, {48, "利率"},
    {49, "利息"}, {50, "全价"}, {51, "±BP"},  {52, "金额"},
};

// Exceptions to kItemNames: id 11 is 金额 by default, but 持仓 under kFutures and 订货量 under kSpot.
constexpr struct {
  DetailCategory category;
  ItemName item;
} kOtherNames[] = {
    {kFutures, {2, "结算"}},
    {kFutures, {11, "持仓"}},
    {kFutures, {12, "仓差"}},
    {kForeignFutures, {11, "持仓"}},
    {kForeignFutures, {12, "仓差"}},
    {kBondFutures, {11, "持仓"}},
    {kBondFutures, {12, "仓差"}},
    {kSpot, {1, "现价"}},
    {kSpot, {4, "前均"}},
    {kSpot, {7, "成交量"}},
    {kSpot, {9, "现量"}},
    {kSpot, {11, "订货量"}},
    {kSpot, {12, "订货差"}},
};

const char* NameOf(const ItemName& item, DetailCategory category) {
  for (const auto& other : kOtherNames) {
    if (other.category == category && other.item.id == item.id) return other.item.name;
  }
  return item.name;
}

// The panel of such an index has a layout of its own.
bool IsStockMarketIndex(STKPTR stock) {
  const TMarketData* market = FindMarketByIndex(stock.market);
  return market && market->IsIndexType(stock.type) &&
         (market->kind() == MarketKind::kDomesticStocks ||
          market->kind() == MarketKind::kHongKongStocks);
}

}  // namespace

DetailItemsEditor::DetailItemsEditor() : list_(Make<TXPCheckListBox>("XPCheckListBox1")) {
  Named("XPTabControl1", this);
  list_->SetColumns(kItemListColumns);
  list_->SetItemHeight(kItemRowHeight);
  list_->SetMultiSelect(true);
  // The list and both buttons share one panel, so that LimitTo() can disable them together.
  controls_ = Panel(Row({
      Sized(list_, 0, kListHeight),
      Column({MakeButton("XPButton3", u"上移", this, [this] { list_->MoveSelected(-1); }),
              MakeButton("XPButton4", u"下移", this, [this] { list_->MoveSelected(+1); })}),
  }));
  SetContent(this, controls_, kPageMargin);

  std::vector<DetailCategory> all;
  for (size_t id = 0; id < kDetailCategoryCount; ++id)
    all.push_back(static_cast<DetailCategory>(id));
  SetCategories(std::move(all));
  // ReadList() stores into items_[TabIndex()], so it must run while TabIndex() still gives the tab
  // being left; FillList() needs the index of the new one.
  connect(this, &TXPTabControl::OnChanging, this, &DetailItemsEditor::ReadList);
  connect(this, &TXPTabControl::OnChange, this, &DetailItemsEditor::FillList);
}

void DetailItemsEditor::LimitTo(STKPTR stock) {
  SetCategories({StockDetailCategory(stock)});
  controls_->setEnabled(!IsStockMarketIndex(stock));
}

void DetailItemsEditor::Load(bool system_only) {
  // Writes one entry per category without growing items_, which relies on SetCategories() having
  // given both vectors the same length.
  std::ranges::transform(categories_, items_.begin(), [system_only](DetailCategory category) {
    return LoadDetailItems(category, system_only);
  });
  FillList();
}

bool DetailItemsEditor::Save() {
  // Edits to the tab on show exist only in the list until this call. A failure below ends the
  // loop, and the tabs before it stay saved.
  ReadList();
  for (size_t tab = 0; tab < categories_.size(); ++tab) {
    if (!SaveDetailItems(categories_[tab], items_[tab])) return false;
  }
  return true;
}

void DetailItemsEditor::SetCategories(std::vector<DetailCategory> categories) {
  categories_ = std::move(categories);
  items_.assign(categories_.size(), {});
  QStringList captions;
  for (const DetailCategory category : categories_) {
    captions << kCategoryNames[static_cast<size_t>(category)];
  }
  SetTabs(captions);
}

void DetailItemsEditor::FillList() {
  const DetailCategory category = categories_[TabIndex()];
  const DetailItems& items = items_[TabIndex()];
  // The choice ends at the first zero: {3, 1, 0, 0} gives 3 and 1. An array without a zero is
  // taken whole.
  const std::span chosen(items.begin(), std::ranges::find(items, 0));
  list_->clear();
  for (const uint8_t id : chosen) {
    const ItemName* item = std::ranges::find(kItemNames, id, &ItemName::id);
    // An id that kItemNames lacks gets no row, so the next ReadList() drops it from the choice.
    if (item != std::end(kItemNames))
      list_->SetChecked(list_->Add(NameOf(*item, category), id), true);
  }
  // The items not chosen follow unticked, in the order of the table.
  for (const ItemName& item : kItemNames) {
    if (std::ranges::count(chosen, item.id) == 0) list_->Add(NameOf(item, category), item.id);
  }
}

void DetailItemsEditor::ReadList() {
  DetailItems& items = items_[TabIndex()];
  // Clearing first leaves zeros behind the last ticked id, which end the choice. Ids go in by row
  // order, so moving a row is what reorders the figures.
  items = {};
  size_t count = 0;
  for (int row = 0; row < list_->count() && count < items.size(); ++row) {
    if (list_->Checked(row)) items[count++] = static_cast<uint8_t>(list_->Data(row));
  }
}

}  // namespace vexa
