#include "core/settings/theme.h"

#include <algorithm>

#include "core/no_value.h"
#include "core/settings/configure_mgr.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr size_t kMaxFaceBytes = 14;
constexpr int kMaxFontSize = 500;

int current_theme = 0;

// "style,size,face"; a blank ends the face. What is missing or makes no sense keeps its default.
FontEntry ParseFont(GbkView text) {
  enum Field { kStyle, kSize, kFace, kFieldCount };
  std::vector<GbkView> fields = text.Split(',');
  fields.resize(kFieldCount);

  FontEntry font;
  font.style = static_cast<uint8_t>(fields[kStyle].ToInt());
  if (const int size = fields[kSize].ToInt(); size > 0) font.size = std::min(size, kMaxFontSize);
  const GbkView face = fields[kFace].Trimmed();
  if (!face.empty()) font.face = face.Left(std::min(face.Find(' '), kMaxFaceBytes)).ToQString();
  return font;
}

}  // namespace

int CurrentTheme() { return current_theme; }

void SelectTheme(int theme) {
  current_theme = theme;
  LoadThemeColors(theme);
  LoadThemeFonts(theme);
}

void LoadThemeColors(int theme) {
  const Gbk section = FormatGbk("Color%d", theme);
  int number = 0;
  for (Color& color : ThemeColors.entries) {
    const Gbk key = FormatGbk("COLOR%02d", ++number);
    color = ToColor(ConfigureMgr::GetInstance().GetInt(ConfigFile::kTheme, section, key, 0));
  }
}

void LoadThemeFonts(int theme) {
  const Gbk section = FormatGbk("Font%d", theme);
  int number = 0;
  for (FontEntry& font : ThemeFonts.entries) {
    const Gbk key = FormatGbk("FONT%02d", ++number);
    font = ParseFont(ConfigureMgr::GetInstance().GetString(ConfigFile::kTheme, section, key));
  }
}

ThemeColor PriceColorIndex(int32_t value, int32_t reference) {
  value = ValueOrZero(value);
  reference = ValueOrZero(reference);
  if (value == 0 || value == reference) return ThemeColor::kLevel;
  return value > reference ? ThemeColor::kRising : ThemeColor::kFalling;
}

}  // namespace vexa
