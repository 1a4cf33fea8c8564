// What all the pixel recipes of the XP look share: the states of a control and the common colours.
#pragma once

#include <QStyle>

#include "platform/os/color.h"

class QAbstractButton;

namespace vexa {

enum class Look { kNormal, kDefault, kHot, kPressed, kDisabled };
inline constexpr size_t kLookCount = 5;

inline constexpr Color kFieldBorder = Rgb(127, 157, 185);
inline constexpr Color kDisabledText = Rgb(161, 161, 146);

// The height of a one-line field with the dialog font.
inline constexpr int kFieldHeight = 20;

// Neither is ever kDefault.
Look LookOf(QStyle::State state);
Look LookOf(const QAbstractButton& button);

// The colour of whatever `widget` lies on, which soft edges fade into.
Color BackdropOf(const QWidget* widget);

Color CaptionColorOf(const QAbstractButton& button);

// The colour of a widget's text while it is enabled, and of its children's.
void SetTextColor(QWidget& widget, Color color);
// The colour behind the text of a field or a list.
void SetFieldColor(QWidget& widget, Color color);
// Fills a panel, and makes the colour the backdrop of its children.
void SetBackground(QWidget& widget, Color color);

}  // namespace vexa
