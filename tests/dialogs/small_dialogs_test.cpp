/*
 * Covers two small windows: the market selection, which must not close with OK until a row is
 * selected, and the margin centre window, which logs in by posting a token as a web form. For the
 * latter the tests check the encoded form itself, the addresses at which nothing may be loaded,
 * and the request that reaches a local simulator.
 */
#include <gmock/gmock.h>

#include "core/settings/configure_mgr.h"
#include "dialogs/margin_centre_window.h"
#include "dialogs/market_select_dialog.h"
#include "platform/gui/web_view.h"
#include "support/gui/modal_script.h"
#include "support/marketdata/test_store.h"
#include "support/platform/waiting.h"
#include "support/sim/test_simulator.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

// The password holds characters with a meaning of their own in a form; a blank must become %20 and
// a plus sign %2B.
const MarginCentreToken kToken{GbkView("0142"), GbkView("8001"), 77, GbkView("a+b&c= /")};

void SetCentreAddress(GbkView address) {
  ASSERT_TRUE(ConfigureMgr::GetInstance().SetString(ConfigFile::kSetting, "CFMMC", "URL", address));
}

TEST(MarketSelection, OkNeedsARow) {
  TestStore store;
  QWidget owner;
  ShowActive(owner);
  // Status 7 has no name of its own and is shown as 未知.
  GetMarket(kSampleForex)->set_status(MarketStatus{7});
  ModalScript script;
  // Pick() blocks until the dialog closes, so the steps are laid down beforehand. The first OK has
  // no selected row and must do nothing.
  script.OnDialog([](QDialog& dialog) {
    auto& list = Find<TXPListView>(dialog, "XPListView1");
    dialog.grab().save(ArtifactPath("market_select.png"));
    const QTreeWidgetItem& forex = *list.topLevelItem(kSampleForex);
    EXPECT_EQ(forex.text(0) + forex.text(2) + forex.text(3), "4外汇未知");
    Press(dialog, "XPButton1");
    EXPECT_TRUE(dialog.isVisible());
    list.SelectRow(kSampleCffex);
    Press(dialog, "XPButton1");
  });
  EXPECT_EQ(TMarketSelectDlg::Pick(owner), kSampleCffex);
}

TEST(MarginCentre, TheFormIsEncoded) {
  // The version number splits as 3 × 10,000,000 + 2 × 10,000 + 15, which gives V3.2.15.
  EXPECT_EQ(MarginCentreLoginForm(kToken, 30020015),
            "companyID=0142&userid=8001&keyid=77&passwd=a%2Bb%26c%3D%20%2F&pcompinfo=VX"
            "&productinfo=VXT&productversion=V3.2.15");
}

TEST(MarginCentre, TheTokenNeverTravelsInTheClear) {
  const CoreHome home;
  for (const char* address :
       {"http://centre.invalid/login", "centre.invalid", "ftp://127.0.0.1/",
        "http://127.0.0.1.centre.invalid/", "http://localhost@centre.invalid/"}) {
    SetCentreAddress(Gbk(address));
    TQueryCFMMCForm window(nullptr, kToken);
    ShowActive(window);
    EXPECT_TRUE(window.findChild<WebView*>()->address().isEmpty()) << address;
  }
}

TEST(MarginCentre, ShowingTheWindowPostsTheToken) {
  const CoreHome home;
  TestSimulator simulator;
  SetCentreAddress(simulator.web_host() + "/login");
  TQueryCFMMCForm window(nullptr, kToken);
  ShowActive(window);
  // The window posts on its own once shown, and the request arrives later, so the test waits for
  // it.
  ASSERT_TRUE(WaitUntil([&] { return !simulator.WebRequests().empty(); }));
  const WebRequest request = simulator.WebRequests().front();
  EXPECT_EQ(request.method + request.target, "POST/login");
  EXPECT_EQ(request.content_type, "application/x-www-form-urlencoded");
  EXPECT_TRUE(request.body.startsWith("companyID=0142&userid=8001&keyid=77&passwd=a%2Bb%26c"));
}

}  // namespace
}  // namespace vexa
