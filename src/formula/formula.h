// What a formula is made of: its parameters, its lines and its calculation.
#pragma once

#include <array>
#include <vector>

#include "formula/catalogue.h"
#include "platform/os/color.h"

namespace vexa {

class FormulaCalculation;

// How a line is drawn. The remarks list its series where it has more than one.
enum class DrawKind : uint8_t {
  kCurve = 0,
  kSticks = 3,           // From zero, in the rising colour above it and the falling one below.
  kVolume = 7,           // VolumeSeries.
  kBars = 12,            // CandleSeries.
  kPicture = 13,         // The picture that the line's text names, on each bar that is not 0.
  kBackdrop = 15,        // A tint behind each bar that is not 0.
  kCandles = 17,         // CandleSeries.
  kTower = 21,           // TowerSeries.
  kPointAndFigure = 22,  // FigureSeries.
  kFixedText = 27,       // The line's text, while its newest value is not 0.
};

struct CandleSeries {
  enum { kHigh, kOpen, kLow, kClose, kCount };
};
struct VolumeSeries {
  enum { kSize, kOpen, kClose, kCount };
};
// A body runs from kFrom to kTo. Up to kTurn it lies within the body before and has the colour of
// kInnerTrend (1 or -1); from there on, that of its direction.
struct TowerSeries {
  enum { kFrom, kTurn, kTo, kInnerTrend, kCount };
};
// The newest column as it stands after a bar. Its ends count in boxes; kTrend is 1 or -1.
struct FigureSeries {
  enum { kTop, kBottom, kTrend, kColumn, kBox, kCount };
};

int SeriesCountOf(DrawKind kind);

// Leaves a line's decimals to the legend.
inline constexpr uint8_t kDefaultDecimals = 255;

struct FormulaLine {
  // "MA_N1_" stands for "MA" followed by the value of the parameter N1.
  QString name;
  DrawKind kind = DrawKind::kCurve;
  uint8_t decimals = kDefaultDecimals;
  QString text;
};

inline constexpr int kMinParameterValue = 1;
inline constexpr int kMaxParameterValue = 1000;
inline constexpr size_t kMaxParameters = 4;

// Those that a formula does not have are 0.
using ParameterValues = std::array<int, kMaxParameters>;

struct FormulaParameter {
  QString name;
  QString meaning;
  int value = kMinParameterValue;
  // Kept out of legends.
  bool hidden = false;
};

// The number is the group's id, and its position in menus.
enum class FormulaGroup : uint8_t { kMainChart, kTrend, kOscillator, kVolume };

struct ReferencedInstrument {
  // The market's folder.
  Gbk market;
  Gbk code;
};

struct Formula : FormulaDescriptor {
  // The plain kinds of chart have nothing to edit but their parameters in a period.
  bool IsEditable() const { return pane != FormulaPane::kMainChart; }

  FormulaGroup group = FormulaGroup::kMainChart;
  std::vector<FormulaParameter> parameters;
  std::vector<FormulaLine> lines;
  void (*calculate)(FormulaCalculation& calculation) = nullptr;
  // Of its averages, which the parameters are the lengths of.
  int reach = 0;
  // For the user to read.
  QString definition;
  // The instruments that it depends on beside the chart's.
  std::vector<ReferencedInstrument> references;
};

inline constexpr QStringView kArbitrageFormula = u"套利分析";

// The whole of what ZqCalc_GetIndexByNo describes; null for an unknown number.
const Formula* FormulaByNumber(int number);
// -1 for an unknown name.
int ZqCalc_GetIndexNo(GbkView name);

// Groups count from 0.
int ZqCalc_GetGroupCount();
QString ZqCalc_GetGroupName(int group);
FormulaGroup ZqCalc_GetGroupID(int group);
// Those that menus offer, in the order of their numbers.
std::vector<const Formula*> ListedFormulasOf(FormulaGroup group);

// The nearest sub-chart formula before (-1) or after (1) that number; null at the ends.
const Formula* NeighbouringSubFormula(int number, int direction);

// Appends to the table until the next ZqCalc_Init, and returns the number.
int AddFormula(Formula formula);

}  // namespace vexa
