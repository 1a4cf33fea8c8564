// Works the trade settings dialog.
#pragma once

#include <QStackedWidget>

#include "support/orderentry/panel_user.h"
#include "support/platform/waiting.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "tradewindow/settings/trade_settings_dialog.h"
#include "ui/controls/lists/xp_list_box.h"
#include "ui/controls/lists/xp_list_view.h"
#include "ui/controls/tabs/xp_tab_control.h"

namespace vexa {

// Answers its page: several tabs have controls of one name.
inline QWidget& OpenSettingsTab(TOptionDlg& dialog, const QString& caption) {
  auto& tabs = Find<TXPTabControl>(dialog, "XPTabControl1");
  // The tab is clicked as a user would do it, not set by index. If no caption matches, nothing is
  // clicked and the page that was already in front is returned.
  for (int tab = 0; tab < tabs.TabCount(); ++tab) {
    if (tabs.TabText(tab) == caption) Click(tabs, tabs.TabRect(tab).Center());
  }
  // The events are handled before the stack is asked for its current page, so that a switch still
  // under way is finished by then.
  DrainEvents();
  return *dialog.findChild<QStackedWidget*>()->currentWidget();
}

// The first that holds the text.
inline void ClickListRow(QWidget& page, const char* list_name, const QString& text) {
  auto& list = Find<TXPListBox>(page, list_name);
  // With no match, value(0) gives a null pointer, which the next line turns into a message that
  // names the list and the text.
  QListWidgetItem* item = list.findItems(text, Qt::MatchContains).value(0);
  if (!item) qFatal("%s has no row %s", list_name, qPrintable(text));
  // The item's rectangle is in viewport coordinates, so the row must be scrolled into view before
  // its middle can be clicked.
  list.scrollToItem(item);
  Click(*list.viewport(), list.visualItemRect(item).center());
}

enum class FieldPart { kTick, kCaption, kWidth };

// In the tab 表格设置.
inline void ClickField(QWidget& page, const QString& caption, FieldPart part) {
  constexpr int kIntoTheTick = 9;
  auto& list = Find<TXPListView>(page, "XPListView1");
  // The caption must be that of a listed field, since at(0) needs at least one match.
  const int row = list.indexOfTopLevelItem(list.findItems(caption, Qt::MatchExactly).at(0));
  const Rect cell = list.CellRect(row, part == FieldPart::kWidth ? 1 : 0);
  // Tick and caption share column 0 and differ by x alone. In a cell that begins at x 20 and is
  // 100 wide, the tick is clicked at 29 and the caption near 70.
  const int x = part == FieldPart::kTick ? cell.left + kIntoTheTick : cell.Center().x();
  Click(*list.viewport(), QPoint(x, cell.Center().y()));
}

// "合约 54", in brackets if it is hidden.
inline QStringList ListedFields(const QWidget& page) {
  const auto& list = Find<TXPListView>(page, "XPListView1");
  QStringList fields;
  for (int row = 0; row < list.RowCount(); ++row) {
    const QTreeWidgetItem& item = *list.topLevelItem(row);
    const QString text = item.text(0) + ' ' + item.text(1);
    fields << (item.checkState(0) == Qt::Checked ? text : '(' + text + ')');
  }
  return fields;
}

}  // namespace vexa
