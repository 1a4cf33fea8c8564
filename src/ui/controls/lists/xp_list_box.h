// Lists of texts, plain or with a tick before each.
#pragma once

#include <QListWidget>

#include "ui/controls/lists/item_delegate.h"
#include "ui/controls/scroll_code.h"

namespace vexa {

class TXPListBox : public QListWidget {
  Q_OBJECT

 public:
  explicit TXPListBox(QWidget* parent = nullptr);

  // Appends a row that carries a number of the owner's, and returns its index.
  int Add(const QString& text, qint64 data = 0);
  // Empty and 0 for an index outside the list.
  QString Text(int index) const;
  qint64 Data(int index) const;

  void SetMultiSelect(bool multi) { setSelectionMode(multi ? ExtendedSelection : SingleSelection); }
  // From the top down.
  QList<int> SelectedRows() const;
  // Each selected row changes places with its unselected neighbour: -1 is up, +1 down.
  void MoveSelected(int step);

  void SetItemHeight(int height);
  // Fills that many visible columns from the top down, and scrolls sideways. 0 is a plain list.
  void SetColumns(int columns);
  // Fewer columns show where they would be too narrow for a text this wide.
  void SetWidestText(int width);
  int widest_text() const { return widest_text_; }

  void doItemsLayout() override;

 Q_SIGNALS:
  // The user has clicked a row or moved to it by key. Selecting from code does not raise it.
  void OnClick();
  void OnDblClick();
  // While connected, it draws the rows.
  void OnDrawItem2(Canvas& canvas, int index, const Rect& rect, ItemState state);
  // The user has scrolled the list.
  void OnHScroll(ScrollCode code, int position);
  void OnVScroll(ScrollCode code, int position);

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;

 private:
  int VisibleColumns() const;
  void ReportScrolling(QScrollBar* bar, void (TXPListBox::*signal)(ScrollCode, int));

  ItemDelegate* delegate_;
  int columns_ = 0;
  int widest_text_ = 0;
  bool pressed_on_row_ = false;
};

class TXPCheckListBox : public TXPListBox {
  Q_OBJECT

 public:
  using TXPListBox::TXPListBox;

  bool Checked(int index) const;
  void SetChecked(int index, bool checked);

 Q_SIGNALS:
  // The user has ticked or cleared a row.
  void OnClickCheck(int index);

 protected:
  void rowsInserted(const QModelIndex& parent, int first, int last) override;
  bool edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) override;
};

}  // namespace vexa
