#include "tradewindow/lists/table/list_export.h"

#include "tradewindow/export_file.h"

namespace vexa {
namespace {

template <typename CellText>
QString CsvLine(const TradeListView& list, CellText text_at) {
  QString line = text_at(0);
  for (int place = 1; place < list.rows().columnCount(); ++place) {
    if (list.columnWidth(place) == 0) continue;
    line += u',' + text_at(place).remove(u'　').replace(u',', u'，');
  }
  return line + "\r\n";
}

}  // namespace

Gbk ListAsCsv(const TradeListView& list) {
  const std::vector<ShownColumn>& columns = list.rows().columns();
  QString text = CsvLine(list, [&](int place) { return QString(columns[place].caption); });
  for (int row = 0; row < list.rows().rowCount(); ++row) {
    text += CsvLine(list, [&](int place) { return list.rows().CellText(row, columns[place].id); });
  }
  return Gbk(text);
}

void ExportListToCsv(TradeListView& list) {
  ExportToChosenFile(list, "CSV File (*.csv)", ".csv", ListAsCsv(list), EndingRule::kAnywhere);
}

}  // namespace vexa
