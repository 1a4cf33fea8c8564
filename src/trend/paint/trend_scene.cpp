#include "trend/paint/trend_scene.h"

#include <algorithm>
#include <cmath>

#include "core/large_units.h"
#include "core/no_value.h"
#include "core/percent.h"
#include "core/settings/theme.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/market_data.h"
#include "marketdata/market/market_table.h"
#include "marketdata/market/shown_facts.h"
#include "platform/os/numbers.h"
#include "views/view_paint.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

constexpr int kTrendTitleHeight = 18;
constexpr int kPriceWindowTop = 36;
constexpr int kTimeStripHeight = 16;

constexpr float kPriceShareOfTwo = 2.0F / 3;
constexpr int kValueAxisPadding = 8;
// Between the volume window's frame and its highest value.
constexpr int kVolumeHeadroom = 4;
// What is further outside a window than this is of no use, and might overflow a painter.
constexpr double kFarthestPixel = 100'000;
constexpr double kMostPlainLots = 1e7;
constexpr double kMostUnitsWithDecimals = 100;

// The scale depends on the width of the windows, so the axes go by the quote, with a digit to
// spare.
int PriceAxisWidth(const TrendLook& look, const Font& font) {
  int widest = font.Width("000000");
  if (const IDS* name = GetNameRecord(look.stock)) {
    const int32_t reference = ValueOrZero(GetRefPrice(name));
    const int32_t price =
        reference != 0 ? reference : ValueOrZero(GetQuoteRecord(look.stock)->last);
    widest = std::max(widest, font.Width(look.prices.Text(*name, price) + u'0'));
  }
  return widest + kValueAxisPadding;
}

bool MarketKnowsInterest(STKPTR stock) {
  const TMarketData* market = FindMarketByIndex(stock.market);
  return market && KeepsOpenInterest(market->kind());
}

TrendFit FitOf(const TrendLook& look) {
  if (look.ticks) return TrendFit::kTrades;
  return look.Has(kTrendNotCentredProperty) ? TrendFit::kLines : TrendFit::kAboutReference;
}

double RowOfValue(const Rect& window, double value, double low, double high) {
  if (high <= low) return window.bottom;
  const double row = window.Height() * (1 - (value - low) / (high - low)) + window.top;
  return std::clamp(row, -kFarthestPixel, kFarthestPixel);
}

double ValueOfRow(const Rect& window, int y, double low, double high) {
  return window.Height() > 0 ? high - (high - low) * (y - window.top) / window.Height() : low;
}

}  // namespace

TrendLayout TrendLayout::For(const TrendLook& look) {
  const Font font = FontOf(ThemeFont::kAxis);
  const int width = look.size.width();
  const int left = PriceAxisWidth(look, font);
  const int right =
      std::max(width - font.Width("+00.00%") - font.Width("0") - kValueAxisPadding, left);
  const int windows_height = std::max(look.size.height() - kPriceWindowTop - kTimeStripHeight, 1);
  const int end = kPriceWindowTop + windows_height;

  const float price_share = look.with_volume ? kPriceShareOfTwo : 1;
  const int price_end = kPriceWindowTop + static_cast<int>(windows_height * price_share);

  TrendLayout layout;
  layout.title = {0, 0, width, kTrendTitleHeight};
  layout.legend = {left, kTrendTitleHeight, std::max(width, left), kPriceWindowTop};
  layout.price = {left, kPriceWindowTop, right, std::max(price_end - 1, kPriceWindowTop)};
  layout.times = {0, end, width, end + kTimeStripHeight};
  if (price_end + kVolumeHeadroom < end) {
    layout.volume = layout.interest = {left, price_end + kVolumeHeadroom, right, end - 1};
    if (!look.Has(kInterestNotRaisedProperty)) layout.interest.bottom = layout.volume.Center().y();
  }
  return layout;
}

TrendScene::TrendScene(TrendLook look, const std::function<TrendPlot(int width)>& make_plot)
    : look_(std::move(look)),
      layout_(TrendLayout::For(look_)),
      plot_(make_plot(layout_.price.Width())),
      with_interest_(MarketKnowsInterest(look_.stock)) {
  if (const IDS* name = GetNameRecord(look_.stock)) name_ = *name;
  scale_ = FitPriceScale(plot_, FitOf(look_), ShownPriceStep(name_));
  volume_scale_ = FitVolumeScale(plot_, with_interest_);
}

int TrendScene::XOf(int slot) const { return qRound(ExactX(slot)); }

int TrendScene::SlotAt(int x) const {
  if (plot_.pitch <= 0) return 0;
  const double slot = (x - layout_.price.left) / plot_.pitch;
  return qRound(std::clamp(slot, 0.0, kFarthestPixel));
}

double TrendScene::ExactY(double price) const {
  return RowOfValue(layout_.price, price, scale_.bottom, scale_.top);
}

int TrendScene::YOf(double price) const { return static_cast<int>(ExactY(price)); }

double TrendScene::PriceAt(int y) const {
  return ValueOfRow(layout_.price, y, scale_.bottom, scale_.top);
}

int TrendScene::YOfVolume(double volume) const {
  return static_cast<int>(RowOfValue(layout_.volume, volume, 0, volume_scale_.most_volume));
}

double TrendScene::VolumeAt(int y) const {
  return ValueOfRow(layout_.volume, y, 0, volume_scale_.most_volume);
}

double TrendScene::YOfInterest(double interest) const {
  return RowOfValue(layout_.interest, interest, volume_scale_.least_interest,
                    volume_scale_.most_interest);
}

double TrendScene::InterestAt(int y) const {
  return ValueOfRow(layout_.interest, y, volume_scale_.least_interest, volume_scale_.most_interest);
}

QString TrendScene::ChangeText(double price, int32_t reference) const {
  if (reference == 0) return {};
  const QString change = PriceText(price - reference);
  return price > reference ? u'+' + change : change;
}

QString TrendScene::PercentText(double price, int32_t reference) const {
  if (reference == 0) return {};
  return SignedPercentText((price - reference) / std::abs(1.0 * reference));
}

Color TrendScene::Tint(double price, int32_t reference) const {
  return UpDownColor(SaturateCast<int32_t>(std::round(price)), reference);
}

QString LotsText(double lots) {
  const LargeUnit* unit = lots >= kMostPlainLots ? LargeUnitOf(lots) : nullptr;
  if (!unit) return QString::number(lots, 'f', 0);
  const double count = lots / unit->size;
  return QString::number(count, 'f', count < kMostUnitsWithDecimals ? 2 : 0).append(unit->name);
}

QString SignedPercentText(double ratio) {
  const QString size = QString::number(std::abs(ratio) * kPercent, 'f', 2) + u'%';
  if (size == u"0.00%") return size;
  return (ratio > 0 ? u'+' : u'-') + size;
}

// The colours before these are too like those of the price and the average.
Color TrendOverlayColor(size_t position) {
  return ThemeColors[static_cast<ThemeColor>(static_cast<size_t>(ThemeColor::kLine3) + position)];
}

}  // namespace vexa
