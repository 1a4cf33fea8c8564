// Confirmations that go by a key, to which a shipped file gives their buttons. UI thread only.
#pragma once

#include "platform/os/files/path.h"
#include "platform/os/prompt.h"

namespace vexa {

inline constexpr char kMsgBoxExFile[] = "..\\cfg\\VXMsgBoxEx.xml";

enum MsgBoxExAnswer { kBoxOk = 1, kBoxCancel = 2, kBoxYes = 6, kBoxNo = 7 };

// A key that the file lacks gets 确定 and 取消.
void VXMsgBoxEx_Initialize(const Path& file = kMsgBoxExFile);

// Escape and closing cancel, wherever there is a choice.
MsgBoxExAnswer VXMsgBoxEx_MessageBox(const QString& key, const QString& caption,
                                     const QString& text, PromptIcon icon = PromptIcon::kWarning);

}  // namespace vexa
