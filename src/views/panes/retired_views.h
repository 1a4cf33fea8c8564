// Deletes the views that have left the page, once none of their handlers can still be running.
//
// deleteLater() is not enough: a view replaced while its own menu or dialog is open would be
// deleted inside that menu's event loop.
#pragma once

#include <memory>
#include <vector>

#include <QTimer>

class QWidget;

namespace vexa {

class RetiredViews {
 public:
  RetiredViews();
  ~RetiredViews();

  void Add(QWidget* view);

 private:
  void DeleteIfSafe();

  std::vector<std::unique_ptr<QWidget>> views_;
  QTimer timer_;
};

}  // namespace vexa
