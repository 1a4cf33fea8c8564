#include "ui/grid/grid_axis.h"

#include <algorithm>

namespace vexa {

void GridAxis::SetCount(int count) {
  count_ = std::max(count, 1);
  std::erase_if(sizes_, [this](const auto& entry) { return entry.first >= count_; });
  SetFirst(first_);
  SetCurrent(current_);
}

void GridAxis::SetFixed(int fixed) {
  fixed = std::max(fixed, 0);
  if (fixed == fixed_) return;
  fixed_ = fixed;
  SetFirst(fixed_);
  SetCurrent(fixed_);
}

int GridAxis::Scrollable(int index) const { return std::max(fixed_, std::min(index, count_ - 1)); }

void GridAxis::SetView(int begin, int end) {
  view_begin_ = begin;
  view_end_ = end;
}

int GridAxis::Size(int index) const {
  const auto own = sizes_.find(index);
  return own != sizes_.end() ? own->second : default_size_;
}

void GridAxis::SetSize(int index, int size) {
  if (size == default_size_) {
    sizes_.erase(index);
  } else if (index >= 0 && index < count_) {
    sizes_[index] = std::max(size, 0);
  }
}

void GridAxis::SetDefaultSize(int size) {
  default_size_ = std::max(size, 1);
  sizes_.clear();
}

void GridAxis::Move(int from, int to) {
  const int step = from < to ? 1 : -1;
  const int moved_size = Size(from);
  const bool moved_is_current = current_ == from;
  for (int i = from; i != to; i += step) {
    SetSize(i, Size(i + step));
    if (current_ == i + step) current_ = i;
  }
  SetSize(to, moved_size);
  if (moved_is_current) current_ = to;
}

template <typename Predicate>
std::optional<GridAxis::Span> GridAxis::FindShown(Predicate matches) const {
  int position = view_begin_;
  for (int index = 0; position < view_end_; ++index) {
    if (index == fixed_) index = first_;
    if (index >= count_) break;
    const Span span{index, position, position + Size(index)};
    if (matches(span)) return span;
    position = span.end + line_width_;
  }
  return std::nullopt;
}

std::vector<GridAxis::Span> GridAxis::Shown() const {
  std::vector<Span> spans;
  FindShown([&](const Span& span) {
    spans.push_back(span);
    return false;
  });
  return spans;
}

std::optional<GridAxis::Span> GridAxis::SpanOf(int index) const {
  if (index >= fixed_ && index < first_) return std::nullopt;
  return FindShown([index](const Span& span) { return span.index == index; });
}

std::optional<GridAxis::Span> GridAxis::SpanAt(int pixel) const {
  if (pixel < view_begin_ || pixel >= view_end_) return std::nullopt;
  return FindShown([&](const Span& span) { return pixel < span.end + line_width_; });
}

int GridAxis::FullyVisible() const {
  int visible = 0;
  FindShown([&](const Span& span) {
    if (span.index >= fixed_ && span.end <= view_end_) ++visible;
    return false;
  });
  return count_ > fixed_ ? std::max(visible, 1) : 0;
}

int GridAxis::FirstEndingWith(int index) const {
  index = Scrollable(index);
  int room = view_end_ - view_begin_ - Size(index);
  for (int i = 0; i < fixed_; ++i) room -= Size(i) + line_width_;
  for (; index > fixed_; --index) {
    room -= Size(index - 1) + line_width_;
    if (room < 0) break;
  }
  return index;
}

int GridAxis::FirstRevealing(int index) const {
  return index <= first_ ? Scrollable(index) : std::max(first_, FirstEndingWith(index));
}

}  // namespace vexa
