// The market-data servers and the broker on one address, over one simulated world.
//
// It lives on one thread, whose event loop must run.
#pragma once

#include "sim/info/info_content.h"
#include "sim/walk.h"
#include "sim/web/web_server.h"

namespace vexa {

class BrokerPort;
class SimBroker;

struct SimOptions {
  uint64_t seed = 1;
  // Where its clock starts.
  SimTime start;
  // Made-up shares are added to the real listings until there are so many instruments.
  size_t instrument_count = 0;
  int32_t first_order_number = 1001;
  NewDays new_days = NewDays::kAtTheOpen;
};

class Simulator {
 public:
  explicit Simulator(const SimOptions& options);
  ~Simulator();

  [[nodiscard]] bool Listen(const QHostAddress& address);
  // Why Listen failed.
  const QString& error_text() const { return error_text_; }
  // Drops all links and refuses new ones. The markets stay as they are.
  void StopListening();

  SimWorld& world() { return world_; }
  SimWalk& walk() { return walk_; }
  InfoContent& content() { return content_; }
  SimPort& info_port() { return info_port_; }
  SimRealtimeServer& realtime() { return realtime_; }
  SimWebServer& web() { return web_; }
  SimBroker& broker() { return *broker_; }
  BrokerPort& broker_port() { return *broker_port_; }

  // The information port, which has no other, takes LZW for any method.
  void SetCompression(Compression method);
  // A product's main contract changes hands. Its markets never do so by themselves.
  void ChangeMainContract(SimInstrument& main, GbkView real_code);
  // The terminal shows it in a box.
  void SendServerText(GbkView text);
  // Announces a pop-up message, which is a page of the news server.
  void SendPopup(GbkView page);

 private:
  SimWorld world_;
  InfoContent content_;
  SimPort info_port_;
  SimRealtimeServer realtime_;
  SimWebServer web_{world_};
  std::unique_ptr<SimBroker> broker_;
  std::unique_ptr<BrokerPort> broker_port_;
  SimWalk walk_;
  QString error_text_;
};

}  // namespace vexa
