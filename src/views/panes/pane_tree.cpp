#include "views/panes/pane_tree.h"

#include <algorithm>
#include <utility>

namespace vexa {
namespace {

constexpr int kEdgeThickness = 2;
// Free room around the panes. By it the page's own edge is easy to catch, and no tab or scroll bar
// of a view loses a click.
constexpr int kMargin = 4;

void TakeContent(PaneNode& to, PaneNode& from) {
  to.view = std::exchange(from.view, nullptr);
  to.first = std::move(from.first);
  to.second = std::move(from.second);
  if (!to.IsLeaf()) to.first->parent = to.second->parent = &to;
}

void ShareParent(PaneNode& child, float ratio) {
  child.parent->first->ratio = child.parent->second->ratio = 1 - ratio;
  child.ratio = ratio;
}

void GiveRoomToSibling(PaneNode& leaf) {
  PaneNode& parent = *leaf.parent;
  const auto sibling = std::move(IsFirst(leaf.side) ? parent.second : parent.first);
  TakeContent(parent, *sibling);
}

Rect StripOf(const Rect& whole, Side side, int thickness) {
  Rect strip = whole;
  if (side == Side::kLeft) strip.right = whole.left + thickness;
  if (side == Side::kRight) strip.left = whole.right - thickness;
  if (side == Side::kTop) strip.bottom = whole.top + thickness;
  if (side == Side::kBottom) strip.top = whole.bottom - thickness;
  return strip;
}

void LayoutNode(PaneNode& node) {
  if (node.IsLeaf()) return;
  for (PaneNode* child : {node.first.get(), node.second.get()}) {
    child->rect = StripOf(node.rect, child->side, qRound(node.Extent(child->side) * child->ratio));
    LayoutNode(*child);
  }
}

void FitVacantLeaf(PaneNode& leaf) {
  const int room = leaf.parent->Extent(leaf.side);
  const int minimum = MinimumExtent(leaf.side);
  if (static_cast<int>(room * leaf.ratio) >= minimum) return;
  if (room < 2 * minimum) {
    GiveRoomToSibling(leaf);
  } else {
    ShareParent(leaf, static_cast<float>(minimum) / room);
  }
}

void CollectLeaves(PaneNode& node, std::vector<PaneNode*>& leaves) {
  if (node.IsLeaf()) return leaves.push_back(&node);
  CollectLeaves(*node.first, leaves);
  CollectLeaves(*node.second, leaves);
}

std::optional<Side> SideAt(const Rect& whole, int thickness, QPoint point) {
  for (Side side : {Side::kLeft, Side::kRight, Side::kTop, Side::kBottom}) {
    if (StripOf(whole, side, thickness).Contains(point)) return side;
  }
  return std::nullopt;
}

std::optional<PaneEdge> FindEdge(PaneNode& node, QPoint point) {
  if (const auto side = SideAt(node.rect, kEdgeThickness, point)) return PaneEdge{&node, *side};
  if (node.IsLeaf()) return std::nullopt;
  const auto in_first = FindEdge(*node.first, point);
  return in_first ? in_first : FindEdge(*node.second, point);
}

// How many panes lie in a row along that axis, at the most.
int PanesAlong(const PaneNode& node, Side along) {
  if (node.IsLeaf()) return node.view ? 1 : 0;
  const int first = PanesAlong(*node.first, along);
  const int second = PanesAlong(*node.second, along);
  return IsSideways(node.first->side) == IsSideways(along) ? first + second
                                                           : std::max(first, second);
}

int RoomToShrink(const PaneNode& node) {
  const int minimum = PanesAlong(node, node.side) * MinimumExtent(node.side);
  return std::max(node.Extent(node.side) - minimum, 0);
}

}  // namespace

Side Opposite(Side side) {
  if (IsSideways(side)) return IsFirst(side) ? Side::kRight : Side::kLeft;
  return IsFirst(side) ? Side::kBottom : Side::kTop;
}

PaneTree::PaneTree() : top_(std::make_unique<PaneNode>()) {}

std::vector<PaneNode*> PaneTree::Leaves() const {
  std::vector<PaneNode*> leaves;
  CollectLeaves(*top_, leaves);
  return leaves;
}

PaneNode* PaneTree::Find(const TMultiViewChild* view) const {
  const std::vector<PaneNode*> leaves = Leaves();
  const auto found = std::ranges::find(leaves, view, &PaneNode::view);
  return found == leaves.end() ? nullptr : *found;
}

void PaneTree::LayoutAll(QSize page) {
  // Each pane leaves its last row and column free; at the page's edge those are of the margin.
  top_->rect = Rect({}, page).Inset(kMargin).Adjusted(0, 0, 1, 1);
  if (PaneNode* vacant = Find(nullptr); vacant && vacant->parent) FitVacantLeaf(*vacant);
  LayoutNode(*top_);
}

PaneNode& PaneTree::Split(PaneNode& node, Side side, float ratio) {
  auto old = std::make_unique<PaneNode>(PaneNode{.parent = &node, .side = Opposite(side)});
  auto added = std::make_unique<PaneNode>(PaneNode{.parent = &node, .side = side});
  PaneNode& leaf = *added;
  TakeContent(*old, node);
  node.first = std::move(IsFirst(side) ? added : old);
  node.second = std::move(IsFirst(side) ? old : added);
  ShareParent(leaf, ratio);
  LayoutNode(node);
  return leaf;
}

void PaneTree::Remove(PaneNode& leaf) {
  if (leaf.parent) GiveRoomToSibling(leaf);
  LayoutNode(*top_);
}

std::optional<PaneEdge> PaneTree::EdgeAt(QPoint point) const {
  const Rect page = top_->rect.Adjusted(0, 0, -1, -1).Inset(-kMargin);
  if (const auto side = SideAt(page, kMargin + kEdgeThickness, point)) {
    return PaneEdge{top_.get(), *side};
  }
  return FindEdge(*top_, point);
}

int PaneTree::MoveBorder(PaneNode& split, int distance) {
  PaneNode& first = *split.first;
  distance = std::clamp(distance, -RoomToShrink(first), RoomToShrink(*split.second));
  if (distance == 0) return 0;
  const float extent = first.Extent(first.side) + distance;
  ShareParent(first, std::min(extent / split.Extent(first.side), 1.0f));
  LayoutNode(split);
  return distance;
}

}  // namespace vexa
