// A ticket on a session with a quiet market: rebar at 3200, bid 3199 and asked 3202.
#pragma once

#include <gmock/gmock.h>

#include <QTest>

#include "platform/os/format.h"
#include "support/platform/scripted_prompts.h"
#include "support/tradesession/trade_rig.h"
#include "tradesession/book/trade_texts.h"
#include "tradewindow/entry/entry_ticket.h"

namespace vexa {

class TicketRig : public testing::Test, private TradeObserver {
 protected:
  static constexpr TradeDirection kBuy = TradeDirection::kBuy;
  static constexpr TradeDirection kSell = TradeDirection::kSell;
  enum Style { kSimple, kClassic };

  TicketRig() { rig_.session().AddObserver(*this); }
  ~TicketRig() override { rig_.session().RemoveObserver(*this); }

  // Orders need no question, and rest at the broker.
  void LogIn(Style style) {
    PresetTradeSetting("Script", "SimpleUI", Gbk(style == kSimple ? "1" : "0"));
    PresetTradeSetting("Config", "ExpressOrder", "1");
    ASSERT_TRUE(rig_.LogIn());
    rig_.broker().desk().SetMatching(false);
    rig_.Quote("rb2605", 3200, 3199, 3202);
    ticket_.Clear();
  }
  void Set(TradeSettingField field, int value) {
    ASSERT_TRUE(rig_.account().ChangeSetting(field, value));
  }

  // What has reached the broker since the last call, as "rb2605 买入 开仓 投机 3202 x1".
  QStringList TakeSent() {
    rig_.Settle();
    QStringList sent;
    for (const OrderRequest& order : rig_.Inserts()) {
      sent.append(Format("%s %s %s %s %g x%i", order.instrument_id,
                         TradeDirectionName(order.direction), OffsetFlagName(order.offset),
                         HedgeFlagName(order.hedge), order.price, order.volume));
    }
    rig_.broker().requests().clear();
    return sent;
  }

  // Long enough for the ticket to take up what an order or a fill has changed.
  void LeaveAlone() {
    rig_.Settle();
    rig_.clock().Advance(std::chrono::seconds(1));
    QTest::qWait(100);
  }

  TradeRig rig_;
  ScriptedPrompts prompts_;
  MaxVolumeQuery max_volume_{rig_.session()};
  LotWatch lots_{rig_.session()};
  EntryTicket ticket_{rig_.session(), max_volume_, lots_};

 private:
  void OnQueryReply(const TradeReply& reply) override {
    if (reply.code != ReplyCode::kMaxVolume) return;
    max_volume_.OnReply(reply);
    if (const auto* volume = reply.As<MaxVolumeReply>()) ticket_.OnMaxVolumeReply(*volume);
  }
};

}  // namespace vexa
