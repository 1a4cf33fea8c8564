// 显示风格 and 时区设定.
#pragma once

namespace vexa {

class FrameMenus;

// After the last theme comes the first.
void NextTheme(FrameMenus& menus);

}  // namespace vexa
