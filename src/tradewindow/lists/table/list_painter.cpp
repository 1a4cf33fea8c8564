#include "tradewindow/lists/table/list_painter.h"

namespace vexa {
namespace {

constexpr Color kOddRowColor = Rgb(245, 245, 245);
// Darker than a button's face, which could not be told from an odd row.
constexpr Color kIdleSelectionColor = Rgb(214, 223, 237);
constexpr int kListCellInset = 6;
constexpr int kRowMarkInset = 2;
constexpr int kRowMarkSize = 7;
constexpr int kNumberFontHeight = 14;
constexpr QStringView kPlainZeros[] = {u"0", u"0.0", u"0.00", u"0.000"};

const Font& ListFont(bool for_number) {
  static const Font plain;
  static const Font number(u"宋体", kNumberFontHeight);
  return for_number ? number : plain;
}

// Answers where the text may begin.
int PaintRowMark(Canvas& canvas, const Rect& cell, Color color) {
  const QPoint corner(cell.left + kRowMarkInset, cell.top + (cell.Height() - kRowMarkSize) / 2);
  const Rect mark(corner, QSize(kRowMarkSize, kRowMarkSize));
  canvas.Ellipse(mark, Pen::Smooth(color), color);
  return mark.right + kRowMarkInset;
}

// A cut figure misleads, so a text gives up the margin and the larger font before any character.
void PaintCellText(Canvas& canvas, const Rect& room, const QString& text, Color color,
                   bool as_number) {
  const bool large = as_number && ListFont(true).Width(text) <= room.Width();
  canvas.SetFont(ListFont(large));
  const bool fits = large || canvas.TextWidth(text) <= room.Width();
  canvas.Text(room, fits ? text : canvas.font().Elided(text, room.Width()), color, kTextVCenter);
}

}  // namespace

Color RowBackground(int row, RowLook look) {
  if (look == RowLook::kSelected) return Color::kHighlight;
  if (look == RowLook::kSelectedIdle) return kIdleSelectionColor;
  return row % 2 == 0 ? Color::kWhite : kOddRowColor;
}

void PaintListCell(Canvas& canvas, const Rect& rect, const ListModel& rows, int row, int place,
                   RowLook look, ListLook list) {
  Rect room = rect.Adjusted(kListCellInset, 0, 0, 0);
  if (room.IsEmpty()) return;
  if (const auto mark = place == 0 ? rows.MarkOf(row) : std::nullopt) {
    room.left = PaintRowMark(canvas, rect, *mark);
  }
  const ShownColumn& column = rows.columns()[place];
  const QString text = rows.CellText(row, column.id);
  if (text.isEmpty()) return;
  const bool tinted = column.tint && (place > 0 || list.tints_first_cell);
  const Color color = look == RowLook::kSelected ? Color::kHighlightText
                      : tinted                   ? column.tint(text)
                                                 : Color::kWindowText;
  PaintCellText(canvas, room, text, color, list.number_font && ReadsAsNumber(text));
}

bool ReadsAsNumber(QStringView text) {
  if (std::ranges::count(kPlainZeros, text) > 0) return true;
  text = text.trimmed();
  if (text.startsWith(u'-') || text.startsWith(u'+')) text = text.mid(1);
  const auto first =
      std::ranges::find_if(text, [](QChar sign) { return sign != u'0' && sign != u'.'; });
  return first != text.end() && first->isDigit();
}

}  // namespace vexa
