#include "ui/controls/lists/xp_tree_view.h"

#include <QMouseEvent>

namespace vexa {

// Mouse, keys and code all end up here. The selection only ever follows the current node, so a
// refused change leaves no trace.
class TXPTreeView::Selection : public QItemSelectionModel {
 public:
  explicit Selection(TXPTreeView* tree) : QItemSelectionModel(tree->model(), tree), tree_(*tree) {}

  void setCurrentIndex(const QModelIndex& index, SelectionFlags) override {
    const QPersistentModelIndex wanted(index);
    if (wanted.isValid() && wanted != currentIndex()) {
      bool allow = true;
      Q_EMIT tree_.OnChanging(tree_.itemFromIndex(index), allow);
      if (!allow) return;
    }
    QItemSelectionModel::select(QItemSelection(wanted, wanted), ClearAndSelect);
    QItemSelectionModel::setCurrentIndex(wanted, NoUpdate);
  }

  using QItemSelectionModel::select;
  void select(const QItemSelection&, SelectionFlags) override {
    QItemSelectionModel::select(QItemSelection(currentIndex(), currentIndex()), ClearAndSelect);
  }

 private:
  TXPTreeView& tree_;
};

TXPTreeView::TXPTreeView(QWidget* parent) : QTreeWidget(parent) {
  setHeaderHidden(true);
  setUniformRowHeights(true);
  setSelectionModel(new Selection(this));
  connect(selectionModel(), &QItemSelectionModel::currentChanged, this,
          [this](const QModelIndex& now) {
            if (now.isValid()) Q_EMIT OnChange(itemFromIndex(now));
          });
}

QTreeWidgetItem* TXPTreeView::Add(const QString& text, QTreeWidgetItem* parent) {
  return new QTreeWidgetItem(parent ? parent : invisibleRootItem(), QStringList(text));
}

// Dragging selects nothing, or a refused node would be asked for again at every move.
void TXPTreeView::mouseMoveEvent(QMouseEvent* event) {
  if (event->buttons() == Qt::NoButton) QTreeWidget::mouseMoveEvent(event);
}

}  // namespace vexa
