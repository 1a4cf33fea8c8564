// What a user does to a quote table with the mouse. Grid rows count from 1.
#pragma once

#include <QPoint>
#include <QString>

#include "marketdata/column_id.h"

class QWidget;

namespace vexa {

class TReport;

void DoubleClickTitle(TReport& table, ColumnId id);
// A ModalScript must answer the menu.
void OpenContextMenu(QWidget& widget);
// The text that a drag from that row carries; empty when none starts.
QString DragFromRow(TReport& table, int grid_row);
// False when the table refuses it. The row may lie below the last.
bool DropOnRow(TReport& table, int grid_row, const QString& text);

}  // namespace vexa
