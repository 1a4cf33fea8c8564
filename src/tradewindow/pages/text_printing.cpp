#include "tradewindow/pages/text_printing.h"

#include "platform/gui/print_job.h"

namespace vexa {

bool PrintTextLines(PrintJob& job, const QStringList& lines) {
  constexpr int kMargin = 200;
  constexpr int kPoints = 9;
  constexpr double kLineSpacing = 1.2;
  if (!job.BeginDoc()) return false;
  const Font font = PrintJob::PointFont(u"宋体", kPoints);
  const int room = std::max(job.PageSize().width() - kMargin, 1);
  const int bottom = job.PageSize().height() - kMargin;

  int y = kMargin;
  for (const QString& line : lines) {
    // What does not fit goes on in the next row, where it would be lost off the paper's edge.
    const QStringList rows = font.Width(line) > room ? font.Wrapped(line, room) : QStringList(line);
    const auto space = static_cast<int>((rows.size() - 1 + kLineSpacing) * font.Height());
    if (y + space > bottom && y > kMargin) {
      if (!job.NewPage()) return false;
      y = kMargin;
    }
    job.canvas().SetFont(font);
    for (int row = 0; row < rows.size(); ++row) {
      job.canvas().Text(kMargin, y + row * font.Height(), rows[row], Color::kBlack);
    }
    y += space;
  }
  return job.EndDoc();
}

}  // namespace vexa
