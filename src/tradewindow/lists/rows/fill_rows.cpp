#include "tradewindow/lists/rows/fill_rows.h"

#include "tradewindow/lists/rows/cell_texts.h"

namespace vexa {
namespace {

using ListedFill = const ListRecord<FillRows::Sum>&;

QString FillPriceCell(ListedFill fill) {
  return PriceCell(fill->volume > 0 ? fill->value / fill->volume : fill->price, fill.contract);
}

QString OfOneOrder(ListedFill fill, const QString& text) {
  return fill->mode == FillMode::kByContract ? QString() : text;
}

QString TradeIdCell(ListedFill fill) {
  return fill->mode == FillMode::kSingle ? fill->trade_id.view().Trimmed().ToQString() : QString();
}

constexpr RecordColumn<FillRows::Sum> kFillColumns[] = {
    {{"成交时间", 70}, [](ListedFill fill) { return fill->trade_time.ToQString(); }},
    {{"合约", 54}, [](ListedFill fill) { return fill->instrument_id.ToQString(); }},
    {{"买卖", 40, DirectionTint}, [](ListedFill fill) { return DirectionCell(fill->direction); }},
    {{"开平", 40, OffsetTint}, [](ListedFill fill) { return OffsetCell(fill->offset); }},
    {{"成交价格", 75}, FillPriceCell},
    {{"手数", 47}, [](ListedFill fill) { return QString::number(fill->volume); }},
    {{"投保", 0}, [](ListedFill fill) { return HedgeFlagShortName(fill->hedge); }},
    {{"委托号", 80},
     [](ListedFill fill) { return OfOneOrder(fill, QString::number(fill->order_number)); }},
    {{"名称", 72}, [](ListedFill fill) { return ContractNameCell(fill.contract); }},
    {{"系统号", 64},
     [](ListedFill fill) { return OfOneOrder(fill, fill->order_sys_id.ToQString()); }},
    {{"成交号", 64}, TradeIdCell},
};

}  // namespace

ListCatalog FillRows::Catalog() { return {std::begin(kFillColumns), std::end(kFillColumns)}; }

void FillRows::SetMode(FillMode mode) {
  if (std::exchange(mode_, mode) != mode) Refill();
}

QString FillRows::CellText(int row, int id) const {
  const Sum& sum = sums_.rbegin()[row];
  return TextOfColumn(kFillColumns, id, {sum, ContractOf(sum.instrument_id)});
}

void FillRows::Refill() {
  sums_.clear();
  places_.clear();
  if (!account()) return Assign({});
  std::vector<std::string> keys;
  for (const Trade_Lite& fill : account()->book().fills()) {
    std::string key = KeyOf(fill);
    if (AddToSum(fill, key) == keys.size()) keys.push_back(std::move(key));
  }
  std::ranges::reverse(keys);
  Assign(std::move(keys));
}

std::string FillRows::KeyOf(const Trade_Lite& fill) const {
  const std::string order = std::to_string(fill.order_number) + '|';
  if (mode_ == FillMode::kSingle) return order + std::string(fill.trade_id.view().bytes());
  const std::string code(fill.instrument_id.view().bytes());
  if (mode_ == FillMode::kByOrder) return order + code;
  return std::string{CodeOf(fill.direction), CodeOf(fill.offset), CodeOf(fill.hedge)} + code;
}

size_t FillRows::AddToSum(const Trade_Lite& fill, const std::string& key) {
  const auto [place, is_new] = places_.try_emplace(key, sums_.size());
  Sum& sum = is_new ? sums_.emplace_back(Sum{fill, 0, mode_}) : sums_[place->second];
  sum.volume = AddLots(is_new ? 0 : sum.volume, fill.volume);
  sum.value += fill.price * fill.volume;
  sum.trade_time = fill.trade_time;
  return place->second;
}

void FillRows::OnListReplaced(TradeList list) {
  if (list == TradeList::kFills) Refill();
}

void FillRows::OnFillAdded(const Trade_Lite& fill) {
  const std::string key = KeyOf(fill);
  const int row = rowCount() - 1 - static_cast<int>(AddToSum(fill, key));
  row < 0 ? InsertRow(0, key) : TouchRow(row);
}

}  // namespace vexa
