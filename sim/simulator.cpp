/*
 * Puts one simulated world behind four listening ports: information, real-time, web and broker.
 * The members are built in the order of the header, because later ones use earlier ones, and
 * Listen then opens the ports one after another. The web server's clock page reaches the walk
 * through a callback set in the constructor.
 */
#include "sim/simulator.h"

#include <QTcpSocket>

#include "net/wire/replies.h"
#include "platform/os/format.h"
#include "sim/broker/broker.h"
#include "sim/broker/link/broker_port.h"
#include "sim/info/info_link.h"
#include "sim/info/served_files.h"

namespace vexa {
namespace {

using namespace std::chrono;

std::vector<BankAddress> BankAddressesAt(const QHostAddress& address) {
  const auto url = [&](const char* page) {
    // The doubled percent sign leaves a plain %s after user=, a slot still to be filled in.
    return FormatGbk("http://%s:%d/bank/%s?user=%%s", address.toString(), kWebPort, page);
  };
  return {{BankPage::kDepositWithdraw, url("transfer").view()},
          {BankPage::kDeposit, url("deposit").view()},
          {BankPage::kWithdraw, url("withdraw").view()}};
}

}  // namespace

Simulator::Simulator(const SimOptions& options)
    : world_(options.seed, options.start, options.instrument_count, options.new_days),
      content_{.world = world_, .started = options.start, .files = StandardFiles(world_)},
      info_port_(kInfoPort,
                 [this](auto socket, const LinkConditions& conditions) {
                   return std::make_unique<SimInfoLink>(std::move(socket), conditions, content_);
                 }),
      realtime_(world_),
      broker_(std::make_unique<SimBroker>(world_, options.first_order_number)),
      broker_port_(std::make_unique<BrokerPort>(*broker_)),
      walk_(world_, realtime_, options.seed) {
  web_.OnClockSet([this](minutes time_of_day) {
    // Picks the next moment with that time of day: at 21:00, a request for 20:28 means tomorrow,
    // and so does one for 21:00 itself.
    const SimTime today = BeijingTime(BeijingDate(world_.now()), time_of_day);
    walk_.HurryTo(today > world_.now() ? today : today + days(1));
  });
}

Simulator::~Simulator() = default;

bool Simulator::Listen(const QHostAddress& address) {
  const auto listens = [&](auto& port) {
    if (port.Listen(address)) return true;
    // The error is read before the ports close. A failure at one port also closes those opened
    // before it.
    error_text_ = port.ErrorText();
    StopListening();
    return false;
  };
  broker_->banks() = BankAddressesAt(address);
  return listens(info_port_) && listens(realtime_.port()) && listens(web_) &&
         listens(*broker_port_);
}

void Simulator::StopListening() {
  info_port_.StopListening();
  realtime_.port().StopListening();
  web_.StopListening();
  broker_port_->StopListening();
}

void Simulator::SetCompression(Compression method) {
  // Relies on the order of the enum: methods after kLzw are lowered to it, earlier ones pass
  // unchanged.
  info_port_.conditions().compression = std::min(method, Compression::kLzw);
  realtime_.port().conditions().compression = method;
}

void Simulator::ChangeMainContract(SimInstrument& main, GbkView real_code) {
  // The file is rebuilt from the world, so the mirror has to change first.
  main.Mirror(real_code);
  content_.files[kVirtualContractsFile] = VirtualContractsFile(world_);
}

void Simulator::SendServerText(GbkView text) {
  const Reply reply = ServerText(ServerTextHead::kFirstShownCode, text);
  info_port_.SendToClients(FrameType::kServerText, reply.head);
}

void Simulator::SendPopup(GbkView page) {
  content_.popup_pages.emplace_back(page);
  realtime_.SendItem(RtItemType::kNewMessage);
}

}  // namespace vexa
