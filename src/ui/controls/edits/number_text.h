// What counts as a number in a field. All that is typed into one shows, and whoever reads the field
// refuses what is no such number: "1.5" lots are neither 1 nor 15.
#pragma once

#include <QString>

namespace vexa {

// A count, such as lots, is digits only, and a percentage may have a point. The others may have a
// minus sign, and the last both.
enum class NumberKind { kCount, kPercentage, kSigned, kDecimal };

// Spaces around it do not matter.
bool IsNumber(const QString& text, NumberKind kind);
// Meant as one, and none: "0.3.3", "3,150" or "al2704", but not a price's name.
bool IsBrokenNumber(const QString& text, NumberKind kind = NumberKind::kDecimal);
inline constexpr char kBrokenNumberText[] = "输入的数字不正确，请重新输入。  ";

}  // namespace vexa
