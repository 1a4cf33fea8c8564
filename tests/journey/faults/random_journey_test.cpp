// A user at random, against servers that fail at random: nothing may crash, hang or leak.
//
//   VEXA_SEEDS=1-200 build/asan/bin/journey_test --gtest_filter='RandomJourney*'
//
// A seed fixes the choices but not when the network delivers, so a failure may need a few runs.
#include <condition_variable>
#include <thread>

#include <QApplication>
#include <QTimer>

#include "journey/faults/monkey.h"
#include "journey/faults/saboteur.h"
#include "platform/gui/message_box.h"
#include "platform/gui/web_view.h"
#include "support/gui/desktop_browser.h"
#include "support/platform/scoped_variable.h"
#include "support/platform/waiting.h"
#include "support/shell/terminal.h"
#include "views/modal_scope.h"

// Null without the sanitizer.
extern "C" [[gnu::weak]] int __lsan_do_recoverable_leak_check();

namespace vexa {
namespace {

constexpr char kUsualSeeds[] = "1-3";
constexpr int kSteps = 700;
constexpr int kStepsForEachBlow = 25;
constexpr int kStepsForEachSecond = 8;
constexpr size_t kTradesEachSecond = 20;
constexpr std::chrono::minutes kHangLimit{5};

// While it lives, a program that hangs is ended.
std::jthread WatchForHang(uint32_t seed) {
  return std::jthread([seed](std::stop_token stop) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any().wait_for(lock, stop, kHangLimit, [] { return false; });
    if (!stop.stop_requested()) qFatal("Seed %u hangs", seed);
  });
}

class Journey : public QObject {
 public:
  explicit Journey(uint32_t seed) : dice_(seed), terminal_({.seed = seed}) {}

  // The monkey may quit the terminal, which is then started again.
  void Run() {
    while (steps_left_ > 0) {
      ASSERT_TRUE(terminal_.Start());
      RunUntilClosedOrDone();
      saboteur_.Relent();
    }
    EXPECT_TRUE(terminal_.Start()) << "with the files that the journey has left";
    EXPECT_FALSE(ModalDialogOpen());
  }

 private:
  void RunUntilClosedOrDone() {
    const PromptPresenter scripted = SetPromptPresenter(ShowMessageBox);
    monkey_.emplace(terminal_.frame(), dice_);
    connect(&terminal_.frame(), &TMFrame::Closed, this, &Journey::Stop);
    ScheduleStep();
    QApplication::exec();
    SetPromptPresenter(scripted);
    monkey_->Rest();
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
    if (dice_.OneIn(kStepsForEachBlow)) return saboteur_.Strike();
    if (!dice_.OneIn(kStepsForEachSecond)) return monkey_->Move();
    terminal_.simulator().Trade(kTradesEachSecond);
    terminal_.PassSeconds(1);
  }

  Dice dice_;
  ScopedVariable no_programs_{"PATH", "/nonexistent"};
  WithoutWebEngine no_web_;
  DesktopBrowser browser_;
  Terminal terminal_;
  Saboteur saboteur_{terminal_.simulator(), dice_};
  std::optional<Monkey> monkey_;
  int steps_left_ = kSteps;
  int busy_loop_ = 0;
};

auto Seeds() {
  const QStringList ends = qEnvironmentVariable("VEXA_SEEDS", kUsualSeeds).split('-');
  return testing::Range(ends.front().toUInt(), ends.back().toUInt() + 1);
}

using RandomJourney = testing::TestWithParam<uint32_t>;

TEST_P(RandomJourney, TheTerminalOutlivesItAndStartsAgain) {
  qInfo("Seed %u", GetParam());  // Beforehand, as a crash leaves no time for it.
  const std::jthread watch = WatchForHang(GetParam());
  Journey(GetParam()).Run();
  DrainEvents();
  if (__lsan_do_recoverable_leak_check) {
    EXPECT_EQ(__lsan_do_recoverable_leak_check(), 0);
  }
}

INSTANTIATE_TEST_SUITE_P(, RandomJourney, Seeds(), testing::PrintToStringParamName());

}  // namespace
}  // namespace vexa
