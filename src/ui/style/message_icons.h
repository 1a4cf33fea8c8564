// The icons of message boxes, drawn to be sharp on any screen.
#pragma once

#include <QIcon>
#include <QStyle>

namespace vexa {

inline constexpr int kMessageIconSize = 32;

// Null for a picture that is not a message box's.
QIcon MessageIcon(QStyle::StandardPixmap kind);

}  // namespace vexa
