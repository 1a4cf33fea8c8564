#include "tradewindow/frame/column_text.h"

#include "platform/gui/paint/font.h"

namespace vexa {

ColumnText::ColumnText(QTextDocument& document, int char_height)
    : QSyntaxHighlighter(&document),
      font_(Font(kColumnTextFace, -char_height).ToQFont()),
      metrics_(font_) {}

void ColumnText::highlightBlock(const QString& line) {
  // The letters move a little closer and the Chinese characters a little apart.
  const int cell = font_.pixelSize() / 2 + 1;
  QTextCharFormat format;
  format.setFontLetterSpacingType(QFont::AbsoluteSpacing);
  for (int at = 0; at < line.size(); ++at) {
    format.setFontLetterSpacing(CellsOf(line[at]) * cell - metrics_.horizontalAdvance(line[at]));
    setFormat(at, 1, format);
  }
}

}  // namespace vexa
