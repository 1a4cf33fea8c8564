#include "platform/os/messages.h"

#include <gmock/gmock.h>

#include <thread>

#include "support/platform/allocations.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

struct Numbered {
  static constexpr Msg kId = Msg::kQuote;
  int sender;
  int number;
};

struct Parcel {
  static constexpr Msg kId = Msg::kQuote;
  std::shared_ptr<int> content;
};

TEST(Messages, KeepEachSendersOrder) {
  constexpr int kSenders = 4;
  constexpr int kEach = 500;
  Mailbox mailbox;
  std::vector<int> next(kSenders);
  mailbox.On<Numbered>([&](const Numbered& message) {
    EXPECT_TRUE(IsUiThread());
    EXPECT_EQ(message.number, next[message.sender]++);
  });

  std::vector<std::jthread> senders;
  for (int sender = 0; sender < kSenders; ++sender) {
    senders.emplace_back([&mailbox, sender] {
      for (int number = 0; number < kEach; ++number)
        Post(mailbox.handle(), Numbered{sender, number});
    });
  }
  EXPECT_TRUE(WaitUntil([&] { return next == std::vector(kSenders, kEach); }));
}

TEST(Messages, APostToADeadHandleIsDroppedAndFreed) {
  const auto content = std::make_shared<int>();
  auto mailbox = std::make_unique<Mailbox>();
  const Handle handle = mailbox->handle();
  mailbox->On<Parcel>([](const Parcel&) { ADD_FAILURE(); });

  Post(handle, Parcel{content});
  mailbox.reset();
  Mailbox successor;
  successor.On<Parcel>([](const Parcel&) { ADD_FAILURE(); });
  Post(handle, Parcel{content});
  DrainEvents();
  EXPECT_EQ(content.use_count(), 1);
}

TEST(Messages, ReachOnlyTheHandlersOfTheirTypeUntilOneClosesTheMailbox) {
  auto mailbox = std::make_unique<Mailbox>();
  std::string calls;
  mailbox->On(Msg::kQuote, [&] { calls += "bare "; });
  mailbox->On<Parcel>([&](const Parcel&) { calls += "parcel "; });
  mailbox->On<Numbered>([&](const Numbered&) { calls += "first "; });
  mailbox->On<Numbered>([&](const Numbered&) {
    mailbox.reset();
    calls += "closing ";
  });
  mailbox->On<Numbered>([&](const Numbered&) { calls += "late "; });

  Send(mailbox->handle(), Msg::kQuote);
  Send(mailbox->handle(), Numbered{});
  EXPECT_EQ(calls, "bare first closing ");
}

TEST(Messages, SendAllocatesNothingWherePostDoes) {
  Mailbox mailbox;
  mailbox.On<Numbered>([](const Numbered&) {});
  EXPECT_EQ(CountAllocations([&] { Send(mailbox.handle(), Numbered{}); }), 0u);
  EXPECT_GT(CountAllocations([&] { Post(mailbox.handle(), Numbered{}); }), 0u);
}

}  // namespace
}  // namespace vexa
