/*
 * Runs the whole program inside a test. The constructor points the home's files at the simulator,
 * Start builds the objects of one run, and Quit or the destructor takes them down. Home,
 * simulator, prompts and view kinds outlast a run, so Restart finds the files and the server as
 * the last run left them. The frame and its page may be used only between a successful Start and
 * the end of that run.
 */
#include "support/shell/terminal.h"

#include <QCursor>
#include <QDialog>

#include "core/settings/configure_mgr.h"
#include "net/link/clients.h"
#include "platform/os/files/folder.h"
#include "platform/os/files/profile_files.h"
#include "shell/frame/frame_timer.h"
#include "shell/main_frame/view_kinds.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/quote/web_user.h"
#include "support/shell/login_user.h"
#include "support/ui/user.h"
#include "ui/style/xp_style.h"
#include "views/pages/page_file.h"

namespace vexa {

Terminal::Terminal(const SimOptions& options) : simulator_(options), view_kinds_(AllViewKinds()) {
  InstallXPStyle();
  // The last test may have left it where this one's lists will be, and no page comes over those.
  QCursor::setPos({});
  WritePublicServers({simulator_.host()});
  UseWebServer(simulator_);
  // The views have the whole frame, unless a test opens the trade window.
  EXPECT_TRUE(WriteProfileString(ConfigureMgr::SystemFilePath(ConfigFile::kSetting), "Parameter",
                                 "Directbysell", "0"));
}

Terminal::~Terminal() { EndProcess(); }

void Terminal::LogIn(QDialog& window) {
  TypeLogin(window, "tester", "secret");
  EXPECT_TRUE(WaitUntil([&] { return !window.isVisible(); })) << "the login did not end";
}

void Terminal::BrowseOffline(QDialog& window) {
  ShowActive(window);
  ClickLoginButton(window, LoginButton::kOffline);
}

testing::AssertionResult Terminal::Start(const LoginPlay& play) {
  EndProcess();
  links_.emplace();
  process_data_.emplace(WorkingFolder());
  frame_ = std::make_unique<TMFrame>();
  {
    ModalScript script;
    // FormCreate opens the login window, so the play must be in place before the call.
    script.OnDialog(play);
    if (!frame_->FormCreate()) return testing::AssertionFailure() << "the frame was not created";
  }
  frame_->FormShow(view_kinds_);
  ShowActive(*frame_);
  DrainEvents();
  // Without a RealDataClient, as when browsing offline, there is no login to wait for.
  const bool accepted =
      WaitUntil([this] { return !RealDataClient || simulator_.ClientCount(Port::kRealtime) > 0; });
  return testing::AssertionResult(accepted) << "the real-time login";
}

void Terminal::Quit() {
  if (frame_->isVisible()) {
    // With no path or the default page, the prompt offers to save, and No declines that. Otherwise
    // it asks about closing, and Yes agrees.
    const bool offers_to_save = page().path().empty() || IsDefaultPage(page().path());
    prompts_.WillAnswer(offers_to_save ? Answer::kNo : Answer::kYes);
    EXPECT_TRUE(frame_->close());
    prompts_.TakeTexts();
  }
  EndProcess();
}

testing::AssertionResult Terminal::Restart(const LoginPlay& play) {
  Quit();
  // A connection left from the old run would satisfy the wait in Start before the new one has
  // come.
  EXPECT_TRUE(WaitUntil([this] { return simulator_.ClientCount(Port::kRealtime) == 0; }));
  return Start(play);
}

void Terminal::PassSeconds(int count) {
  for (int second = 0; second < count; ++second) frame_->timer().Tick();
}

bool Terminal::WaitForStream(const SimStock& stock, bool wanted) {
  return WaitUntil([&] { return simulator_.Subscriptions().contains(stock) == wanted; });
}

bool Terminal::WaitForLink(LinkState state) {
  return WaitUntil([&] {
    // Each poll that finds another state plays one second, so delays counted in ticks pass
    // quickly.
    if (frame_->links().state() != state) PassSeconds(1);
    return frame_->links().state() == state;
  });
}

// Takes the run down in the reverse order of Start, the frame first. Without a run it does
// nothing, so it may be called twice.
void Terminal::EndProcess() {
  frame_.reset();
  links_.reset();
  process_data_.reset();
}

}  // namespace vexa
