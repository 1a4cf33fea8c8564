// The client in a shipped home, with a broker that the test plays by hand.
#pragma once

#include <gmock/gmock.h>

#include "platform/os/format.h"
#include "support/core/core_home.h"
#include "support/tradegw/hand_broker.h"

namespace vexa {

class HandPlayed : public testing::Test {
 protected:
  std::string Replies() { return Outline(broker_.TakeReplies()); }
  // The requests since the last call, a line each.
  std::string Heard() {
    QStringList lines;
    for (const Gbk& body : broker_.TakeHeard()) {
      if (body != "H") lines << body.ToQString();
    }
    return lines.join('\n').toStdString();
  }

  static OrderRequest Rebar(double price = 3500) {
    return {.exchange_id = GbkView("SHFE"),
            .instrument_id = GbkView("rb2605"),
            .price = price,
            .volume = 2};
  }
  static Gbk FillPush(int number) {
    return FormatGbk("P|%i|fill|1001|%i|rb2605|X1|0|0|1|3499.5|1|20260302|20260302|09:00:01",
                     number, number);
  }

  CoreHome home_{TempHome::Content::kShipped};
  HandBroker broker_;
  TradeGateway& client_ = broker_.client();
};

}  // namespace vexa
