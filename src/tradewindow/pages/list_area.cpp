/*
 * Divides the page's area among the trading lists. SetList, ShowPage, resizing, new settings and
 * splitter drags all end in Arrange, which gives lists their places and hides the rest.
 * SplitListArea turns the stored shares into rectangles, and ShareOfExtent turns a dragged
 * position back into a share. Dragging changes only the local copy of the settings; dropping the
 * splitter passes the share on to be kept.
 */
#include "tradewindow/pages/list_area.h"

#include "tradesession/settings/list_shares.h"
#include "tradewindow/frame/drag_bar.h"

namespace vexa {
namespace {

// Shares count in millionths, so 250'000 is a quarter of the extent.
constexpr int64_t kWholeListShare = 1'000'000;
// Room for the buttons of the order list.
constexpr int kLeastListWidth = 164;
constexpr int kLeastPositionsWidth = 460;
constexpr int kUprightSplitterWidth = 2;

// What is left beside that share of the extent and the splitter.
int RestOfShare(int extent, int share) {
  // The product needs 64 bits: a share of 500'000 of 5'000 pixels is already 2'500'000'000, beyond
  // an int.
  return extent - static_cast<int>(share * int64_t{extent} / kWholeListShare) - DragBar::kThickness;
}

int ShareOfExtent(int part, int extent, int largest) {
  // Rounds up because RestOfShare rounds down. Part 1 of 3 becomes 333'334, which gives 1 again,
  // while 333'333 would give 0. The max avoids dividing by zero in an area without size.
  const int64_t share = (part * kWholeListShare + extent - 1) / std::max(extent, 1);
  return static_cast<int>(std::clamp<int64_t>(share, kLeastListShare, largest));
}

bool IsListCode(int code) { return code >= 0 && code < kListPlaceCount; }

}  // namespace

ListSplit SplitListArea(QSize area, const TradeSettings& settings) {
  const int width = area.width();
  const int height = area.height();
  if (!settings.left) {
    // The share belongs to the upper list: at height 600, a share of 400'000 gives it 240 and
    // starts the lower list one bar thickness further down. The max keeps the lower list's height
    // from going negative.
    const int top = height - std::max(RestOfShare(height, settings.p_percent), 0);
    const int bar = std::max(top - DragBar::kThickness, 0);
    return {
        {0, 0, width, bar}, {0, bar, width, DragBar::kThickness}, {0, top, width, height - top}};
  }
  constexpr int kPositions = CodeOf(ListPlace::kPositions);
  // Here the share is the right list's, and the left list gets what remains.
  int bar = RestOfShare(width, settings.p_percent_width);
  if (settings.lay_out_1 == kPositions) bar = std::max(bar, kLeastPositionsWidth);
  if (settings.lay_out_2 == kPositions) {
    bar = std::min(bar, width - kUprightSplitterWidth - kLeastPositionsWidth);
  }
  // In a narrow window the positions give way, so that neither list is lost.
  const int least = std::min(kLeastListWidth, width / 2);
  // This limit comes last and so overrides the width wanted for the positions. At width 500 with
  // the positions on the right, the bar is at most 38 before this and 164 after, leaving them 334.
  // Capping the least width at half the area keeps the clamp's bounds in order.
  bar = std::clamp(bar, least, width - least);
  const int left = bar + kUprightSplitterWidth;
  return {{0, 0, bar, height},
          {bar, 0, kUprightSplitterWidth, height},
          {left, 0, width - left, height}};
}

ListArea::ListArea(TradeSession& session)
    : SessionWatcher(session),
      session_(session),
      splitter_(new DragBar("Splitter3", [] { return Color::kButtonFace; }, this)) {
  setObjectName("Panel4");
  connect(splitter_, &DragBar::Dragged, this, &ListArea::DragSplitterTo);
  connect(splitter_, &DragBar::Dropped, this, &ListArea::KeepShares);
}

void ListArea::SetList(ListPlace place, QWidget& list) {
  list.setParent(this);
  lists_[CodeOf(place)] = &list;
  // setParent hides the widget, so Arrange has to show it again if it has a place.
  Arrange();
}

void ListArea::ShowPage(TradePage page) {
  page_ = page;
  Arrange();
}

QWidget* ListArea::MainList() const {
  for (QWidget* list : lists_) {
    // isHidden tells only whether the list itself was hidden, so the answer holds even while the
    // window is not on screen.
    if (list && !list->isHidden()) return list;
  }
  return nullptr;
}

void ListArea::Arrange() {
  const int first = settings_.lay_out_1;
  const int second = settings_.lay_out_2;
  const std::optional<ListPlace> only = kTradeFunctions[FunctionIndexOf(page_)].list;
  // Two lists need two different valid codes and a page without a list of its own. Otherwise one
  // list fills the area: the page's own, else the first setting if valid, else the second. If none
  // of these is valid, every list is hidden.
  const bool splits = !only && first != second && IsListCode(first) && IsListCode(second);

  std::array<std::optional<QRect>, kListPlaceCount> places;
  if (splits) {
    const ListSplit split = SplitListArea(size(), settings_);
    places[first] = split.first;
    places[second] = split.second;
    splitter_->setGeometry(split.splitter);
  } else if (const int code = only                ? CodeOf(*only)
                              : IsListCode(first) ? first
                                                  : second;
             IsListCode(code)) {
    places[code] = rect();
  }
  splitter_->setVisible(splits);
  for (int code = 0; code < kListPlaceCount; ++code) {
    // Places for which SetList has not been called yet are still null.
    if (!lists_[code]) continue;
    if (places[code]) lists_[code]->setGeometry(*places[code]);
    lists_[code]->setVisible(places[code].has_value());
  }
}

void ListArea::DragSplitterTo(QPoint global) {
  const QPoint end = mapFromGlobal(global) + QPoint(DragBar::kThickness, 0);
  if (settings_.left) {
    // The share is measured from the right edge. RestOfShare takes the bar's thickness off again,
    // so within the limits the splitter lands at the dragged x.
    settings_.p_percent_width = ShareOfExtent(width() - end.x(), width(), kLargestSideShare);
  } else {
    settings_.p_percent = ShareOfExtent(end.y(), height(), kLargestStackedShare);
  }
  Arrange();
}

void ListArea::KeepShares() {
  // Only the share for the current direction was dragged, so the other one is left alone.
  const auto share = settings_.left ? &TradeSettings::p_percent_width : &TradeSettings::p_percent;
  ChangeTradeSetting(session_, share, settings_.*share);
}

void ListArea::OnSettingsChanged() {
  // Replaces the whole copy, including a share from a drag that has not been dropped yet.
  settings_ = session_.settings();
  Arrange();
}

}  // namespace vexa
