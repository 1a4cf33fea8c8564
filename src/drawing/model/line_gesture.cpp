/*
 * Carries a line through placing or moving, driven by pointer positions. TrackMouse updates the
 * working copy on each move, and Click runs it once more before deciding whether the result is
 * accepted. A new line grows by one anchor per accepted click until its kind's count is reached. A
 * finished line is rebuilt from `original_` every time, so steps do not add up and a refused
 * position leaves nothing behind in the next one.
 */
#include "drawing/model/line_gesture.h"

#include <algorithm>
#include <cmath>

#include "drawing/kinds/measures.h"
#include "indicator/chart_math.h"

namespace vexa {
namespace {

constexpr int kClickSlip = 3;

// The steps that keep each of some values within its bounds. Standing still is always among them.
class StepRange {
 public:
  void Keep(int value, int lowest, int highest) {
    // A value of 5 within 0 to 9 allows steps from -5 to 4. A value of 12 is already outside: it
    // may go back but no further out, since the upper limit becomes 0 instead of -3.
    least_ = std::max(least_, std::min(lowest - value, 0));
    most_ = std::min(most_, std::max(highest - value, 0));
  }
  int Limit(int step) const { return std::clamp(step, least_, most_); }

 private:
  int least_ = std::numeric_limits<int>::min();
  int most_ = std::numeric_limits<int>::max();
};

// Whether the anchors, of which `moved` has just been set, still make a figure of the kind.
bool SuitsKind(const LineShape& shape, size_t moved) {
  const std::vector<QPoint>& at = shape.anchors;
  switch (shape.line.kind) {
    case DrawingKind::kChannel:
    case DrawingKind::kTriangle:
      // Refuses three points nearly in a row, judged by whether the moved one lies near the
      // segment between the other two.
      return at.size() < 3 ||
             !PointNearSegment(at[moved], at[(moved + 1) % 3], at[(moved + 2) % 3]);
    case DrawingKind::kWaveRuler:
    case DrawingKind::kMeasureTarget:
      return moved > 1 || SpansPrices(shape);
    case DrawingKind::kFibonacciExtension:
      // The anchors must run strictly from left to right, so two on the same bar are refused.
      return std::ranges::adjacent_find(at, std::greater_equal(), &QPoint::x) == at.end();
    default:
      return true;
  }
}

}  // namespace

// `hit` must not be kLineMissed, as -1 would become a huge anchor index. A glyph answers with its
// anchor's index, yet it is moved as a whole too.
LineGesture::LineGesture(const TLine& line, int hit, QPoint point)
    : line_(line),
      original_(line),
      current_(hit == kLineBodyHit ? 0 : hit),
      moves_whole_(hit == kLineBodyHit || line.info().Has(DrawingKindInfo::kGlyph)),
      drag_origin_(point) {}

void LineGesture::TrackMouse(const CLineContext& context, LinePointer pointer) {
  const QPoint way = pointer.point - drag_origin_;
  // Once set it stays set, even if the pointer returns to where it started.
  dragged_ |= std::max(std::abs(way.x()), std::abs(way.y())) > kClickSlip;
  pointer.point = context.ClampToChart(pointer.point);
  if (original_) line_ = *original_;
  // Without this, mapping the unmoved pointer would shift the anchor to a bar's time and a row's
  // price, and Click could no longer tell that the line is unchanged.
  if (original_ && pointer.point == drag_origin_) return;
  if (moves_whole_) return MoveBy(context, pointer.point - drag_origin_);
  // Makes room for the candidate: the first call on a blank line creates its first anchor.
  if (placing()) line_.anchors.resize(current_ + 1);
  line_.anchors[current_] = MapCandidate(context, pointer, true);
}

LineGesture::Outcome LineGesture::Click(const CLineContext& context, LinePointer pointer,
                                        bool lenient) {
  pointer.point = context.ClampToChart(pointer.point);
  TrackMouse(context, pointer);
  if (placing()) return PlaceAnchor(context, pointer, lenient);
  // An unchanged line is accepted without a check, so a plain click on an existing one is not
  // refused for its shape.
  const bool fits = moves_whole_ || line_ == *original_ || CheckNewAnchor(context, lenient);
  return fits ? Outcome::kDone : Outcome::kRefused;
}

// Anchors that are in view stay in view, and the others on the loaded bars.
void LineGesture::MoveBy(const CLineContext& context, QPoint offset) {
  const std::optional<LineShape> shape = LayOutLine(*original_, context);
  if (!shape) return;
  StepRange across, down;
  for (const int bar : shape->bars) {
    across.Keep(bar, 0, context.BarCount() - 1);
    if (context.IsShown(bar)) across.Keep(bar, context.first_bar, context.LastShown());
  }
  for (const QPoint anchor : shape->anchors) {
    // The left edge stands in for the anchor's x, so that only its row decides whether it is in
    // view.
    if (context.Holds({context.rect.left, anchor.y()})) {
      down.Keep(anchor.y(), context.rect.top, context.rect.bottom - 1);
    }
  }
  // Rounds to whole bars: with a pitch of 8, an offset of 13 pixels moves the line by 2 bars.
  const int bars = across.Limit(TruncatedPixel(std::round(offset.x() / context.Pitch())));
  const double rise = context.PriceAt(down.Limit(offset.y())) - context.PriceAt(0);
  for (size_t i = 0; i < line_.anchors.size(); ++i) {
    const int bar = shape->bars[i];
    // The limits above keep `bar + bars` within the axis. A purely vertical move leaves the stamps
    // alone, since a time between two bars would otherwise be replaced by the later bar's. An
    // anchor before the bars has no index to shift and keeps its time.
    if (bars != 0 && bar != kBeforeBars) line_.anchors[i].stamp = context.bar_times[bar + bars];
    line_.anchors[i].price = static_cast<float>(line_.anchors[i].price + rise);
  }
}

LineAnchor LineGesture::MapCandidate(const CLineContext& context, LinePointer pointer,
                                     bool aimed) const {
  if (const auto snapped = pointer.snap ? context.SnapToBar(pointer.point) : std::nullopt) {
    return *snapped;
  }
  // The first anchor aims from the second, and any other from the one before it. While the first
  // is being placed there is no second, and the size check turns aiming off.
  const size_t reference = current_ == 0 ? 1 : current_ - 1;
  aimed = aimed && line_.info().Has(DrawingKindInfo::kAimed) && reference < line_.anchors.size();
  return context.FromPixel(pointer.point,
                           aimed ? context.ToPixel(line_.anchors[reference]) : std::nullopt);
}

bool LineGesture::CheckNewAnchor(const CLineContext& context, bool lenient) const {
  if (placing() && current_ == 0) return true;
  const std::optional<LineShape> shape = LayOutLine(line_, context);
  if (!shape) return false;
  // Safe to dereference only after LayOutLine has succeeded, which means that every anchor's time
  // was found.
  const auto pixel = [&](size_t anchor) { return *context.ToPixel(line_.anchors[anchor]); };
  // On the same bar, a slipped release needs at least 3 rows between anchors; otherwise one row is
  // enough.
  const int slip = placing() && !lenient ? kClickSlip : 1;
  for (size_t earlier = 0; earlier < current_; ++earlier) {
    const QPoint away = pixel(current_) - pixel(earlier);
    if (away.x() == 0 && std::abs(away.y()) < slip) return false;
  }
  return SuitsKind(*shape, current_);
}

LineGesture::Outcome LineGesture::PlaceAnchor(const CLineContext& context, LinePointer pointer,
                                              bool lenient) {
  const DrawingKindInfo& info = line_.info();
  const int x = pointer.point.x();
  const bool astray = context.IsPastBars(x) && !info.Has(DrawingKindInfo::kPastBars);
  if (astray || context.IsOnEarlierDay(x) || !CheckNewAnchor(context, lenient))
    return Outcome::kRefused;
  // The last anchor keeps the aimed position that TrackMouse has given it.
  if (current_ + 1 == info.anchor_count) return Outcome::kDone;
  // Level with the pointer, or else this press's release would count as the next anchor.
  const LineAnchor placed = MapCandidate(context, pointer, false);
  line_.anchors[current_++] = placed;
  // The next anchor starts on top of this one and follows the pointer from the next TrackMouse.
  line_.anchors.push_back(placed);
  return Outcome::kContinues;
}

}  // namespace vexa
