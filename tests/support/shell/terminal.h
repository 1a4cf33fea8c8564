// The whole terminal in a home of its own, with the simulator as its only server.
//
//   Terminal terminal;
//   ASSERT_TRUE(terminal.Start());
//   terminal.simulator().PushPrice(sim_stock::kCopper, 70120);
//   ASSERT_TRUE(terminal.Restart());
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <optional>

#include "core/process_values.h"
#include "shell/link/link_supervisor.h"
#include "shell/main_frame/main_frame.h"
#include "support/core/core_home.h"
#include "support/net/link_scope.h"
#include "support/platform/scripted_prompts.h"
#include "support/sim/test_simulator.h"
#include "views/panes/multi_view_main.h"

class QDialog;

namespace vexa {

class Terminal {
 public:
  // What the user does in the login window. It is closed if it is still open afterwards.
  using LoginPlay = std::function<void(QDialog& window)>;

  // Installs the shipped files and starts the simulator. Settings may be prepared before Start.
  explicit Terminal(const SimOptions& options = {});
  ~Terminal();

  // Types an account and a password, and waits for the window to close.
  static void LogIn(QDialog& window);
  static void BrowseOffline(QDialog& window);

  // As the program does it. When it succeeds, the frame has the keyboard, its views are initialised
  // and the simulator has accepted what links there are. Make any ModalScript after this.
  [[nodiscard]] testing::AssertionResult Start(const LoginPlay& play = LogIn);
  // Closes the frame, agreeing to that and saving no default page, and destroys it. The files stay.
  void Quit();
  [[nodiscard]] testing::AssertionResult Restart(const LoginPlay& play = LogIn);

  TMFrame& frame() { return *frame_; }
  TMultiViewMain& page() { return *frame_->page(); }
  TMultiViewChild& active_view() { return *page().active_view(); }
  TestSimulator& simulator() { return simulator_; }
  ScriptedPrompts& prompts() { return prompts_; }
  // The program's own. A test may register others before Start.
  ViewFactory& view_kinds() { return view_kinds_; }

  // Runs the per-second tasks ahead of the real timer, which goes on too.
  void PassSeconds(int count);
  // Lets seconds pass quickly until the link shows that state.
  [[nodiscard]] bool WaitForLink(LinkState state);
  // Until the terminal has subscribed to it, or with `wanted` off has given it up.
  [[nodiscard]] bool WaitForStream(const SimStock& stock, bool wanted = true);

 private:
  void EndProcess();

  CoreHome home_{TempHome::Content::kShipped};
  TestSimulator simulator_;
  ScriptedPrompts prompts_;
  ViewFactory view_kinds_;
  // These last for one run.
  std::optional<LinkScope> links_;
  std::optional<TUtilData> process_data_;
  std::unique_ptr<TMFrame> frame_;
};

}  // namespace vexa
