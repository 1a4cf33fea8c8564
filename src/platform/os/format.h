// printf-style formatting into shown text or into GBK.
//
// The format is source text. "%s" takes a QString, any GBK type or a source literal.
#pragma once

#include <fmt/printf.h>

#include <type_traits>

#include <QString>

#include "platform/os/gbk.h"

namespace vexa {
namespace format_detail {

template <typename T>
concept Number = std::is_arithmetic_v<T>;

constexpr auto AsUtf8(Number auto number) { return number; }
inline const char* AsUtf8(const char* text) { return text; }
inline std::string AsUtf8(QStringView text) { return text.toUtf8().toStdString(); }
inline std::string AsUtf8(GbkView text) { return text.ToQString().toStdString(); }

constexpr auto AsGbk(Number auto number) { return number; }
inline std::string AsGbk(const char* text) { return Gbk(text).bytes(); }
inline std::string AsGbk(QStringView text) { return Gbk(text).bytes(); }
inline std::string_view AsGbk(GbkView text) { return text.bytes(); }

}  // namespace format_detail

template <typename... Args>
QString Format(const char* format, const Args&... args) {
  return QString::fromStdString(fmt::sprintf(format, format_detail::AsUtf8(args)...));
}

template <typename... Args>
Gbk FormatGbk(const char* format, const Args&... args) {
  return Gbk::FromBytes(fmt::sprintf(Gbk(format).bytes(), format_detail::AsGbk(args)...));
}

}  // namespace vexa
