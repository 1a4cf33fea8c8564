#include "views/panes/retired_views.h"

#include <QApplication>
#include <QThread>
#include <QWidget>

namespace vexa {
namespace {

constexpr std::chrono::milliseconds kRetryInterval{250};

bool InsideNestedLoop() {
  return QThread::currentThread()->loopLevel() > 1 || QApplication::activeModalWidget() ||
         QApplication::activePopupWidget();
}

}  // namespace

RetiredViews::RetiredViews() {
  timer_.setSingleShot(true);
  timer_.callOnTimeout([this] { DeleteIfSafe(); });
}

RetiredViews::~RetiredViews() = default;

void RetiredViews::Add(QWidget* view) {
  views_.emplace_back(view);
  timer_.start(0);
}

void RetiredViews::DeleteIfSafe() {
  if (InsideNestedLoop()) {
    timer_.start(kRetryInterval);
  } else {
    views_.clear();
  }
}

}  // namespace vexa
