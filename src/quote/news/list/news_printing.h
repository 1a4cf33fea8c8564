// Prints headlines or an article.
#pragma once

#include <QStringList>

class QWidget;

namespace vexa {

enum class PrintedPages { kFirst, kAll };

// Asks for the printer first, and reports a failure.
void PrintNews(QWidget& owner, const QStringList& lines, PrintedPages pages);

}  // namespace vexa
