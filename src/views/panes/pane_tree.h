// How a page is divided: a binary tree whose leaves are the panes. It knows only geometry.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "platform/gui/paint/rect.h"

namespace vexa {

class TMultiViewChild;

// The part of its parent that a node takes, and also an edge of a node.
enum class Side : int32_t { kLeft = 1, kRight = 2, kTop = 3, kBottom = 4 };

Side Opposite(Side side);
// Whether a border on that side moves along the x axis.
constexpr bool IsSideways(Side side) { return side == Side::kLeft || side == Side::kRight; }
constexpr bool IsFirst(Side side) { return side == Side::kLeft || side == Side::kTop; }

// The smallest width or height of a pane.
constexpr int MinimumExtent(Side side) { return IsSideways(side) ? 100 : 50; }

struct PaneNode {
  bool IsLeaf() const { return !first; }
  // A leaf that is dragged out of the page's edge has no view until the button is released.
  bool IsVacant() const { return IsLeaf() && !view; }
  int Extent(Side along) const { return IsSideways(along) ? rect.Width() : rect.Height(); }

  PaneNode* parent = nullptr;
  // Left or top, and right or bottom. A node has both or neither.
  std::unique_ptr<PaneNode> first;
  std::unique_ptr<PaneNode> second;
  TMultiViewChild* view = nullptr;
  Side side = Side::kLeft;
  // Its share of the parent.
  float ratio = 1;
  Rect rect;
};

struct PaneEdge {
  PaneNode* node;
  Side side;
};

class PaneTree {
 public:
  // One vacant leaf.
  PaneTree();

  PaneNode& top() const { return *top_; }
  // From the first to the second child.
  std::vector<PaneNode*> Leaves() const;
  PaneNode* Find(const TMultiViewChild* view) const;

  // Gives every node its rectangle. A vacant leaf that is too small is widened, or removed where
  // there is no room for it.
  void LayoutAll(QSize page);

  // Moves the node's content aside for a vacant leaf on `side` of it, and returns that.
  PaneNode& Split(PaneNode& node, Side side, float ratio);
  // Its sibling takes the room. The only leaf stays.
  void Remove(PaneNode& leaf);

  // The outermost node whose edge lies under `point`.
  std::optional<PaneEdge> EdgeAt(QPoint point) const;
  // Moves the border between the children of `split` by up to `distance`, as far as the panes'
  // minimum sizes allow. Returns how far it went.
  int MoveBorder(PaneNode& split, int distance);

 private:
  std::unique_ptr<PaneNode> top_;
};

}  // namespace vexa
