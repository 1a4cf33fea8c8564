// Plays the trader's hands and eyes at a trade list. Columns are named by their captions.
#pragma once

#include <QTest>

#include "support/platform/waiting.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "tradewindow/lists/table/list_view.h"

namespace vexa {

inline int ColumnIdOf(const TradeListView& list, const QString& caption) {
  for (const ShownColumn& column : list.rows().columns()) {
    if (caption == column.caption) return column.id;
  }
  qFatal("no column %s is shown", qPrintable(caption));
}

// One text for each row, with "|" between its cells; those of all shown columns unless named.
inline QStringList ListedRows(const TradeListView& list, QStringList captions = {}) {
  if (captions.isEmpty()) {
    for (const ShownColumn& column : list.rows().columns()) captions.append(column.caption);
  }
  QStringList rows;
  for (int row = 0; row < list.rows().rowCount(); ++row) {
    QStringList cells;
    for (const QString& caption : captions) {
      cells.append(list.rows().CellText(row, ColumnIdOf(list, caption)));
    }
    rows.append(cells.join(u'|'));
  }
  return rows;
}

// Time passes, as QTest's own clock hardly does: what is clicked next was not clicked while an
// order waited for its number.
inline void LookAtLists() {
  constexpr int kMinute = 60'000;
  QTest::lastMouseTimestamp += kMinute;
}

// Scrolls it into view.
inline QPoint SpotOfCell(TradeListView& list, int row, const QString& caption = "合约") {
  DrainEvents();
  list.RevealRow(row);
  list.RevealColumn(ColumnIdOf(list, caption));
  return list.CellRect(row, ColumnIdOf(list, caption)).Center();
}

inline void ClickCell(TradeListView& list, int row, const QString& caption = "合约") {
  Click(*list.viewport(), SpotOfCell(list, row, caption));
}

// With Ctrl from the second on.
inline void ClickRows(TradeListView& list, const std::vector<int>& rows) {
  Qt::KeyboardModifiers modifiers;
  for (const int row : rows) {
    const QPoint spot = SpotOfCell(list, row, list.rows().columns().front().caption);
    QTest::mouseClick(list.window()->windowHandle(), Qt::LeftButton, modifiers,
                      list.viewport()->mapTo(list.window(), spot));
    modifiers = Qt::ControlModifier;
  }
}

inline void DoubleClickRow(TradeListView& list, int row) {
  DoubleClick(*list.viewport(), SpotOfCell(list, row));
}

// A ModalScript must be there to answer the menu.
inline void RightClickRow(TradeListView& list, int row) {
  Click(*list.viewport(), SpotOfCell(list, row), Qt::RightButton);
}

}  // namespace vexa
