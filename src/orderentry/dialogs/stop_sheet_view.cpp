#include "orderentry/dialogs/stop_sheet_view.h"

#include "orderentry/dialogs/price_spin.h"
#include "ui/controls/edits/number_spin.h"

namespace vexa {
namespace {

struct StopColumnLook {
  const char* title;
  int width;
};

// By StopColumn.
constexpr StopColumnLook kStopColumns[] = {{"设置时间", 108}, {"数量", 43},   {"止损价", 64},
                                           {"浮动止损", 64},  {"止盈价", 64}, {"有效期", 52}};

// What a price editor needs beside its text: borders, caret and arrows.
constexpr int kPriceEditorTrim = 26;

bool IsPriceColumn(StopColumn column) {
  return column >= StopColumn::kStopLoss && column <= StopColumn::kTakeProfit;
}

}  // namespace

StopSheetView::StopSheetView(StopSheet& sheet)
    : sheet_(sheet), volume_(MakeNumberSpin("XPEdit1", "XPUpDown4", 0, 0)) {
  Named("XPListView1", this);
  const auto contract = [this] { return sheet_.contract(); };
  prices_ = {new PriceSpin("XPPriceEdit1", "XPUpDown1", contract, PriceSpin::Start::kAtLastPrice),
             new PriceSpin("XPPriceEdit2", "XPUpDown2", contract, PriceSpin::Start::kAtOneTick),
             new PriceSpin("XPPriceEdit3", "XPUpDown3", contract, PriceSpin::Start::kAtLastPrice)};
  for (QWidget* editor :
       std::initializer_list<QWidget*>{volume_, prices_[0], prices_[1], prices_[2], validity_}) {
    editor->setParent(viewport());
    editor->setAttribute(Qt::WA_NoMousePropagation);
    editor->hide();
  }
  for (const auto& [title, width] : kStopColumns) AddColumn(title, width);
  setSelectionMode(ExtendedSelection);
  // What is typed may move the rows, but not before the next press has met them.
  setFocusPolicy(Qt::TabFocus);

  connect(this, &TXPListView::OnMouseDown, this, &StopSheetView::OpenEditorAt);
  connect(volume_->edit(), &TXPEdit::OnExit, this, &StopSheetView::TakeOverEdit);
  connect(validity_, &TXPComboBox::OnExit, this, &StopSheetView::TakeOverEdit);
  for (PriceSpin* price : prices_) {
    connect(&price->edit(), &TXPEdit::OnExit, this, &StopSheetView::TakeOverEdit);
    connect(&price->edit(), &TXPEdit::OnChange, this, &StopSheetView::PlaceEditor);
  }
  ShowRows();
}

void StopSheetView::ShowRows() {
  CloseEditor();
  WriteRows();
}

// The items stay, and with them the selection and the scrolling.
void StopSheetView::WriteRows() {
  const int rows = static_cast<int>(sheet_.rows().size());
  while (RowCount() > rows) delete takeTopLevelItem(RowCount() - 1);
  while (RowCount() < rows) AddRow({})->setSizeHint(0, {0, kFieldHeight});
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < columnCount(); ++column) {
      topLevelItem(row)->setText(column, sheet_.CellText(row, static_cast<StopColumn>(column)));
    }
  }
}

void StopSheetView::FollowRows() {
  WriteRows();
  const std::optional<size_t> row = sheet_.typed_row();
  if (!open_) return;
  // It would only hide the row that has come in its place.
  if (!row && OpenText() == opened_with_) return CloseEditor();
  if (!row) return;
  SelectRow(*row);
  if (*open_ == StopColumn::kVolume) FitVolumeEditor(*row);
  PlaceEditor();
}

void StopSheetView::OpenEditor(int row, StopColumn column) {
  if (!TakeOverEdit()) return;
  if (row < 0 || row >= RowCount() || column <= StopColumn::kCreated) return;
  SelectRow(row);
  const StopOrder& entry = sheet_.rows()[row];
  if (column == StopColumn::kVolume) {
    volume_->up_down()->SetRange(0, sheet_.MostVolume(row));
    volume_->SetValue(entry.volume);
  } else if (IsPriceColumn(column)) {
    PriceEditorOf(column).edit().setText(sheet_.CellText(row, column));
  } else {
    validity_->setCurrentIndex(entry.expiry_day != 0 ? 1 : 0);
  }
  QWidget& editor = EditorOf(column);
  editor.show();
  editor.setFocus(Qt::TabFocusReason);
  open_ = column;
  opened_with_ = OpenText();
  sheet_.BeginTyping(row);
  PlaceEditor();
}

bool StopSheetView::TakeOverEdit() {
  if (!open_) return true;
  const StopColumn column = *open_;
  const std::optional<size_t> row = sheet_.typed_row();
  const TXPEdit* field = TypedField();
  if (!row) {
    CloseEditor();
    Q_EMIT Refused("这一行已不存在，刚才输入的内容没有保存。  ");
    return false;
  }
  if (field && field->HoldsBrokenNumber()) {
    Q_EMIT Refused(kBrokenNumberText);
    return false;
  }
  if (column == StopColumn::kVolume) {
    sheet_.SetVolume(*row, TypedNumber(*volume_));
  } else if (!IsPriceColumn(column)) {
    sheet_.SetValidity(*row, validity_->currentIndex() == 1);
  } else if (const auto refusal = sheet_.SetPrice(*row, column, PriceEditorOf(column).Price())) {
    Q_EMIT Refused(*refusal);
    return false;
  }
  ShowRows();
  return true;
}

void StopSheetView::ReturnToEditor() {
  TXPEdit* field = TypedField();
  if (!field) return;
  if (const std::optional<size_t> row = sheet_.typed_row()) SelectRow(static_cast<int>(*row));
  field->setFocus(Qt::TabFocusReason);
  field->selectAll();
}

bool StopSheetView::ResumeEditor() {
  open_ = std::exchange(suspended_, std::nullopt);
  if (!open_) return false;
  FollowRows();
  if (sheet_.typed_row()) {
    EditorOf(*open_).setFocus();
  } else {
    CloseEditor();
  }
  return open_.has_value();
}

void StopSheetView::FitVolumeEditor(size_t row) {
  volume_->up_down()->SetRange(0, sheet_.MostVolume(row));
  if (TypedNumber(*volume_) > volume_->up_down()->Max()) volume_->SetValue(TypedNumber(*volume_));
}

void StopSheetView::updateGeometries() {
  TXPListView::updateGeometries();
  PlaceEditor();
}

bool StopSheetView::focusNextPrevChild(bool next) {
  if (!open_) return TXPListView::focusNextPrevChild(next);
  constexpr int kTypedColumns = CodeOf(StopColumn::kTakeProfit);  // The first one is not typed.
  const int column = std::min<int>(CodeOf(*open_), kTypedColumns);
  const int row = static_cast<int>(sheet_.typed_row().value_or(0));
  const int place = row * kTypedColumns + column - 1 + (next ? 1 : -1);
  if (!TakeOverEdit()) return true;
  if (place < 0 || place >= RowCount() * kTypedColumns) {
    return TXPListView::focusNextPrevChild(next);
  }
  OpenEditor(place / kTypedColumns, static_cast<StopColumn>(place % kTypedColumns + 1));
  return true;
}

QWidget& StopSheetView::EditorOf(StopColumn column) const {
  if (IsPriceColumn(column)) return PriceEditorOf(column);
  return column == StopColumn::kVolume ? static_cast<QWidget&>(*volume_) : *validity_;
}

TXPEdit* StopSheetView::TypedField() const {
  if (!open_ || *open_ == StopColumn::kValidity) return nullptr;
  return *open_ == StopColumn::kVolume ? volume_->edit() : &PriceEditorOf(*open_).edit();
}

QString StopSheetView::OpenText() const {
  const TXPEdit* field = TypedField();
  return field ? field->text() : validity_->currentText();
}

PriceSpin& StopSheetView::PriceEditorOf(StopColumn column) const {
  return *prices_.at(CodeOf(column) - CodeOf(StopColumn::kStopLoss));
}

void StopSheetView::CloseEditor() {
  if (!open_) return;
  QWidget& editor = EditorOf(*std::exchange(open_, std::nullopt));
  if (editor.hasFocus()) setFocus();
  editor.hide();
}

void StopSheetView::PlaceEditor() {
  const std::optional<size_t> row = sheet_.typed_row();
  if (!open_ || !row) return;
  const StopColumn column = *open_;
  const Rect cell = CellRect(static_cast<int>(*row), CodeOf(column));
  // A long price reaches into the next cell rather than hide its first digit.
  const QString price = IsPriceColumn(column) ? PriceEditorOf(column).edit().text() : QString();
  const int needed = fontMetrics().horizontalAdvance(price) + kPriceEditorTrim;
  EditorOf(column).setFixedWidth(std::max(cell.Width(), needed));
  EditorOf(column).setGeometry(cell);
}

void StopSheetView::OpenEditorAt(Qt::MouseButton button, int x, int y) {
  const QModelIndex cell = indexAt({x, y});
  const uint32_t pressed = cell.isValid() ? sheet_.rows()[cell.row()].number : 0;
  if (!TakeOverEdit()) return;
  setFocus();
  const auto row = std::ranges::find(sheet_.rows(), pressed, &StopOrder::number);
  if (button != Qt::LeftButton || row == sheet_.rows().end()) return;
  OpenEditor(static_cast<int>(row - sheet_.rows().begin()), static_cast<StopColumn>(cell.column()));
}

}  // namespace vexa
