// Works and reads the list of the stop dialog.
#pragma once

#include "orderentry/dialogs/stop_order_dialog.h"
#include "support/platform/waiting.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "ui/controls/lists/xp_list_view.h"

namespace vexa {

inline TXPListView& StopListOf(const QWidget& dialog) {
  return Find<TXPListView>(dialog, "XPListView1");
}

// "volume|stop|trailing|take-profit|validity" for each row.
inline QStringList ShownStopRows(const QWidget& dialog) {
  const TXPListView& list = StopListOf(dialog);
  QStringList rows;
  for (int row = 0; row < list.RowCount(); ++row) {
    QStringList cells;
    // Columns before the volume are left out, and those from there to the last are joined in the
    // list's order.
    for (int column = CodeOf(StopColumn::kVolume); column < list.columnCount(); ++column) {
      cells << list.topLevelItem(row)->text(column);
    }
    rows << cells.join(u'|');
  }
  return rows;
}

inline void ClickStopCell(QWidget& dialog, int row, StopColumn column) {
  TXPListView& list = StopListOf(dialog);
  // Scrolling moves the cells, so it comes before the rectangle is read. The click goes to the
  // viewport, where the cells are drawn.
  list.scrollToItem(list.topLevelItem(row));
  Click(*list.viewport(), list.CellRect(row, CodeOf(column)).Center());
}

// The editor stays open.
inline void TypeInStopCell(QWidget& dialog, int row, StopColumn column, const QString& text) {
  // The row gets a click in another column before the cell that is to take the text.
  ClickStopCell(dialog, row, StopColumn::kCreated);
  ClickStopCell(dialog, row, column);
  // An empty text has no keys to press, so Delete does the clearing.
  text.isEmpty() ? PressKey(Qt::Key_Delete) : TypeText(text);
}

}  // namespace vexa
