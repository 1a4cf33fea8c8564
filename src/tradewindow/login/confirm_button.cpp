/*
 * Holds back a press that comes less than 500 ms after the page was first painted or less than 400
 * ms after the press before it. Mouse and keyboard handlers both ask TakesPress, and a refused
 * press does not reach the base class, so no click follows.
 */
#include "tradewindow/login/confirm_button.h"

#include <QKeyEvent>

#include "platform/gui/keys.h"
#include "platform/os/clock.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

constexpr std::chrono::milliseconds kTimeToSeePage{500};
constexpr std::chrono::milliseconds kQuickSeries{400};

int quick_readers = 0;

bool HasPassed(std::chrono::milliseconds time, std::optional<uint32_t> since) {
  return since && TickCount() - *since >= time.count();
}

}  // namespace

ConfirmButton::ConfirmButton(const char* name, std::function<void()> confirm) {
  setObjectName(name);
  setText("确认");
  setDefault(true);
  connect(this, &TXPButton::clicked, this, std::move(confirm));
}

void ConfirmButton::BeginPage() {
  painted_at_.reset();
  pressed_at_.reset();
  update();
}

void ConfirmButton::showEvent(QShowEvent* event) {
  TXPButton::showEvent(event);
  BeginPage();
}

void ConfirmButton::paintEvent(QPaintEvent* event) {
  TXPButton::paintEvent(event);
  // Later repaints must not restart the waiting time.
  if (!painted_at_) painted_at_ = TickCount();
}

void ConfirmButton::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton || TakesPress()) TXPButton::mousePressEvent(event);
}

void ConfirmButton::keyPressEvent(QKeyEvent* event) {
  const bool presses = event->key() == Qt::Key_Space || ToVirtualKey(*event) == VirtualKey::kReturn;
  // Auto-repeat is tested first, so a held key is swallowed without being recorded as a new press.
  if (!presses || (!event->isAutoRepeat() && TakesPress())) TXPButton::keyPressEvent(event);
}

bool ConfirmButton::TakesPress() {
  // A refused press is recorded too. With the page painted at 0, presses at 300 and 600 ms are
  // refused, the second for coming 300 ms after the first, and one at 1100 ms is taken.
  const std::optional<uint32_t> last = std::exchange(pressed_at_, TickCount());
  if (quick_readers > 0) return true;
  if (HasPassed(kTimeToSeePage, painted_at_) && (!last || HasPassed(kQuickSeries, last))) {
    return true;
  }
  TellHeldBack(*this, "按得太快，请先阅读此页");
  return false;
}

QuickReader::QuickReader() { ++quick_readers; }

QuickReader::~QuickReader() { --quick_readers; }

}  // namespace vexa
