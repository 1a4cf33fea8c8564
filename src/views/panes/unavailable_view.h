// Stands in for a kind of view that this build lacks. It keeps the pane's records as they are, so
// that saving the page loses nothing.
#pragma once

#include "views/panes/multi_view_child.h"

namespace vexa {

class UnavailableView : public TMultiViewChild {
 public:
  using TMultiViewChild::TMultiViewChild;

  void Notify(const ViewNotice& notice) override;

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
};

}  // namespace vexa
