// Any replies in any order, to a session with automatic stops, between quotes, seconds and a few
// things that a user does. Each step is eight bytes.
#include "support/trade_scene.h"

namespace vexa {
namespace {

struct Step {
  // A reply's code, or else a Deed.
  uint8_t what;
  // Bit 0: failed; bits 1 and 2: the query's tag; the rest chooses the type of the record.
  uint8_t form;
  uint8_t contract;
  // Bit 0: the side; bits 1 and 2: the offset; bit 3: the hedge flag.
  uint8_t terms;
  char status;
  uint8_t number;
  uint8_t lots;
  uint8_t price;
};

enum Deed : uint8_t { kQuote = 64, kSeconds, kConfirm, kRefresh, kModify, kLogInAgain };

// The gateway lets no figure through that is negative or not finite.
int32_t LotsOf(uint8_t byte) { return byte == UINT8_MAX ? INT32_MAX : byte % 8; }
double PriceOf(uint8_t byte) { return byte == UINT8_MAX ? 1e308 : byte == 0 ? 0 : 3100 + byte; }

TradeReply::Data RecordOf(const Step& step) {
  const GbkView code = kSceneCodes[step.contract % std::size(kSceneCodes)];
  const auto direction = static_cast<TradeDirection>('0' + (step.terms & 1));
  const auto offset = static_cast<OffsetFlag>('0' + (step.terms >> 1 & 3));
  const auto hedge = static_cast<HedgeFlag>(step.terms & 8 ? '/' : '1');
  const auto status = static_cast<OrderStatus>(step.status);
  const int32_t lots = LotsOf(step.lots);
  const double price = PriceOf(step.price);
  const Gbk id = Gbk::FromBytes({&step.status, 1});
  const TradeReply::Data records[] = {
      std::monostate(),
      CVexaOrderField{.instrument_id = code,
                      .order_sys_id = id.view(),
                      .direction = direction,
                      .offset = offset,
                      .hedge = hedge,
                      .status = status,
                      .order_number = step.number,
                      .volume = lots,
                      .traded_volume = step.contract >> 4,
                      .limit_price = price},
      Trade_Lite{.instrument_id = code,
                 .trade_id = id.view(),
                 .direction = direction,
                 .offset = offset,
                 .hedge = hedge,
                 .order_number = step.number,
                 .volume = lots,
                 .price = price},
      PostedPositionRecord{code, SideOpenedBy(direction), hedge, lots, price, price},
      ServerConditionOrder{.instrument_id = code, .status = status, .order_number = step.number},
      BrokerInstrument{.instrument_id = code, .volume_multiple = lots, .price_tick = price},
      RefusedOrder{step.number},
      step.terms & 1 ? TradeLinkState::kUp : TradeLinkState::kDown,
      TradeLoginState{step.terms != 0},
      CurrencyFunds{id.view()},
      BankAddress{BankPage{step.number}},
      ExchangeTradingState{GbkView("SHFE"), step.number != 0},
  };
  return records[(step.form >> 3) % std::size(records)];
}

void Take(const Step& step, TradeScene& scene) {
  TradeSession& session = scene.session();
  TradeAccount* account = session.AccountForOrders();
  switch (step.what) {
    case kQuote:
      return scene.Quote(3100 + step.price);
    case kSeconds:
      return scene.PassSeconds(step.number);
    case kConfirm:
      return session.ConfirmStage();
    case kRefresh:
      if (account) account->refresh().StartByHand();
      return;
    case kModify:
      if (!account) return;
      account->orders().ModifyOrder(step.number, {}, 0, [](const Prompt&) { return true; });
      return;
    case kLogInAgain:
      std::ignore = session.LogIn({.account = "8801", .password = "secret"});
      return;
    default:
      session.HandleTradeReply({static_cast<ReplyCode>(step.what), (step.form & 1) != 0, "x",
                                RecordOf(step), step.form >> 1 & 3u});
  }
}

void Run(ByteView input) {
  TradeScene scene;
  WriteText(AccountFolder("8801") / "Consign.ini",
            "[AutoBuyStop]\nrb=10,40,4\nm2605-C-=1,2,0\n[AutoSellStop]\nrb=10,0,0\n"
            "[Script]\nStopLPrice2=0\nStopPPrice2=3\n");
  scene.LogIn();
  while (const auto step = input.Read<Step>()) Take(*step, scene);
}

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  vexa::Run({data, size});
  return 0;
}
