/*
 * Builds a fixed tree of nested box layouts once and then drops widgets into its named places. The
 * constructor records a layout for each place in a map, and Place looks it up there. The layouts
 * belong to the frame through Qt's parentage, so the map's pointers are not deleted here.
 */
#include "shell/frame/frame_layout.h"

#include <QBoxLayout>
#include <QWidget>

namespace vexa {

FrameLayout::FrameLayout(QWidget& frame) : window_(frame) {
  auto* rows = new QVBoxLayout(&frame);
  auto* middle = new QHBoxLayout;
  auto* beside_bar = new QVBoxLayout;
  auto* above_dock = new QHBoxLayout;
  rows->setContentsMargins({});
  rows->setSpacing(0);
  // The frame has a smallest size of its own, whatever its bars would like.
  rows->setSizeConstraint(QLayout::SetNoConstraint);

  // The order of these calls is the order on the screen, from top to bottom in a column and from
  // left to right in a row.
  const auto add = [this](QBoxLayout* parent, FramePlace place, int stretch = 0) {
    parent->addLayout(places_[place] = new QHBoxLayout, stretch);
  };
  add(rows, FramePlace::kCaption);
  add(rows, FramePlace::kTopBar);
  add(rows, FramePlace::kQuickDeal);
  rows->addLayout(middle, 1);
  add(rows, FramePlace::kStatusBar);
  add(middle, FramePlace::kLeftBar);
  middle->addLayout(beside_bar, 1);
  beside_bar->addLayout(above_dock, 1);
  add(beside_bar, FramePlace::kTradeDock);
  // The page alone has a stretch among the places, and the layouts around it have one too, so
  // spare room in both directions goes to it.
  add(above_dock, FramePlace::kPage, 1);
  add(above_dock, FramePlace::kQuoteBoard);
}

void FrameLayout::Place(FramePlace place, QWidget& widget) {
  // The former place is not recorded, so all are tried; removeWidget does nothing where the widget
  // is absent.
  for (const auto& [_, layout] : places_) layout->removeWidget(&widget);
  // Widgets are appended, so those that share a place stand in the order of their placing. A new
  // FramePlace needs an `add` in the constructor, or this would look up a null layout.
  places_[place]->addWidget(&widget);
}

}  // namespace vexa
