// A user at random, against servers that fail at random: nothing may crash, hang or leak. And a
// trader in a hurry, whose broker may be slow or out of reach: each order is one that he has seen
// and pressed for.
//
//   VEXA_SEEDS=1-200 build/asan/bin/journey_test --gtest_filter='*RandomJourneyInHaste*'
//
// A seed fixes the choices but not when the network delivers, so a failure may need a few runs. The
// trader in a hurry waits for it, so that his seeds replay.
#include <unistd.h>

#include <QApplication>
#include <QScopedValueRollback>
#include <QTimer>

#include "core/settings/configure_mgr.h"
#include "journey/faults/dealer.h"
#include "journey/faults/hasty_trader.h"
#include "journey/faults/listed_book.h"
#include "journey/faults/monkey.h"
#include "journey/faults/order_causes.h"
#include "journey/faults/saboteur.h"
#include "platform/gui/message_box.h"
#include "platform/gui/web_view.h"
#include "platform/os/clock.h"
#include "platform/os/scoped_variable.h"
#include "support/gui/desktop_browser.h"
#include "support/platform/waiting.h"
#include "support/shell/trader.h"
#include "views/modal_scope.h"

// Null without the sanitizer.
extern "C" [[gnu::weak]] int __lsan_do_recoverable_leak_check();

namespace vexa {
namespace {

constexpr char kUsualSeeds[] = "1-3";
constexpr char kUsualTradingSeeds[] = "1";
constexpr char kUsualHastySeeds[] = "1-2";
constexpr int kSteps = 700;
constexpr int kTradingSteps = 1500;
constexpr int kStepsForEachFavour = 2;
constexpr int kStepsForEachBlow = 25;
constexpr int kStepsForEachSecond = 8;
constexpr size_t kTradesEachSecond = 20;
constexpr std::chrono::seconds kHangLimit = std::chrono::minutes(5);
constexpr std::chrono::seconds kPatienceWithSilence{30};

// Closes what still opens when the user has gone.
class Closer : public QObject {
 public:
  Closer() { startTimer(kPause); }

 protected:
  void timerEvent(QTimerEvent*) override {
    QWidget* window = QApplication::activePopupWidget();
    if (!window) window = QApplication::activeModalWidget();
    if (window) window->close();
  }

 private:
  static constexpr std::chrono::milliseconds kPause{50};
};

enum class Pursuit { kWatching, kTrading };

class Journey : public QObject {
 public:
  Journey(uint32_t seed, Pursuit pursuit) : dice_(seed), terminal_({.seed = seed}) {
    ConfigureMgr::GetInstance().SetInt(ConfigFile::kSetting, "News", "WebNews", dice_.Below(2));
    terminal_.simulator().SendPopup("1.htm");  // It opens after the login.
    if (pursuit == Pursuit::kWatching) {
      clock_.emplace(UtcNow());
      return;
    }
    dealer_.emplace(terminal_, dice_);
    steps_left_ = kTradingSteps;
  }

  // The monkey may quit the terminal, which is then started again.
  void Run() {
    while (steps_left_ > 0) {
      ASSERT_TRUE(terminal_.Start());
      if (dealer_) {
        ASSERT_TRUE(LogInToTrade(terminal_));
      }
      RunUntilClosedOrDone();
      saboteur_.Relent();
    }
    if (dealer_ && !closed_) ExpectTheBrokersLists();
    EXPECT_TRUE(terminal_.Start()) << "with the files that the journey has left";
    EXPECT_FALSE(ModalDialogOpen());
    if (clock_ && !met_silence_) MeetSilence();
    EXPECT_TRUE(met_silence_ || !clock_);
  }

 private:
  void RunUntilClosedOrDone() {
    const PromptPresenter scripted =
        SetPromptPresenter([this](const Prompt& question) { return Ask(question); });
    monkey_.emplace(terminal_.frame(), dice_);
    closed_ = false;
    connect(&terminal_.frame(), &TMFrame::Closed, this, [this] {
      closed_ = true;
      Stop();
    });
    ScheduleStep();
    QApplication::exec();
    SetPromptPresenter(scripted);
    const Closer closer;
    monkey_->Rest();
  }

  Answer Ask(const Prompt& question) {
    const Answer answer = ShowMessageBox(question);
    const bool agrees = answer == Answer::kOk || answer == Answer::kYes;
    if (agrees) NoteAgreement(terminal_, question);
    return answer;
  }

  void ExpectTheBrokersLists() {
    const Closer closer;
    BookLines lines;
    const bool agree = WaitUntil([&] {
      terminal_.PassSeconds(1);
      if (dealer_->GoOnLoggingIn() || !SessionOf(terminal_).link_up()) return false;
      lines = ReadBookLines(terminal_);
      return lines.listed == lines.at_broker;
    });
    EXPECT_TRUE(agree) << "stage " << CodeOf(SessionOf(terminal_).stage())
                       << "\nlisted: " << lines.listed.join(", ").toStdString()
                       << "\nbroker: " << lines.at_broker.join(", ").toStdString();
    ExpectOneCauseForEachOrder(terminal_.simulator());
  }

  // As the program ends: with the loops of all open menus and dialogs.
  void Stop() {
    QCoreApplication::removePostedEvents(this);
    QApplication::exit();
  }

  // Posted, so that the steps go on inside dialogs and menus.
  void ScheduleStep() { QMetaObject::invokeMethod(this, &Journey::Step, Qt::QueuedConnection); }

  void Step() {
    ScheduleStep();
    // Sending input runs the pending events too, but a user acts only when the program waits.
    const int loop = thread()->loopLevel();
    if (loop == busy_loop_) return;
    if (steps_left_-- <= 0) return Stop();
    const int outer = std::exchange(busy_loop_, loop);
    Act();
    busy_loop_ = outer;
  }

  void Act() {
    if (dice_.OneIn(kStepsForEachBlow) && !silent_) return Strike();
    if (!dice_.OneIn(kStepsForEachSecond)) return Move();
    if (dealer_) dealer_->MoveMarket();
    terminal_.simulator().Trade(kTradesEachSecond);
    PassSecond();
  }

  void PassSecond() {
    if (clock_) clock_->Advance(std::chrono::seconds(1));
    terminal_.PassSeconds(1);
  }

  void Strike() {
    // The blow may be the end of the day, and of its orders.
    if (dealer_) ExpectOneCauseForEachOrder(terminal_.simulator());
    if (clock_ && !met_silence_ && LinkIs(LinkState::kNormal)) return MeetSilence();
    dealer_ && !dice_.OneIn(3) ? saboteur_.StrikeBroker() : saboteur_.Strike();
  }

  bool LinkIs(LinkState state) { return terminal_.frame().links().state() == state; }

  // A server that has answered heartbeats says nothing more, and does not close either.
  void MeetSilence() {
    const QScopedValueRollback no_other_blows(silent_, true);
    TestSimulator& simulator = terminal_.simulator();
    const Port port = dice_.OneIn(2) ? Port::kInfo : Port::kRealtime;
    const auto heartbeats = [&] { return simulator.RequestCount(port, FrameType::kHeartbeat); };
    saboteur_.Relent();
    // By the second, the first has been answered. An earlier blow may still cost the link.
    const size_t second = heartbeats() + 2;
    EXPECT_TRUE(WaitUntil([&] {
      terminal_.PassSeconds(1);
      return heartbeats() >= second || LinkIs(LinkState::kOffline);
    }));
    DrainEvents();
    if (LinkIs(LinkState::kOffline)) return;

    simulator.Stall(port);
    const UtcTime start = UtcNow();
    EXPECT_TRUE(WaitUntil([&] {
      PassSecond();
      return LinkIs(LinkState::kOffline);
    }));
    EXPECT_GE(UtcNow() - start, kPatienceWithSilence);
    simulator.Stall(port, false);
    EXPECT_TRUE(terminal_.WaitForLink(LinkState::kNormal));
    met_silence_ = true;
  }

  void Move() {
    dealer_&& dice_.OneIn(kStepsForEachFavour) ? dealer_->Help(*monkey_) : monkey_->Move();
  }

  Dice dice_;
  // Only who trades needs the real one, to wait for the broker.
  std::optional<FakeClock> clock_;
  ScopedVariable no_programs_{"PATH", "/nonexistent"};
  WithoutWebEngine no_web_;
  DesktopBrowser browser_;
  Terminal terminal_;
  Saboteur saboteur_{terminal_.simulator(), dice_};
  std::optional<Monkey> monkey_;
  std::optional<Dealer> dealer_;
  bool closed_ = false;
  bool silent_ = false;
  bool met_silence_ = false;
  int steps_left_ = kSteps;
  int busy_loop_ = 0;
};

auto Seeds(const char* usual) {
  const QStringList ends = qEnvironmentVariable("VEXA_SEEDS", usual).split('-');
  return testing::Range(ends.front().toUInt(), ends.back().toUInt() + 1);
}

void Travel(uint32_t seed, const std::function<void()>& journey) {
  qInfo("Seed %u", seed);     // Beforehand, as a crash leaves no time for it.
  alarm(kHangLimit.count());  // Ends a program that hangs. The leak checker would meet a thread.
  journey();
  DrainEvents();
  if (__lsan_do_recoverable_leak_check) {
    EXPECT_EQ(__lsan_do_recoverable_leak_check(), 0);
  }
  alarm(0);
}

using RandomJourney = testing::TestWithParam<uint32_t>;
using RandomJourneyInTrade = testing::TestWithParam<uint32_t>;
using RandomJourneyInHaste = testing::TestWithParam<uint32_t>;

TEST_P(RandomJourney, TheTerminalOutlivesItAndStartsAgain) {
  Travel(GetParam(), [] { Journey(GetParam(), Pursuit::kWatching).Run(); });
}

TEST_P(RandomJourneyInTrade, AtRestTheListsEqualTheBrokers) {
  Travel(GetParam(), [] { Journey(GetParam(), Pursuit::kTrading).Run(); });
}

TEST_P(RandomJourneyInHaste, EachOrderIsWhatTheScreenShowedAtItsPress) {
  Travel(GetParam(), [] { HastyTrader(GetParam()).Trade(); });
}

INSTANTIATE_TEST_SUITE_P(, RandomJourney, Seeds(kUsualSeeds), testing::PrintToStringParamName());
INSTANTIATE_TEST_SUITE_P(, RandomJourneyInTrade, Seeds(kUsualTradingSeeds),
                         testing::PrintToStringParamName());
INSTANTIATE_TEST_SUITE_P(, RandomJourneyInHaste, Seeds(kUsualHastySeeds),
                         testing::PrintToStringParamName());

}  // namespace
}  // namespace vexa
