// The trade settings dialog on a TradeRig.
#pragma once

#include <gmock/gmock.h>

#include "platform/os/files/profile_files.h"
#include "support/orderentry/panel_rig.h"
#include "support/tradewindow/settings_user.h"

namespace vexa {

class TradeSettingsTest : public testing::Test, protected PanelRig {
 protected:
  // With a new login, which reads the files again.
  void Open() {
    dialog_.reset();
    ASSERT_TRUE(LogIn());
    columns_.LoadAndApply();
    ShowActive(dialog_.emplace(&frame(), session(), columns_));
  }
  QWidget& Tab(const QString& caption) { return OpenSettingsTab(*dialog_, caption); }
  void Ok() { ClickControl(*dialog_, "XPButton1"); }
  QString Stored(GbkView section, GbkView key) {
    return GetProfileString(account().ConsignFile(), section, key, "none").ToQString();
  }

  TradeListMgr columns_;
  std::optional<TOptionDlg> dialog_;
};

}  // namespace vexa
