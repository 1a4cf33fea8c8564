#include "tradewindow/pages/text_printing.h"

#include "platform/gui/print_job.h"
#include "tradewindow/frame/column_text.h"

namespace vexa {
namespace {

constexpr int kPrintedTextMargin = 200;
constexpr int kPrintedTextPoints = 9;
constexpr double kPrintedLineSpacing = 1.2;

// What does not fit goes on in the next row, or it would be lost off the paper's edge.
QStringList RowsOfCells(const QString& line, int cells_per_row) {
  QStringList rows = {QString()};
  int cells = 0;
  for (const QChar character : line) {
    if (cells > 0 && cells + CellsOf(character) > cells_per_row) {
      rows.emplace_back();
      cells = 0;
    }
    rows.back() += character;
    cells += CellsOf(character);
  }
  return rows;
}

void PrintRowOfCells(Canvas& canvas, QPoint at, const QString& row, int cell) {
  for (const QChar& character : row) {
    if (character != u' ') canvas.Text(at, QStringView(&character, 1), Color::kBlack);
    at.rx() += CellsOf(character) * cell;
  }
}

}  // namespace

bool PrintTextLines(PrintJob& job, const QStringList& lines) {
  if (!job.BeginDoc()) return false;
  const Font font = PrintJob::PointFont(kColumnTextFace, kPrintedTextPoints);
  const int cell = font.CharHeight() / 2;
  const QSize room = job.PageSize() - QSize(kPrintedTextMargin, kPrintedTextMargin);

  int y = kPrintedTextMargin;
  for (const QString& line : lines) {
    const QStringList rows = RowsOfCells(line, room.width() / cell);
    const auto space = static_cast<int>((rows.size() - 1 + kPrintedLineSpacing) * font.Height());
    if (y + space > room.height() && y > kPrintedTextMargin) {
      if (!job.NewPage()) return false;
      y = kPrintedTextMargin;
    }
    job.canvas().SetFont(font);
    for (int row = 0; row < rows.size(); ++row) {
      PrintRowOfCells(job.canvas(), {kPrintedTextMargin, y + row * font.Height()}, rows[row], cell);
    }
    y += space;
  }
  return job.EndDoc();
}

}  // namespace vexa
