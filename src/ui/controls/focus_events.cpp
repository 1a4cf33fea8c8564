#include "ui/controls/focus_events.h"

#include <QApplication>
#include <QPointer>
#include <QWidget>

namespace vexa {
namespace {

// A property of each window: its control that had the focus last.
constexpr char kActiveControl[] = "activeControl";

QWidget* ActiveControlOf(const QWidget& window) {
  return window.property(kActiveControl).value<QPointer<QWidget>>();
}

FocusEvents* Existing(const QWidget* widget) {
  return widget ? widget->findChild<FocusEvents*>({}, Qt::FindDirectChildrenOnly) : nullptr;
}

}  // namespace

FocusEvents* FocusEvents::Of(QWidget* widget) {
  [[maybe_unused]] static const QMetaObject::Connection watch =
      connect(qApp, &QApplication::focusChanged, [](QWidget*, QWidget* now) { FocusMovedTo(now); });
  FocusEvents* events = Existing(widget);
  return events ? events : new FocusEvents(widget);
}

void FocusEvents::FocusMovedTo(QWidget* widget) {
  if (!widget) return;
  const QPointer<QWidget> now(widget);
  QWidget* before = ActiveControlOf(*widget->window());
  widget->window()->setProperty(kActiveControl, QVariant::fromValue(now));
  // A panel that was docked into another window has not lost the focus to this one.
  if (before && before != widget && before->window() == widget->window()) SetEntered(before, false);
  // The exit handler may have moved the focus on, or deleted the control.
  if (now && ActiveControlOf(*now->window()) == now) SetEntered(now, true);
}

void FocusEvents::SetEntered(QWidget* widget, bool entered) {
  FocusEvents* events = Existing(widget);
  if (!events || std::exchange(events->entered_, entered) == entered) return;
  if (entered) {
    Q_EMIT events->OnEnter();
  } else {
    Q_EMIT events->OnExit();
  }
}

}  // namespace vexa
