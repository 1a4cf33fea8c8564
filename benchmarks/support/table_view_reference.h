// What our tables are measured against: Qt's own, over a model that has its texts ready.
#pragma once

#include <vector>

#include <QTableView>

namespace vexa {

struct ReferenceCell {
  QString text;
  QColor color;
};
using ReferenceRow = std::vector<ReferenceCell>;

struct ReferenceLook {
  QSize size;
  QFont font;
  int row_height = 0;
  QStringList titles;
  std::vector<int> column_widths;
};

// Without grid lines or scroll bars, and on the screen once it is made.
class TableViewReference : public QTableView {
 public:
  TableViewReference(const ReferenceLook& look, std::vector<ReferenceRow> rows);

  // Tells the view, as any model does.
  void ChangeRow(int row, const ReferenceRow& cells);

 private:
  class Model;

  Model* model_;
};

}  // namespace vexa
