#include "platform/gui/gui_setup.h"

#include <QApplication>
#include <QLibraryInfo>
#include <QTranslator>

#include "platform/gui/held_keys.h"
#include "platform/gui/leftover_clicks.h"
#include "platform/gui/message_box.h"
#include "platform/gui/paint/font.h"
#include "platform/gui/screen_scale.h"

namespace vexa {

void SetUpGui() {
  QApplication::setFont(Font().ToQFont());
  SetPromptPresenter(ShowMessageBox);
  auto* held_keys = new HeldKeys;
  held_keys->setParent(qApp);
  qApp->installEventFilter(held_keys);
  LeftoverClicks::WatchPresses();
  FollowScale();
  auto* chinese = new QTranslator(qApp);
  if (chinese->load(QStringLiteral("qtbase_zh_CN"),
                    QLibraryInfo::path(QLibraryInfo::TranslationsPath))) {
    QApplication::installTranslator(chinese);
  }
}

}  // namespace vexa
