// The list of all stored lines. Its buttons act on the ticked rows, and on the file at once.
#pragma once

#include <QWidget>

#include "drawing/store/line_record.h"

class QTreeWidgetItem;

namespace vexa {

class EToolTip;
class TXPListView;

class LineManagerPage : public QWidget {
  Q_OBJECT

 public:
  LineManagerPage();

 Q_SIGNALS:
  void OnFileChanged();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  enum class Action { kDelete, kHide, kShow };

  void LoadLines();
  void Apply(Action action);
  void TickAll(bool ticked);
  void SortBy(int column);
  void ShowCellTip(QPoint point);

  TXPListView* list_;
  EToolTip* tip_;
  // The whole file, by the places in it; each row holds its key. Nothing when it could not be read.
  std::optional<std::map<int, LKEEPER_VSL7>> records_;
};

}  // namespace vexa
