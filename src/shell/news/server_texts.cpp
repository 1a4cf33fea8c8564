#include "shell/news/server_texts.h"

#include "net/info/info_events.h"
#include "platform/os/messages.h"
#include "platform/os/prompt.h"
#include "shell/frame/frame_hooks.h"

namespace vexa {
namespace {

constexpr int kMostTexts = 10;
constexpr int kSecondsOfRest = 60;

}  // namespace

ServerTexts::ServerTexts(FrameHooks& hooks, Mailbox& mailbox) {
  mailbox.On<ServerTextArrived>(
      [this](const ServerTextArrived& arrived) { Show(arrived.text.ToQString()); });
  hooks.each_second.Add(SecondStage::kLinks, [this](uint32_t) { PassSecond(); });
}

void ServerTexts::Show(const QString& text) {
  if (seconds_of_rest_ > 0 || in_this_box_ == kMostTexts) {
    if (waiting_.size() < kMostTexts) waiting_ += text;
    return;
  }
  const bool joins = in_this_box_++ > 0;
  ShowInformation(text);
  if (joins) return;
  in_this_box_ = 0;
  seconds_of_rest_ = kSecondsOfRest;
}

void ServerTexts::PassSecond() {
  if (seconds_of_rest_ == 0 || --seconds_of_rest_ > 0 || waiting_.isEmpty()) return;
  Post(FrameHandle(), ServerTextArrived{Gbk(waiting_.join("\n\n"))});
  waiting_.clear();
}

}  // namespace vexa
