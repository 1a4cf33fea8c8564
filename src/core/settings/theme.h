// The colours and fonts that every view paints with, chosen as a whole from clrfont.ini.
#pragma once

#include <array>

#include <QString>

#include "core/settings/theme_roles.h"
#include "platform/os/color.h"

namespace vexa {

// A view makes its font as Font(face, -size, style).
struct FontEntry {
  bool operator==(const FontEntry&) const = default;

  uint8_t style = 0;  // FontFlag bits.
  int size = 12;      // The height of a character, in pixels.
  QString face = "宋体";
};

template <typename Role, typename Value, size_t kCount>
struct ThemeTable {
  Value& operator[](Role role) { return entries[static_cast<size_t>(role)]; }

  std::array<Value, kCount> entries{};
};

// ThemeColors[ThemeColor::kRising]. Everything is black until a theme is loaded.
inline ThemeTable<ThemeColor, Color, kThemeColorCount> ThemeColors;
inline ThemeTable<ThemeFont, FontEntry, kThemeFontCount> ThemeFonts;

int CurrentTheme();
// Makes it the current one and loads both tables. The choice is not saved.
void SelectTheme(int theme);
void LoadThemeColors(int theme);
void LoadThemeFonts(int theme);

// Rising, falling, or level; a value that is 0 or missing is level.
ThemeColor PriceColorIndex(int32_t value, int32_t reference);

}  // namespace vexa
