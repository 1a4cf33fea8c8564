#include "dialogs/market_select_dialog.h"

#include "marketdata/market/market_table.h"
#include "platform/gui/modal.h"

namespace vexa {
namespace {

constexpr QSize kMarketListSize{304, 259};
constexpr std::pair<const char*, int> kColumns[] = {
    {"序号", 39}, {"名称", 110}, {"类型", 64}, {"状态", 48}};
// By MarketStatus.
constexpr const char* kStatusNames[] = {"休眠", "初始化", "转码"};
constexpr char kUnknown[] = "未知";

QStringList CellsOf(const TMarketData& market) {
  const QString kind = MarketKindName(market.kind());
  const auto status = static_cast<size_t>(market.status());
  return {QString::number(market.index()), market.info().name.ToQString(),
          kind.isEmpty() ? kUnknown : kind,
          status < std::size(kStatusNames) ? kStatusNames[status] : kUnknown};
}

}  // namespace

std::optional<uint8_t> TMarketSelectDlg::Pick(QWidget& owner) {
  std::optional<uint8_t> chosen;
  RunModal(new TMarketSelectDlg(owner, chosen));
  return chosen;
}

TMarketSelectDlg::TMarketSelectDlg(QWidget& owner, std::optional<uint8_t>& chosen)
    : Dialog(&owner, "MarketSelectDlg", u"市场选择"), chosen_(chosen) {
  for (const auto& [title, width] : kColumns) list_->AddColumn(title, width);
  for (const auto& market : MarketTable()) list_->AddRow(CellsOf(*market));
  connect(list_, &TXPListView::OnCustomDrawItem, this, &TMarketSelectDlg::DrawGridLines);
  SetLayout(Column({list_, OkCancelRow("XPButton1", "XPButton2")}), kMarketListSize);
}

void TMarketSelectDlg::DrawGridLines(Canvas& canvas, int row) const {
  for (int column = 0; column < list_->columnCount(); ++column) {
    const Rect cell = list_->CellRect(row, column).Adjusted(0, 0, -1, -1);
    canvas.Polyline(
        {{cell.left, cell.bottom}, {cell.right, cell.bottom}, {cell.right, cell.top - 1}},
        Color::kButtonFace);
  }
}

bool TMarketSelectDlg::Commit() {
  if (list_->SelectedRow() < 0) return false;
  chosen_ = static_cast<uint8_t>(list_->SelectedRow());
  return true;
}

}  // namespace vexa
