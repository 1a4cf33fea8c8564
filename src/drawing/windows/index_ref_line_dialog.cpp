#include "drawing/windows/index_ref_line_dialog.h"

#include <QKeyEvent>
#include <QRegularExpression>

#include "platform/gui/modal.h"
#include "platform/os/format.h"
#include "ui/grid/string_grid.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

constexpr int kRefLineRows = CVxIndex2::kMaxRefLines / 2;
constexpr int kRefLineRowHeight = 18;
constexpr int kRefNumberWidth = 40, kRefValueWidth = 100;
constexpr int kRefValueColumn = 1;
constexpr int kLongestRefLineText = 63;

// A level that was set in another unit has more digits than it shows.
QString TextOf(const IndexRefLine& line) {
  return Format("%.15g", Format("%.*f", line.decimals, line.value).toDouble());
}

}  // namespace

std::optional<IndexRefLine> ParseRefLine(const QString& text) {
  const QRegularExpression pattern(R"((?=[-+.0-9])[-+]?[0-9]*(?:\.([0-9]*))?)");
  const QRegularExpressionMatch number = pattern.match(text.left(kLongestRefLineText));
  if (!number.hasMatch()) return std::nullopt;
  return IndexRefLine{number.captured().toDouble(), static_cast<int>(number.capturedLength(1))};
}

std::optional<std::vector<IndexRefLine>> TIndexRefLineDlg::Execute(
    QWidget* owner, std::span<const IndexRefLine> lines) {
  const ModalScope modal;
  auto* dialog = new TIndexRefLineDlg(owner, lines);
  std::optional<std::vector<IndexRefLine>> edited;
  connect(dialog, &QDialog::accepted, dialog, [&edited, dialog] { edited = dialog->lines(); });
  RunModal(dialog);
  return edited;
}

TIndexRefLineDlg::TIndexRefLineDlg(QWidget* owner, std::span<const IndexRefLine> lines)
    : Dialog(owner, "IndexRefLineDlg", u"参考线"),
      shown_(lines.begin(), lines.end()),
      grids_{MakeValueGrid("StringGrid1", 0, lines),
             MakeValueGrid("StringGrid2", kRefLineRows, lines)} {
  SetLayout(Column({Row({grids_[0], grids_[1]}), OkCancelRow("Button1", "Button2")}));
  grids_[0]->setFocus();
}

std::vector<IndexRefLine> TIndexRefLineDlg::lines() const {
  std::vector<IndexRefLine> lines;
  for (size_t i = 0; i < grids_.size() * kRefLineRows; ++i) {
    const QString text = grids_[i / kRefLineRows]->Cell(kRefValueColumn, i % kRefLineRows + 1);
    if (i < shown_.size() && text == TextOf(shown_[i])) {
      lines.push_back(shown_[i]);
    } else if (const auto line = ParseRefLine(text)) {
      lines.push_back(*line);
    }
  }
  return lines;
}

// The grids and their editors would keep Enter and Esc for themselves.
bool TIndexRefLineDlg::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::KeyPress) return false;
  const VirtualKey key = ToVirtualKey(static_cast<QKeyEvent&>(*event));
  if (key != VirtualKey::kReturn && key != VirtualKey::kEscape) return false;
  key == VirtualKey::kReturn ? accept() : reject();
  return true;
}

TStringGrid* TIndexRefLineDlg::MakeValueGrid(const char* name, int first,
                                             std::span<const IndexRefLine> lines) {
  auto* grid = Make<TXPStringGrid>(name);
  grid->SetOptions({.col_sizing = true, .scroll_bars = {}});
  grid->SetColCount(2);
  grid->SetRowCount(kRefLineRows + 1);
  grid->SetFixedCols(1);
  grid->SetFixedRows(1);
  grid->SetDefaultRowHeight(kRefLineRowHeight);
  grid->SetColWidth(0, kRefNumberWidth);
  grid->SetColWidth(kRefValueColumn, kRefValueWidth);
  grid->SetRowTexts(0, {" 序号", " 值"});
  for (int row = 1; row <= kRefLineRows; ++row) {
    const size_t index = first + row - 1;
    grid->SetRowTexts(
        row, {Format("%4d", first + row), index < lines.size() ? TextOf(lines[index]) : ""});
  }
  grid->SetEditable(true);
  grid->installEventFilter(this);
  grid->findChild<QLineEdit*>()->installEventFilter(this);
  // Each cell is followed by a line, and the whole has a border.
  const int border = 2 * grid->frameWidth();
  return Sized(grid, kRefNumberWidth + kRefValueWidth + 2 + border,
               (kRefLineRowHeight + 1) * (kRefLineRows + 1) + border);
}

}  // namespace vexa
