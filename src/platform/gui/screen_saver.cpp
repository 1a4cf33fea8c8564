#include "platform/gui/screen_saver.h"

#include <QCoreApplication>
#include <QtDBus/QDBusConnection>
#include <QtDBus/QDBusMessage>

namespace vexa {

void SuspendScreenSaver(const QString& reason) {
  const QString service = "org.freedesktop.ScreenSaver";
  QDBusMessage inhibit =
      QDBusMessage::createMethodCall(service, "/org/freedesktop/ScreenSaver", service, "Inhibit");
  inhibit << QCoreApplication::applicationName() << reason;
  QDBusConnection::sessionBus().send(inhibit);
}

}  // namespace vexa
