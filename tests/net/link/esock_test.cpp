/*
 * Exercises the event-driven socket and the plain one beneath it against a peer on this machine
 * that the test plays by hand. The cases cover failing connections, the limit on open sockets,
 * options set at creation, sending to a peer that is gone, and the lifetime of an object whose
 * handler is still running.
 */
#include "net/link/esock.h"

#include <gtest/gtest.h>
#include <netinet/tcp.h>

#include "net/link/clients.h"
#include "support/net/hand_peer.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

struct HookedSock : ESock {
  void OnRead() override { on_read(); }
  // A connected socket is writable nearly all the time, so the watch is ended at its first event
  // to keep the event loop from spinning.
  void OnWrite() override { WatchWritable(false); }

  std::function<void()> on_read;
};

TEST(ESockTest, ARefusedConnectionIsAFailure) {
  const HandPeer peer;
  HookedSock sock;
  ASSERT_TRUE(sock.Create());
  EXPECT_FALSE(sock.Connect(peer.host(), 1));
}

TEST(ESockTest, ThereAreNoMoreThanSixtyFour) {
  std::vector<HookedSock> socks(ESock::kMaxSockets);
  for (HookedSock& sock : socks) ASSERT_TRUE(sock.Create());
  HookedSock extra;
  EXPECT_FALSE(extra.Create());
  socks[1].Close();
  EXPECT_TRUE(extra.Create());
}

// A subscription is two, and all quotes are off until the second has arrived.
TEST(ESockTest, ASmallMessageDoesNotWaitForTheReceiptOfTheOneBefore) {
  HookedSock sock;
  ASSERT_TRUE(sock.Create());
  const std::optional<Socket> socket = sock.TakeSocket();
  int no_delay = 0;
  socklen_t size = sizeof no_delay;
  ASSERT_EQ(getsockopt(socket->descriptor(), IPPROTO_TCP, TCP_NODELAY, &no_delay, &size), 0);
  EXPECT_NE(no_delay, 0);
}

TEST(SocketTest, WhatWasStillUnderWayIsLostWhenTheSenderSaysSo) {
  HandPeer peer;
  size_t sent = 0;
  {
    std::optional<Socket> socket = Socket::Open();
    ASSERT_TRUE(
        socket->Connect(*Ipv4Address::Parse(peer.host()), peer.port(), std::chrono::seconds(10)));
    ASSERT_TRUE(socket->SetBlocking(false));
    const Bytes piece(1 << 20);
    // The peer does not read yet, so the loop ends when the buffers of both sides are full; part
    // of `sent` has then not left this side.
    for (IoResult result; (result = socket->Send(piece)).ok();) sent += result.size;
    socket->DiscardUnsent();
  }
  EXPECT_LT(peer.Read(sent).size(), sent);
}

TEST(ESockTest, SendingToAPeerThatHasGoneFailsWithoutASignal) {
  HandPeer peer;
  HookedSock sock;
  ASSERT_TRUE(sock.Create() && sock.Connect(peer.host(), peer.port()));
  peer.Write(Bytes(1));
  peer.HangUp();
  // The first sends may still succeed, until the peer's reset has come back; from then on each
  // must fail.
  EXPECT_TRUE(WaitUntil([&] { return !sock.Send(Bytes(1)).ok(); }));
  EXPECT_EQ(sock.Send(Bytes(1)).status, IoStatus::kFailed);
}

TEST(ESockTest, AModalBoxUnderTheHandlerNeitherReentersItNorDeletesItsObject) {
  HandPeer peer;
  ClientSlot<HookedSock> slot;
  HookedSock& sock = slot.Create();
  const std::weak_ptr<ESock> alive = sock.weak_from_this();
  ASSERT_TRUE(sock.Create() && sock.Connect(peer.host(), peer.port()) && sock.AsyncSelect());

  // It never reads, so the socket stays readable.
  int calls = 0;
  sock.on_read = [&] {
    const int call = ++calls;
    DrainEvents();
    EXPECT_EQ(calls, call);
    if (call == 1) return;
    // The slot lets go of the object in the second call, while its handler runs. It must be closed
    // at once but destroyed only after the handler returns, or the check of `sock` below would
    // touch freed memory.
    slot.Reset();
    DrainEvents();
    EXPECT_FALSE(sock.IsOpen());
  };
  peer.Write(Bytes(1));
  EXPECT_TRUE(WaitUntil([&] { return alive.expired(); }));
  EXPECT_EQ(calls, 2);
}

}  // namespace
}  // namespace vexa
