#include "support/quote/web_user.h"

#include "core/settings/configure_mgr.h"
#include "platform/gui/web_view.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "support/platform/waiting.h"
#include "support/sim/test_simulator.h"

namespace vexa {

void UseWebServer(const TestSimulator& simulator) {
  EXPECT_TRUE(EditProfile(ConfigureMgr::SystemFilePath(ConfigFile::kSetting), [&](Profile& file) {
    file.Set("News", "URL", FormatGbk("http://%s/news", simulator.web_host()));
    file.Set("News", "F10Host", simulator.web_host());
  }));
}

testing::AssertionResult ShowsPage(QWidget& window, const QString& title) {
  const WebView* browser = window.findChild<WebView*>();
  if (!browser) return testing::AssertionFailure() << "there is no browser";
  return testing::AssertionResult(WaitUntil([&] { return browser->Title() == title; }))
         << "the page is " << browser->Title().toStdString();
}

}  // namespace vexa

// The engine deletes one of its objects through a base class, and that check cannot be waived for
// one library. Only the test programs that use this file lose it.
extern "C" const char* __asan_default_options() { return "new_delete_type_mismatch=0"; }
