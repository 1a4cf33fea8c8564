// Makes a view from its type code. The shell registers the kinds, so the page knows none of them.
#pragma once

#include <functional>
#include <map>

#include "views/panes/multi_view_child.h"

namespace vexa {

class ViewFactory {
 public:
  using Maker = std::function<TMultiViewChild*(const ViewSetup&)>;

  void Register(ViewType type, Maker maker) { makers_[type] = std::move(maker); }
  template <typename View>
  void Register(ViewType type) {
    Register(type, [](const ViewSetup& setup) { return new View(setup); });
  }

  bool Knows(ViewType type) const { return makers_.contains(type); }

  // The view belongs to the page. A code that is no kind of view gives an empty pane.
  TMultiViewChild* Create(const ViewSetup& setup) const;

 private:
  std::map<ViewType, Maker> makers_;
};

}  // namespace vexa
