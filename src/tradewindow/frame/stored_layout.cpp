#include "tradewindow/frame/stored_layout.h"

#include "core/process_values.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr GbkView kLayoutSection = "UI";
constexpr GbkView kDockedHeightKey = "WndHeight";
constexpr GbkView kFloatPlaceKey = "FloatPos";

constexpr TradeSettingField kLayoutFields[] = {
    &TradeSettings::hide_trade_panel, &TradeSettings::p_percent, &TradeSettings::p_percent_width,
    &TradeSettings::order_tag};

constexpr int kFirstFloatWidth = 800;
// The border, the caption and the tabs, less the strip.
constexpr int kFloatExtraHeight = 51;

std::optional<QRect> ParseFloatPlace(GbkView text) {
  const std::vector<GbkView> fields = text.Split(',');
  std::array<int, 4> numbers{};
  if (fields.size() < numbers.size()) return std::nullopt;
  for (size_t i = 0; i < numbers.size(); ++i) {
    numbers[i] = fields[i].ToInt();
    if (numbers[i] < INT16_MIN || numbers[i] > INT16_MAX) return std::nullopt;
  }
  const auto [left, top, width, height] = numbers;
  return QRect(left, top, width, height);
}

bool IsUsableFloatPlace(const QRect& place, QSize frame) {
  constexpr int kTooSmall = 160;
  // How much of it must show at the frame's left, top, right and bottom.
  constexpr QMargins kReach(30, 100, 31, 51);
  return place.width() > kTooSmall && place.height() > kTooSmall &&
         place.x() + place.width() >= kReach.left() && place.y() + place.height() >= kReach.top() &&
         place.x() + kReach.right() <= frame.width() &&
         place.y() + kReach.bottom() <= frame.height();
}

}  // namespace

Path SharedConsignFile() { return UserFolder() / "Consign.ini"; }

int StoredDockedHeight(const Path& file, int fallback) {
  return std::min<int>(GetProfileInt(file, kLayoutSection, kDockedHeightKey, fallback), INT16_MAX);
}

QRect StoredFloatPlace(const Path& file, QSize frame, int docked_height) {
  const auto stored = ParseFloatPlace(GetProfileString(file, kLayoutSection, kFloatPlaceKey));
  if (stored && IsUsableFloatPlace(*stored, frame)) {
    // Its caption and its buttons must stay within reach.
    const QRect place({stored->x(), std::max(stored->y(), 0)}, stored->size().boundedTo(frame));
    if (IsUsableFloatPlace(place, frame)) return place;
  }
  const QSize size = QSize(kFirstFloatWidth, docked_height + kFloatExtraHeight).boundedTo(frame);
  return {QPoint((frame.width() - size.width()) / 2, (frame.height() - size.height()) / 2), size};
}

bool StoredTradeLayout::Save() const {
  const Gbk height = FormatGbk("%i", docked_height);
  const bool saved = EditProfile(file, [&](Profile& profile) {
    if (const auto& at = float_place) {
      profile.Set(kLayoutSection, kFloatPlaceKey,
                  FormatGbk("%i,%i,%i,%i", at->x(), at->y(), at->width(), at->height()));
    } else {
      profile.Set(kLayoutSection, kDockedHeightKey, height);
    }
    for (const TradeSettingField field : kLayoutFields) WriteTradeSetting(profile, settings, field);
  });
  return saved && (float_place || WriteProfileString(SharedConsignFile(), kLayoutSection,
                                                     kDockedHeightKey, height));
}

}  // namespace vexa
