// vexa-sim: plays the market-data servers and a broker until it is ended.
#include <cstdio>
#include <map>

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QTimeZone>

#include "platform/os/clock.h"
#include "sim/broker/broker.h"
#include "sim/broker/link/broker_port.h"
#include "sim/simulator.h"

namespace vexa {
namespace {

// The keys are the words that --compression takes, matched exactly, case included.
const std::map<QString, Compression> kCompressions = {{"none", Compression::kNone},
                                                      {"lzw", Compression::kLzw},
                                                      {"zlib", Compression::kZlib},
                                                      {"brotli", Compression::kBrotli}};

constexpr char kWelcomeNotice[] =
    "这是模拟柜台：委托按模拟行情成交，不涉及真实资金。\r\n模拟服务器结束后，账户即被清除。";

[[noreturn]] void Fail(const QString& reason) {
  std::fprintf(stderr, "vexa-sim: %s\n", qPrintable(reason));
  std::exit(EXIT_FAILURE);
}

// Text that is no number, or a number above `max`, ends the program, so callers can use the result
// without a check of their own.
uint64_t Number(const QCommandLineParser& parser, const QString& name, uint64_t max = UINT64_MAX) {
  bool is_number = false;
  const uint64_t value = parser.value(name).toULongLong(&is_number);
  if (!is_number || value > max) Fail(QString("--%1 takes a number up to %2").arg(name).arg(max));
  return value;
}

SimTime StartTime(const QCommandLineParser& parser) {
  if (!parser.isSet("start")) return LatestOpenMorning(floor<std::chrono::seconds>(UtcNow()));
  auto start = QDateTime::fromString(parser.value("start"), "yyyy-MM-dd'T'H:mm");
  if (!start.isValid()) Fail("--start takes a time such as 2026-03-11T20:28");
  // Keeps the date and time as typed and changes only the zone they are read in: 20:28 becomes
  // 12:28 UTC, whatever the zone of the computer.
  start.setTimeZone(QTimeZone(std::chrono::seconds(kChinaZone).count()));
  return SimTime(std::chrono::seconds(start.toSecsSinceEpoch()));
}

// Options with a default can be read without asking whether they were given. `start` and `rate`
// have none, so their readers must call isSet first.
void Describe(QCommandLineParser& parser) {
  parser.setApplicationDescription(
      "Plays the market-data servers and a broker. Run it in the terminal's bin folder, so that "
      "both keep the same holidays and the terminal finds the broker's certificate.");
  parser.addHelpOption();
  parser.addOptions({
      {"address", "The loopback address to serve (127.0.0.1).", "address", "127.0.0.1"},
      {"start",
       "Beijing time at which the markets start, such as 2026-03-11T20:28. The clock then leaps "
       "over no hours; http://ADDRESS:13790/clock/8:25 takes it to that time in fast motion.",
       "time"},
      {"seed", "The same seed gives the same prices (1).", "number", "1"},
      {"instruments", "Add made-up shares up to this many instruments.", "count", "0"},
      {"rate", "Quotes a second, in all (as many as the real markets send).", "count"},
      {"compression", "none, lzw, zlib or brotli (none).", "method", "none"},
  });
}

// Checks the address, compression and rate before it builds the simulator, then listens, publishes
// the certificate and starts the market. A step that fails ends the process through Fail;
// otherwise the result is the exit code of the event loop.
int Serve(const QCommandLineParser& parser) {
  const QHostAddress address(parser.value("address"));
  // Text that is not an address gives a null one, which is no loopback address either and fails
  // here too.
  if (!address.isLoopback()) Fail("--address takes a loopback address, such as 127.0.0.2");
  const auto compression = kCompressions.find(parser.value("compression"));
  if (compression == kCompressions.end()) Fail("--compression takes none, lzw, zlib or brotli");
  std::optional<double> rate;
  if (parser.isSet("rate")) rate = static_cast<double>(Number(parser, "rate", INT32_MAX));

  // The first order number comes from the real clock, even when --start sets another time for the
  // markets.
  Simulator simulator({.seed = Number(parser, "seed"),
                       .start = StartTime(parser),
                       .instrument_count = Number(parser, "instruments", SimWorld::kMaxInstruments),
                       .first_order_number = FirstOrderNumberAt(UtcNow()),
                       .new_days = NewDays::kAnnounced});
  // The notice and the compression are set before Listen, so that they are in place for the first
  // client.
  simulator.broker().notices().emplace_back(kWelcomeNotice);
  simulator.SetCompression(compression->second);
  if (!simulator.Listen(address)) Fail(address.toString() + ": " + simulator.error_text());
  // Only now: a second simulator, which cannot listen, must not replace the first one's.
  if (!simulator.broker_port().PublishCertificate()) {
    Fail("cannot write ../bin/simulator.crt; run it in the terminal's bin folder");
  }
  simulator.walk().SetLeaps(!parser.isSet("start"));
  simulator.walk().Start(rate);
  std::printf("vexa-sim: serving %s, ports %d, %d, %d and %d\n", qPrintable(address.toString()),
              kWebPort, kInfoPort, kRealTimePort, gateway::kPort);
  // Output to a pipe is buffered and exec() blocks, so without the flush a program waiting for
  // this line would not see it.
  std::fflush(stdout);
  return QCoreApplication::exec();
}

}  // namespace
}  // namespace vexa

int main(int argc, char** argv) {
  // Sockets and the event loop need the application object, so it is created first and outlives
  // all that Serve builds. The parser's process() ends the program by itself on --help or an
  // unknown option.
  const QCoreApplication application(argc, argv);
  QCommandLineParser parser;
  vexa::Describe(parser);
  parser.process(application);
  return vexa::Serve(parser);
}
