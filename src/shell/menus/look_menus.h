// 显示风格 and 时区设定.
#pragma once

namespace vexa {

class TMFrame;

// After the last theme comes the first.
void NextTheme(TMFrame& frame);

}  // namespace vexa
