// Shows a text whose columns are lined up with blanks, as statements are: a Chinese character takes
// exactly the room of two others. No installed font does that by itself.
#pragma once

#include <QFontMetricsF>
#include <QSyntaxHighlighter>

namespace vexa {

inline constexpr char16_t kColumnTextFace[] = u"Fixedsys";
constexpr int CellsOf(QChar character) { return character.unicode() < 0x80 ? 1 : 2; }

// Belongs to the document, whose view must use font().
class ColumnText : public QSyntaxHighlighter {
 public:
  ColumnText(QTextDocument& document, int char_height);

  const QFont& font() const { return font_; }

 protected:
  void highlightBlock(const QString& line) override;

 private:
  QFont font_;
  QFontMetricsF metrics_;
};

}  // namespace vexa
