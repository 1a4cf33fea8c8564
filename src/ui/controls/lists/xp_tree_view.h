// A tree with one selected node, whose owner may refuse a change of it.
#pragma once

#include <QTreeWidget>

namespace vexa {

class TXPTreeView : public QTreeWidget {
  Q_OBJECT

 public:
  explicit TXPTreeView(QWidget* parent = nullptr);

  // Appends a node below `parent`, or at the top level.
  QTreeWidgetItem* Add(const QString& text, QTreeWidgetItem* parent = nullptr);

 Q_SIGNALS:
  // Both follow setCurrentItem as they do the user; a QSignalBlocker on the tree keeps them quiet.
  // `allow` starts out true.
  void OnChanging(QTreeWidgetItem* node, bool& allow);
  void OnChange(QTreeWidgetItem* node);

 protected:
  void mouseMoveEvent(QMouseEvent* event) override;

 private:
  class Selection;
};

}  // namespace vexa
