// The rows or the columns of a grid: their sizes, which of them show, and where.
// Nothing here walks more cells than fit on screen.
#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

namespace vexa {

class GridAxis {
 public:
  // The pixels of one cell; its grid line follows at `end`.
  struct Span {
    int index;
    int begin;
    int end;
  };

  explicit GridAxis(int default_size) : default_size_(default_size) {}

  int count() const { return count_; }
  int fixed() const { return fixed_; }
  int first() const { return first_; }  // The first scrolled cell that shows.
  int current() const { return current_; }
  int default_size() const { return default_size_; }
  int line_width() const { return line_width_; }

  // These keep `first` and `current` among the scrolled cells.
  void SetCount(int count);
  void SetFixed(int fixed);
  void SetFirst(int index) { first_ = Scrollable(index); }
  void SetCurrent(int index) { current_ = Scrollable(index); }
  int Scrollable(int index) const;

  void SetLineWidth(int width) { line_width_ = width; }
  void SetView(int begin, int end);

  int Size(int index) const;
  void SetSize(int index, int size);
  // Gives every cell this size.
  void SetDefaultSize(int size);
  // The cell takes its size along, and stays current if it was.
  void Move(int from, int to);

  // The fixed cells, then the scrolled ones; the last may be cut.
  std::vector<Span> Shown() const;
  std::optional<Span> SpanOf(int index) const;
  std::optional<Span> SpanAt(int pixel) const;

  // Scrolled cells that show in full; at least one if there is any.
  int FullyVisible() const;
  // The lowest `first` with which the cell shows in full.
  int FirstEndingWith(int index) const;
  int LastFirst() const { return FirstEndingWith(count_ - 1); }
  // The nearest `first` with which the cell shows in full.
  int FirstRevealing(int index) const;

 private:
  template <typename Predicate>
  std::optional<Span> FindShown(Predicate matches) const;

  int count_ = 5;
  int fixed_ = 1;
  int first_ = 1;
  int current_ = 1;
  int default_size_;
  int line_width_ = 0;
  int view_begin_ = 0;
  int view_end_ = 0;
  std::unordered_map<int, int> sizes_;  // Those that differ from the default.
};

}  // namespace vexa
