/*
 * Runs a Simulator on a thread of its own and lets a test steer and question it from another. The
 * constructor starts the thread, builds the simulator there and listens on a loopback address.
 * Controls and queries wrap a short job that Run hands to that thread and waits for, so simulator_
 * and requests_ are used there alone and need no lock. What a query brings back is a copy.
 */
#include "support/sim/test_simulator.h"

#include <atomic>

#include <QCoreApplication>

#include "platform/os/files/file.h"
#include "platform/os/format.h"
#include "sim/broker/link/broker_port.h"
#include "support/sim/trade_home.h"

namespace vexa {
namespace {

using namespace std::chrono;

// Made of the process id, so that no other test takes it while this simulator is stopped.
QHostAddress NextLoopbackAddress() {
  constexpr uint32_t kFirst = 0x7F010000;  // 127.1.0.0
  constexpr uint32_t kCount = 0xFE0000;
  constexpr uint32_t kPerProcess = 16;
  // Atomic because Start runs on each simulator's own thread, and a process may have several.
  static std::atomic<uint32_t> made;
  const auto process = static_cast<uint32_t>(QCoreApplication::applicationPid());
  return QHostAddress(kFirst + (process * kPerProcess + made++ % kPerProcess) % kCount);
}

void Befall(OutgoingFrame& frame, Mishap mishap) {
  using Fate = OutgoingFrame::Fate;
  switch (mishap) {
    case Mishap::kSilence:
      frame.fate = Fate::kStall;
      break;
    case Mishap::kClose:
      frame.fate = Fate::kCloseBefore;
      break;
    case Mishap::kCloseHalfway:
      frame.fate = Fate::kCloseHalfway;
      break;
    case Mishap::kBadHead:
      frame.head.lead = '?';
      break;
    case Mishap::kBadCompression:
      // Only the flag is set and the body stays as it was, so a frame that was not compressed
      // claims to be.
      frame.head.flags |= PacketHead::kCompressed;
      break;
    case Mishap::kForeignType:
      frame.head.type = FrameType::kRawBody;
      break;
    case Mishap::kShortBody:
      frame.body.resize(1);
      break;
  }
}

}  // namespace

void PrintTo(const SimStock& stock, std::ostream* out) {
  *out << stock.market_code << ':' << stock.code.bytes();
}

SimTime TestStartTime() { return BeijingTime(2026y / March / 11, 9h + 35min); }

TestSimulator::TestSimulator(SimOptions options) {
  if (options.start == SimTime()) options.start = TestStartTime();
  // Run queues its jobs on on_thread_, so this object has to belong to the thread before the first
  // Run.
  on_thread_.moveToThread(&thread_);
  thread_.start();
  Run([&] { Start(options); });
}

TestSimulator::~TestSimulator() {
  // The simulator is destroyed where it was made, while the event loop still turns; after quit a
  // blocking call would wait for ever.
  Run([&] { simulator_.reset(); });
  thread_.quit();
  thread_.wait();
}

// Blocks until the job is done, which is why jobs may capture the caller's locals by reference.
// Called on the simulator's own thread, as from a tamper or inside With, it would deadlock.
void TestSimulator::Run(const std::function<void()>& job) {
  QMetaObject::invokeMethod(&on_thread_, job, Qt::BlockingQueuedConnection);
}

void TestSimulator::Start(const SimOptions& options) {
  constexpr int kMaxTries = 16;
  simulator_ = std::make_unique<Simulator>(options);
  // Each try moves on to the next address, and address_ keeps the one that worked, for host and
  // Return. The sixteenth failure ends the process.
  for (int tries = 0; !simulator_->Listen(address_ = NextLoopbackAddress());) {
    if (++tries == kMaxTries) qFatal("Cannot listen: %s", qPrintable(simulator_->error_text()));
  }
  // Without a cfg directory beside the working one, nothing is published and the home is left
  // alone. This follows the Listen loop because host must be settled before it goes into the
  // server list.
  if (PathExists("..\\cfg") && simulator_->broker_port().PublishCertificate())
    PointHomeAtBroker(host());
  for (const Port port : {Port::kInfo, Port::kRealtime}) {
    // Runs on the simulator's thread for what the port receives. The body is only a view, so it is
    // copied into the record.
    PortOf(port).conditions().observe = [this, port](const PacketHead& head, ByteView body) {
      requests_[port].push_back({head.type, body.ToBytes()});
    };
  }
}

SimPort& TestSimulator::PortOf(Port port) {
  return port == Port::kInfo ? simulator_->info_port() : simulator_->realtime().port();
}

SimMarket& TestSimulator::MarketOf(const SimStock& stock) {
  SimMarket* market = simulator_->world().FindMarket(stock.market_code);
  if (!market) qFatal("The simulator has no market %d", stock.market_code);
  return *market;
}

// A stock that is not listed ends the process here, so callers need no null check.
SimInstrument& TestSimulator::Listed(const SimStock& stock) {
  SimInstrument* instrument = MarketOf(stock).Find(stock.code);
  if (!instrument) qFatal("The simulator lists no %s", stock.code.bytes().c_str());
  return *instrument;
}

void TestSimulator::Refuse(uint8_t code, const Gbk& text) {
  Run([&] { simulator_->content().login.refusal = {code, text}; });
}

void TestSimulator::RedirectTo(const Gbk& host) {
  Run([&] { simulator_->content().login.redirect = QHostAddress(host.ToQString()); });
}

void TestSimulator::AcceptLogins() {
  Run([&] {
    simulator_->content().login.refusal.reset();
    simulator_->content().login.redirect.reset();
  });
}

void TestSimulator::DenyMarket(uint16_t market_code) {
  Run([&] { simulator_->content().login.denied_markets.insert(market_code); });
}

void TestSimulator::ServeFile(const Gbk& name, Bytes content, uint32_t broker_id) {
  Run([&] { simulator_->content().files[name] = {std::move(content), broker_id}; });
}

void TestSimulator::SetCompression(Compression method) {
  Run([&] { simulator_->SetCompression(method); });
}

void TestSimulator::SplitFrames(bool split) {
  Run([&] {
    for (const Port port : {Port::kInfo, Port::kRealtime}) PortOf(port).conditions().split = split;
  });
}

void TestSimulator::SetSlowNetwork(bool slow) {
  Run([&] { PortOf(Port::kRealtime).conditions().slow_network = slow; });
}

void TestSimulator::Kick(Port port, const Gbk& text) {
  Run([&] { PortOf(port).Kick(text); });
}

void TestSimulator::Drop(Port port) {
  Run([&] { PortOf(port).DropLinks(); });
}

void TestSimulator::Stall(Port port, bool stalled) {
  Run([&] { PortOf(port).SetStalled(stalled); });
}

void TestSimulator::Spoil(Port port, FrameType type, Mishap mishap, int spared) {
  Tamper(port, [=](OutgoingFrame& frame) mutable {
    // With spared at 2, the first two frames of the type count it down to 0 and the third is hit.
    // It then stands at -1 and goes on falling, so later frames pass untouched. Other types are
    // not counted, since the type is tested first.
    if (frame.head.type == type && spared-- == 0) Befall(frame, mishap);
  });
}

// A port holds one tamper at a time, so a Spoil or Tamper replaces the one before, even one that
// has not struck yet.
void TestSimulator::Tamper(Port port, std::function<void(OutgoingFrame&)> tamper) {
  Run([&] { PortOf(port).conditions().tamper = std::move(tamper); });
}

void TestSimulator::SendFrame(Port port, FrameType type, const Bytes& body) {
  Run([&] { PortOf(port).SendToClients(type, body); });
}

void TestSimulator::Stop() {
  Run([&] { simulator_->StopListening(); });
}

void TestSimulator::Return() {
  Run([&] {
    if (simulator_->Listen(address_)) return;
    qFatal("Cannot listen again: %s", qPrintable(simulator_->error_text()));
  });
}

void TestSimulator::StartWalk(std::optional<double> quote_rate) {
  Run([&] { simulator_->walk().Start(quote_rate); });
}

void TestSimulator::PauseWalk() {
  Run([&] { simulator_->walk().Pause(); });
}

void TestSimulator::Trade(size_t count) {
  Run([&] { simulator_->walk().Trade(count); });
}

void TestSimulator::PushPrice(const SimStock& stock, int32_t price, uint32_t lots) {
  Run([&] { MarketOf(stock).TradeAt(MarketOf(stock).Live(Listed(stock)), price, lots); });
}

void TestSimulator::AdvanceClock(seconds time, Prices prices) {
  Run([&] { simulator_->world().Advance(time, prices); });
}

void TestSimulator::RollDay() {
  Run([&] {
    SimWorld& world = simulator_->world();
    world.JumpTo(world.SameTimeNextDay(), Prices::kStandStill);
  });
}

void TestSimulator::AddInstrument(const SimStock& model, const Gbk& code, const Gbk& name) {
  Run([&] {
    // A copy of the model's listing, so the new contract shares all of it but the code and the
    // names.
    SimListing listing = Listed(model).listing();
    listing.code = code;
    listing.name = name;
    listing.extended_name = {};
    // The table holds pointers, so the model is found by its address; its present index is where
    // the new contract goes in.
    const auto& table = MarketOf(model).instruments();
    MarketOf(model).Add(listing, std::ranges::find(table, &Listed(model)) - table.begin());
  });
}

void TestSimulator::RemoveInstrument(const SimStock& stock) {
  Run([&] { MarketOf(stock).Remove(Listed(stock).listing().code); });
}

void TestSimulator::RenameInstrument(const SimStock& stock, const Gbk& name) {
  Run([&] { Listed(stock).Rename(name); });
}

void TestSimulator::ChangeMainContract(const SimStock& main, const SimStock& real) {
  Run([&] { simulator_->ChangeMainContract(Listed(main), real.code); });
}

void TestSimulator::SendServerText(const Gbk& text) {
  Run([&] { simulator_->SendServerText(text); });
}

void TestSimulator::SendPopup(const Gbk& page) {
  Run([&] { simulator_->SendPopup(page); });
}

Gbk TestSimulator::web_host() const { return FormatGbk("%s:%d", host(), kWebPort); }

void TestSimulator::ServePage(const QByteArray& path, const WebPage& page) {
  Run([&] { simulator_->web().ServePage(path, page); });
}

void TestSimulator::StallPages(bool stalled) {
  Run([&] { simulator_->web().SetStalled(stalled); });
}

std::vector<WebRequest> TestSimulator::WebRequests() {
  // The lambda returns by value, so the list is copied on the simulator's thread and filtered here
  // on the caller's.
  auto requests = With([](Simulator& simulator) { return simulator.web().requests(); });
  std::erase_if(requests, [](const WebRequest& asked) { return asked.target == "/favicon.ico"; });
  return requests;
}

void TestSimulator::DemandRestart() {
  const RtServerCommandItem item{RtServerCommand::kRestart};
  Run([&] { simulator_->realtime().SendItem(RtItemType::kServerCommand, ByteView::Of(item)); });
}

SimTime TestSimulator::Now() {
  return With([](Simulator& simulator) { return simulator.world().now(); });
}

SimQuote TestSimulator::Quote(const SimStock& stock) {
  return With([&](Simulator&) { return MarketOf(stock).Live(Listed(stock)).quote(); });
}

std::vector<SimStock> TestSimulator::Instruments() {
  std::vector<SimStock> stocks;
  Run([&] {
    for (const SimMarket& market : simulator_->world().markets()) {
      for (const SimInstrument* instrument : market.instruments()) {
        stocks.push_back({market.exchange().code, instrument->listing().code});
      }
    }
  });
  return stocks;
}

std::set<SimStock> TestSimulator::Subscriptions() {
  // Ordered by market code and then by code; an instrument that turns up for several links is held
  // once.
  std::set<SimStock> stocks;
  Run([&] {
    for (const auto& [market, instrument] : simulator_->realtime().Subscriptions()) {
      stocks.insert({market->exchange().code, instrument->listing().code});
    }
  });
  return stocks;
}

size_t TestSimulator::ClientCount(Port port) {
  return With([&](Simulator&) { return PortOf(port).Clients().size(); });
}

int TestSimulator::ConnectionCount(Port port) {
  return With([&](Simulator&) { return PortOf(port).accepted_count(); });
}

std::vector<TestSimulator::Request> TestSimulator::Requests(Port port) {
  return With([&](Simulator&) { return requests_[port]; });
}

size_t TestSimulator::RequestCount(Port port, FrameType type) {
  return std::ranges::count(Requests(port), type, &Request::type);
}

}  // namespace vexa
