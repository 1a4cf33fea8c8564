// Logs in with one of the account's files replaced, and lets fills, quotes and seconds act on it:
// the first byte chooses the file, and the rest is its content.
#include "support/trade_scene.h"

namespace vexa {
namespace {

constexpr const char* kAccountFiles[] = {"condordr.dat",       "stoporder\\rb260521.sto",
                                         "stopordr.ini",       "Consign.ini",
                                         "OptionShortcut.dat", "scriptorder.ini"};

void Run(ByteView input) {
  const auto choice = input.Read<uint8_t>();
  if (!choice) return;
  TradeScene scene;
  // Read has taken the first byte, so input is now the rest. A byte of 8 gives 8 % 6 = 2,
  // stopordr.ini. This has to stand between the scene, which empties the folder, and LogIn.
  WriteBytes(AccountFolder("8801") / kAccountFiles[*choice % std::size(kAccountFiles)], input);
  scene.LogIn();
  TradeAccount* account = scene.session().AccountForOrders();
  if (!account) qFatal("A file has stopped the login.");

  // Eight fills, numbered 1 to 8: a buy and a sell for each code, including two that are not among
  // the login's instruments.
  int number = 0;
  for (const GbkView code : kSceneCodes) {
    for (const TradeDirection direction : {TradeDirection::kBuy, TradeDirection::kSell}) {
      const Trade_Lite fill{.instrument_id = code,
                            .direction = direction,
                            .order_number = ++number,
                            .volume = 2,
                            .price = 3200};
      scene.session().HandleTradeReply({.code = ReplyCode::kFillPush, .data = fill});
    }
  }
  // Up, down, then to both extremes, with the timer run after each price.
  for (const double last : {3200, 3300, 3100, 1, 100'000}) {
    scene.Quote(last);
    scene.PassSeconds(3);
  }
  account->orders().PlaceManualOrder(
      {.instrument_id = "rb2605", .price_text = "对手价", .volume = 1},
      [](const Prompt&) { return true; });
  // The keys are copied out first, so that the walk over all() has ended before firing touches the
  // orders.
  std::vector<ConditionKey> keys;
  for (const ConditionOrder& order : account->conditions().all()) keys.push_back(order.key());
  account->conditions().FireByHand(keys);
}

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  vexa::Run({data, size});
  return 0;
}
