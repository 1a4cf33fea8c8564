/*
 * Edits the instruments of the status bar, one row per slot, each stored as a text of four fields:
 * label, market code, stock code and quantity. Loading splits that text and looks up the
 * instrument; picking another one goes through the same SetStatusBarInstrument(), which keeps the
 * codes, the shown name and the quantity box in step. Saving builds the text again from the codes
 * and controls. Rows are reached by slot number, since they live in a vector that grows during
 * construction.
 */
#include "dialogs/settings/status_bar_page.h"

#include "calc/status_bar/status_bar_indices.h"
#include "core/text.h"
#include "dialogs/blocks/stock_picker.h"
#include "marketdata/market/lookups.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

using Slots = SBStockDataCenter;

constexpr int kLongestLabel = 4;
constexpr int kLabelWidth = 44;
constexpr int kButtonWidth = 48;

template <typename Widget>
Widget* NamedForSlot(int slot, const char* suffix, Widget* widget) {
  // Slot numbers start at 0 and names at 1: slot 0 with the suffix Vol becomes StatusBarStock1Vol.
  widget->setObjectName(Format("StatusBarStock%d%s", slot + 1, suffix));
  return widget;
}

// The setting must keep its four fields, whatever has been typed.
Gbk StoredLabel(QString typed) {
  // Quotes and backslashes would interfere with the quoting added below.
  typed.removeIf([](QChar character) { return QStringView(uR"("'\)").contains(character); });
  const Gbk label = Gbk(typed.trimmed()).view().Left(kLongestLabel);
  // An empty label is stored as a quoted space, which loading trims back to nothing.
  if (label.empty()) return R"(" ")";
  // A comma separates the fields, so the label A,B is stored within double quotes.
  return typed.contains(',') ? FormatGbk(R"("%s")", label) : label;
}

}  // namespace

StatusBarPage::StatusRow::StatusRow(int slot, StatusBarPage& page)
    : slot(slot),
      label(NamedForSlot(slot, "Name", Sized(MakeEdit("", kLongestLabel), kLabelWidth))),
      instrument(NamedForSlot(slot, "", new TXPEdit)),
      select(NamedForSlot(slot, "Select", Sized(MakeButton("", u"选择"), kButtonWidth))),
      quantity(NamedForSlot(slot, "Vol", MakeComboBox("", {"成交量", "持仓量", "成交金额"}))) {
  instrument->setReadOnly(true);
  // Captures the page and the slot rather than this row, whose address changes when rows_
  // reallocates.
  connect(select, &TXPButton::clicked, &page, [&page, slot] { page.ChooseInstrument(slot); });
}

void StatusBarPage::StatusRow::LoadStatusBarRow(bool system_only) {
  std::vector<Gbk> fields = SplitQuoted(Slots::ReadSlotSetting(slot, system_only));
  // A setting with the wrong number of fields is treated as blank, which keeps the indexing below
  // in range.
  if (fields.size() != Slots::kFieldCount) fields.assign(Slots::kFieldCount, {});
  label->setText(fields[Slots::kLabel].view().Trimmed().Left(kLongestLabel).ToQString());
  // Set before the instrument, because SetStatusBarInstrument() may still correct it: to -1
  // without a market, or from -1 to 0 with one.
  quantity->setCurrentIndex(fields[Slots::kMode].view().ToInt());
  const TMarketData* market =
      FindMarketByCode(static_cast<uint16_t>(fields[Slots::kMarketCode].view().ToInt()));
  SetStatusBarInstrument(market ? market->FindStockByCode(fields[Slots::kStockCode]) : nullptr);
}

bool StatusBarPage::StatusRow::SaveStatusBarRow() const {
  // A row without an instrument or a known market writes nothing and counts as saved, so the
  // stored slot stays as it was.
  if (stock_code.empty() || !FindMarketByCode(market_code)) return true;
  return Slots::WriteSlotSetting(
      slot, FormatGbk("%s,%d,%s,%d", StoredLabel(label->text()), market_code, stock_code,
                      quantity->currentIndex()));
}

void StatusBarPage::StatusRow::SetStatusBarInstrument(const IDS* record) {
  const TMarketData* market = record ? FindMarketByIndex(record->market) : nullptr;
  quantity->setEnabled(market != nullptr);
  if (!market) {
    stock_code = {};
    instrument->clear();
    quantity->setCurrentIndex(-1);
    return;
  }
  market_code = market->code();
  stock_code = record->code.view();
  instrument->setText(Format("%s/%s", market->info().name.view(), record->name.view()));
  instrument->setCursorPosition(0);
  // Gives a row that was empty the first quantity, and keeps a choice already made.
  quantity->setCurrentIndex(std::max(quantity->currentIndex(), 0));
}

StatusBarPage::StatusBarPage() : OptionPage("Panel4") {
  for (int slot = 0; slot < Slots::kShownSlots; ++slot) {
    // The label stands for the whole row as the field's control.
    AddField(
        rows_.emplace_back(slot, *this).label,
        [this, slot](bool system_only) { rows_[slot].LoadStatusBarRow(system_only); },
        [this, slot] { return rows_[slot].SaveStatusBarRow(); });
  }
  // Taken after the loop, when the rows no longer move; the layout needs at least three of them.
  const auto& [first, second, third] = std::tie(rows_[0], rows_[1], rows_[2]);
  QGridLayout* grid = Grid({
      {{}, u"名称", u"品种", {}, u"量/额"},
      {u"显示品种1：", first.label, first.instrument, first.select, first.quantity},
      {u"显示品种2：", second.label, second.instrument, second.select, second.quantity},
      {u"显示品种3：", third.label, third.instrument, third.select, third.quantity},
  });
  SetContent(this, Column({Group(u"显示品种", grid)}), 0);
}

void StatusBarPage::ChooseInstrument(int slot) {
  const std::optional<PickedStock> picked = TSelStockDlg::Pick(*window());
  const IDS* record = picked ? GetNameRecord(picked->stock) : nullptr;
  // A cancelled pick, or one without a name record, leaves the row unchanged.
  if (record) rows_[slot].SetStatusBarInstrument(record);
}

}  // namespace vexa
