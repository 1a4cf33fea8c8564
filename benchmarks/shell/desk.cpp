/*
 * Sets up the desk in two steps and keeps it supplied with stops. The page is put together from
 * two shipped ones, then the broker is given positions, the terminal logs in, and each position
 * gets its stops before the ladder's tab is opened. Stop prices are worked out on the simulator's
 * side from the contract's lower limit and then set through the terminal's account.
 */
#include "benchmarks/shell/desk.h"

#include "sim/broker/broker.h"
#include "support/platform/waiting.h"
#include "support/shell/trade_user.h"
#include "support/ui/user.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "views/pages/page_file.h"

namespace vexa {
namespace {

constexpr int kLinkedChartsPage = 5;
constexpr int kOptionBoardPage = 6;
constexpr int kLadderTab = 3;
constexpr size_t kDeskPositions = 20;
// A touched stop sells one lot, so a position lasts for many rounds of arming and touching.
constexpr int kLotsHeld = 60;
constexpr int kStopsPerPosition = 5;

PageNode ShippedPage(int number) {
  const std::optional<PageNode> page = ReadPage(SystemPagePath(number));
  if (!page) qFatal("Page %d is not shipped.", number);
  return *page;
}

PageNode HalfOf(PageNode node, Side side) {
  node.side = side;
  node.ratio = 0.5f;
  return node;
}

std::vector<Gbk> HoldPositions(SimBroker& broker) {
  std::vector<Gbk> codes;
  for (const BrokerContract& contract : broker.contracts().all()) {
    // The first twenty contracts that have a market and aren't options are taken; fewer if the
    // broker has no more.
    if (contract.IsOption() || !contract.market || codes.size() == kDeskPositions) continue;
    codes.emplace_back(contract.terms.instrument_id.view());
    broker.Hold(kTraderAccount,
                {.code = codes.back(), .volume = kLotsHeld, .open_price = contract.MarkPrice()});
  }
  return codes;
}

}  // namespace

void OpenDeskPage(Terminal& terminal) {
  PageNode page = ShippedPage(kLinkedChartsPage);
  PageNode& upper = page.children.front();
  // Both halves are complete copies before the assignment replaces the children of `upper`. It
  // then becomes a mere parent, so its own pane goes.
  upper.children = {HalfOf(upper, Side::kLeft),
                    HalfOf(ShippedPage(kOptionBoardPage), Side::kRight)};
  upper.pane.reset();
  terminal.page().ShowPage(page, kDefaultPagePath);
  DrainEvents();
}

std::vector<Gbk> TradeAtDesk(Terminal& terminal) {
  const std::vector<Gbk> codes = terminal.simulator().WithBroker(HoldPositions);
  if (const auto login = LogInThroughWindow(terminal); !login) qFatal("%s", login.message());
  for (const Gbk& code : codes) ArmDeskStops(terminal, code);

  auto& tabs = Shown<TXPTabControl>(terminal, "XPTabControl6");
  Click(tabs, tabs.TabRect(kLadderTab).Center());
  DrainEvents();
  ShowActive(terminal.frame());
  return codes;
}

double ArmDeskStops(Terminal& terminal, const Gbk& code) {
  const std::vector<StopOrder> stops = terminal.simulator().WithBroker([&](SimBroker& broker) {
    const BrokerContract& contract = broker.Contract(code);
    const double limit = contract.PriceOf(contract.Quote().limit_down);
    std::vector<StopOrder> below;
    // With a limit of 3000 and a tick of 1 the stops lie at 2999 down to 2995. The first is
    // returned: a trade there touches it and leaves the other four.
    for (int ticks = 1; ticks <= kStopsPerPosition; ++ticks) {
      below.push_back({.volume = 1, .stop_price = limit - ticks * contract.terms.price_tick});
    }
    return below;
  });
  SetPositionStops(AccountOf(terminal), {code.view()}, stops);
  return stops.front().stop_price;
}

}  // namespace vexa
