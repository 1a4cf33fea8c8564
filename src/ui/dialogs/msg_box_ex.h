// Confirmations that go by a key. A shipped file says which of them have three buttons. UI thread
// only.
#pragma once

#include "platform/os/files/path.h"
#include "platform/os/prompt.h"

namespace vexa {

inline constexpr char kMsgBoxExFile[] = "..\\cfg\\VXMsgBoxEx.xml";

enum MsgBoxExAnswer { kBoxOk = 1, kBoxCancel = 2, kBoxYes = 6, kBoxNo = 7 };

void VXMsgBoxEx_Initialize(const Path& file = kMsgBoxExFile);

// An information has only 确定. Every other box has 取消, whatever the file says, and Escape and
// closing mean it.
MsgBoxExAnswer VXMsgBoxEx_MessageBox(const QString& key, const QString& caption,
                                     const QString& text, PromptIcon icon = PromptIcon::kWarning);

}  // namespace vexa
