// Any Formula.ini and any bars calculate to sound ranges, and draw inside the plot and its axis.
// The input is the file, a zero byte, a FuzzedPane, and bars.
#include "core/process_values.h"
#include "core/settings/theme.h"
#include "platform/gui/paint/image.h"
#include "support/core/core_home.h"
#include "support/indicator/test_bars.h"
#include "support/offscreen.h"

namespace vexa {
namespace {

constexpr QSize kFuzzedImage{340, 280};
constexpr int kFuzzedMargin = 10;

// Read byte for byte from the input, so reordering or resizing a field changes what every stored
// input means.
struct FuzzedPane {
  uint32_t divisor;
  uint8_t width;
  uint8_t height;
  // In quarters of a pixel.
  uint8_t bar_width;
  uint8_t reversed;
};

void CheckFormula(GbkView name, TestBars& bars, const FuzzedPane& pane) {
  CVxIndex2 index = bars.Indicator(name);
  index.Calculate(bars.Data(), bars.bars.size() / 2);
  index.selected = true;
  // At most 255 each way from 10, so the pane ends by 265 and fits the image of 340 by 280.
  const Rect rect({kFuzzedMargin, kFuzzedMargin}, QSize(pane.width, pane.height));
  // Gives 0.25 to 64 pixels and never zero.
  IndicatorPlot plot = bars.Plot(index, rect, (pane.bar_width + 1) / 4.0, 0);
  plot.reversed = pane.reversed & 1;
  // Turns down a span that is zero, subnormal, infinite or not a number, and then a negative one.
  if (!std::isnormal(plot.range.Span()) || plot.range.Span() < 0) std::abort();

  const Color background = ThemeColors[ThemeColor::kBackground];
  const int axis_right = kFuzzedImage.width() - kFuzzedMargin;
  QImage image = MakeImage(kFuzzedImage, background);
  DrawWholePane(image, index, plot, axis_right);
  index.HitTest(rect.Center(), plot);
  // Paints over the pane and its axis. Any pixel still unlike a blank image was drawn outside
  // them.
  Canvas(&image).Fill({rect.left, rect.top, axis_right, rect.bottom}, background);
  if (image != MakeImage(kFuzzedImage, background)) std::abort();
}

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace vexa;
  StartOffscreen();
  static const CoreHome home(TempHome::Content::kShipped);
  // Without a zero byte the whole input is the file, nothing is left for a pane, and the run ends
  // after the formulas are loaded.
  const size_t file_size = std::find(data, data + size, 0) - data;
  WriteBytes(UserFolder() + "Formula.ini", {data, file_size});
  ZqCalc_Init();

  ByteView rest(data + file_size, size - file_size);
  // The first read drops the zero byte itself.
  const auto pane = rest.Read<uint8_t>() ? rest.Read<FuzzedPane>() : std::nullopt;
  if (!pane) return 0;
  TestBars bars{.record = {.divisor = pane->divisor}};
  while (auto bar = rest.Read<KLineBar>()) {
    // The time is replaced by one made from the bar's position, while the other fields stay as
    // read. Leftover bytes too few for a bar end the loop.
    bar->time = TestBars::TimeOf(static_cast<int>(bars.bars.size()));
    bars.bars.push_back(*bar);
  }
  for (int number = 1; number <= ZqCalc_GetIndexCount(); ++number) {
    CheckFormula(FormulaByNumber(number)->name, bars, *pane);
  }
  return 0;
}
