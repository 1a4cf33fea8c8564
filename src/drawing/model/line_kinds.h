// The kinds of drawn line. One table says how each is placed, laid out, drawn and hit.
#pragma once

#include <cstdint>
#include <span>

class QPoint;

namespace vexa {

struct LineFigure;
struct LineShape;

// The numbers are stored in files, and are the tags of the tool box's buttons.
enum class DrawingKind : uint16_t {
  kStraightLine = 1,
  kSegment = 2,
  kParallels = 3,
  kSine = 4,
  kGoldenSection = 5,
  kPercentLevels = 6,
  kArc = 7,
  kRectangle = 8,
  kGannFan = 9,
  kFibonacciTimes = 10,
  kCycleLines = 11,
  kSpeedLines = 12,
  kRegressionBand = 13,
  kRegressionChannel = 14,
  kText = 15,
  kUpArrow = 16,
  kDownArrow = 17,
  kDownRightArrow = 20,
  kDownLeftArrow = 21,
  kUpRightArrow = 22,
  kUpLeftArrow = 23,
  kHorizontal = 24,
  kVertical = 25,
  kUp45 = 26,
  kDown45 = 27,
  kCompoundLevels = 29,  // No tool draws it.
  kRay = 30,
  kChannel = 31,
  kArrowSegment = 32,
  kTriangle = 33,
  kWaveRuler = 34,
  kArcs = 35,
  kFibonacciExtension = 36,
  kMeasureTarget = 37,
  kEllipse = 38,
  kDistance = 39,
};

constexpr bool IsRegression(DrawingKind kind) {
  return kind == DrawingKind::kRegressionBand || kind == DrawingKind::kRegressionChannel;
}

struct DrawingKindInfo {
  enum Trait {
    // May be placed right of the last bar.
    kPastBars = 1 << 0,
    // An anchor goes where the line from another one through the pointer passes the bar.
    kAimed = 1 << 1,
    // A text or an arrow: it has no handles, and is hit in a box and moved as a whole.
    kGlyph = 1 << 2,
    // Lies at its prices, whatever the times of its anchors.
    kLevel = 1 << 3,
  };

  bool Has(Trait trait) const { return (traits & trait) != 0; }

  DrawingKind kind;
  const char* name;
  size_t anchor_count;
  int traits;
  // Null for a kind that is drawn from its anchors.
  void (*derive)(LineShape&);
  void (*draw)(const LineShape&, LineFigure&);
  // Null for a kind whose body is whatever is drawn of it.
  bool (*hits_body)(const LineShape&, QPoint) = nullptr;
};

std::span<const DrawingKindInfo> DrawingKinds();
// Null for a code that is no kind.
const DrawingKindInfo* FindDrawingKind(int code);

}  // namespace vexa
