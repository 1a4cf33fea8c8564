// The simulator as a test's peer: on a thread and a loopback address of its own.
//
// Its markets stand still until the test moves them. Each control returns once the simulator has
// carried it out; what that sends is then on its way, so wait for the effect with WaitUntil.
// Create it after the TempHome, whose holidays it reads, and whose terminal it makes find and trust
// its broker.
#pragma once

#include <future>
#include <set>

#include <QThread>

#include "sim/simulator.h"

namespace vexa {

// An instrument, as the servers know it.
struct SimStock {
  auto operator<=>(const SimStock&) const = default;

  uint16_t market_code = 0;
  Gbk code;
};
void PrintTo(const SimStock& stock, std::ostream* out);

// Wednesday 11 March 2026, 09:35 in Beijing. All markets are in session.
SimTime TestStartTime();

// Some that are listed then.
namespace sim_stock {
inline const SimStock kCopper = {market_code::kShfe, "010104"};        // cu2604: tick 10, 5 levels.
inline const SimStock kCopperMain = {market_code::kShfe, "010120"};    // Virtual; mirrors kCopper.
inline const SimStock kGold = {market_code::kShfe, "010904"};          // au2604: tick 0.02.
inline const SimStock kRebar = {market_code::kShfe, "011105"};         // rb2605: tick 1.
inline const SimStock kSugar = {market_code::kCzce, "030105"};         // SR2605: 1 level.
inline const SimStock kIndexFuture = {market_code::kCffex, "040103"};  // IF2603: no night session.
inline const SimStock kShanghaiIndex = {market_code::kShse, "000001"};
inline const SimStock kPingAnBank = {market_code::kSzse, "000001"};  // 10 levels.
inline const SimStock kEuro = {market_code::kForex, "EURUSD"};
}  // namespace sim_stock

enum class Port { kInfo, kRealtime };

// What goes wrong with a frame.
enum class Mishap {
  kSilence,  // Neither it nor any later frame arrives.
  kClose,
  kCloseHalfway,
  kBadHead,
  kBadCompression,
  kForeignType,  // It arrives as a frame of a type that nobody asked for.
  kShortBody,    // Only its first byte is left.
};

class TestSimulator {
 public:
  struct Request {
    FrameType type;
    Bytes body;
  };

  // Starts at TestStartTime unless the options say otherwise.
  explicit TestSimulator(SimOptions options = {});
  ~TestSimulator();

  // The dotted address.
  Gbk host() const { return Gbk(address_.toString()); }

  // Runs `job(Simulator&)` on the simulator's thread and returns its result: for whatever the
  // controls below do not reach.
  template <typename Job>
  auto With(Job job) {
    std::packaged_task<decltype(job(*simulator_))()> task([&] { return job(*simulator_); });
    Run([&] { task(); });
    return task.get_future().get();
  }

  // Likewise `job(SimBroker&)`. All the broker's controls are in sim/broker/broker.h.
  template <typename Job>
  auto WithBroker(Job job) {
    return With([&](Simulator& simulator) { return job(simulator.broker()); });
  }

  // Logins.
  void Refuse(uint8_t code, const Gbk& text);
  void RedirectTo(const Gbk& host);
  // Ends a refusal or a redirect.
  void AcceptLogins();
  // Later logins get no service mask for it.
  void DenyMarket(uint16_t market_code);
  void ServeFile(const Gbk& name, Bytes content, uint32_t broker_id = kCommonFilesBroker);

  // Links.
  void SetCompression(Compression method);
  void SplitFrames(bool split = true);
  void SetSlowNetwork(bool slow = true);
  void Kick(Port port, const Gbk& text);
  void Drop(Port port);
  void Stall(Port port, bool stalled = true);
  // Happens once, to the frame of this type that follows `spared` others of it.
  void Spoil(Port port, FrameType type, Mishap mishap, int spared = 0);
  // `tamper` runs on the simulator's thread for each frame; an empty one ends it, and a Spoil too.
  void Tamper(Port port, std::function<void(OutgoingFrame&)> tamper);
  void SendFrame(Port port, FrameType type, const Bytes& body);
  // Drops all links and refuses connections, until it returns on the same address.
  void Stop();
  void Return();

  // Markets. The walk runs the clock and trades what is subscribed; see SimWalk::Start.
  void StartWalk(std::optional<double> quote_rate = {});
  void PauseWalk();
  // So many random trades among the subscribed instruments, at once.
  void Trade(size_t count);
  // A trade at this price, in units of the divisor, even out of session or beyond a limit.
  void PushPrice(const SimStock& stock, int32_t price, uint32_t lots = 0);
  // When prices move, each instrument that has been looked at trades several times a minute.
  void AdvanceClock(std::chrono::seconds time, Prices prices = Prices::kStandStill);
  // Leaps to the same time on the next trading day, on which nothing has traded yet.
  void RollDay();
  // Lists a contract like `model` in front of it, so that indexes shift.
  void AddInstrument(const SimStock& model, const Gbk& code, const Gbk& name);
  void RemoveInstrument(const SimStock& stock);
  void RenameInstrument(const SimStock& stock, const Gbk& name);
  // `main`, which is virtual, mirrors `real` from now on; the history that it has is that one's.
  void ChangeMainContract(const SimStock& main, const SimStock& real);

  // Messages.
  void SendServerText(const Gbk& text);
  void SendPopup(const Gbk& page);
  void DemandRestart();

  // Web pages; sim/web/web_pages.h lists those that it makes up.
  // Without a scheme: "127.x.y.z:13790".
  Gbk web_host() const;
  void ServePage(const QByteArray& path, const WebPage& page);
  void StallPages(bool stalled = true);
  // But for the icons that a browser asks for by itself.
  std::vector<WebRequest> WebRequests();

  // What it knows.
  SimTime Now();
  SimQuote Quote(const SimStock& stock);
  std::vector<SimStock> Instruments();
  std::set<SimStock> Subscriptions();
  // Links that are logged in.
  size_t ClientCount(Port port);
  // Connections so far, probes included.
  int ConnectionCount(Port port);
  // The frames received so far, heartbeats included, in order.
  std::vector<Request> Requests(Port port);
  size_t RequestCount(Port port, FrameType type);

 private:
  void Run(const std::function<void()>& job);
  void Start(const SimOptions& options);
  SimPort& PortOf(Port port);
  SimMarket& MarketOf(const SimStock& stock);
  SimInstrument& Listed(const SimStock& stock);

  QThread thread_;
  QObject on_thread_;
  QHostAddress address_;
  // The rest belongs to that thread.
  std::unique_ptr<Simulator> simulator_;
  std::map<Port, std::vector<Request>> requests_;
};

}  // namespace vexa
