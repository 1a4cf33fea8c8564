/*
 * Shows server texts as they arrive, and drops those above the limit for the current minute.
 */
#include "shell/news/server_texts.h"

#include "net/info/info_events.h"
#include "platform/os/messages.h"
#include "platform/os/unasked.h"
#include "shell/frame/frame_hooks.h"

namespace vexa {
namespace {

constexpr int kMostTextsAMinute = 60;
constexpr uint32_t kMinute = 60;

}  // namespace

ServerTexts::ServerTexts(FrameHooks& hooks, Mailbox& mailbox) {
  mailbox.On<ServerTextArrived>([this](const ServerTextArrived& arrived) {
    // The count is compared before it grows: the 60th text finds 59 and is shown, the 61st finds
    // 60 and is dropped, not kept for later.
    if (shown_this_minute_++ < kMostTextsAMinute) ShowUnasked(arrived.text.ToQString());
  });
  hooks.each_second.Add(SecondStage::kLinks, [this](uint32_t second) {
    if (second % kMinute == 0) shown_this_minute_ = 0;
  });
}

}  // namespace vexa
