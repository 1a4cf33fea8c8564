// A board in a shipped home, with no tool in use before or after.
#pragma once

#include "drawing/control/line_tools.h"
#include "support/drawing/line_board.h"
#include "support/marketdata/test_store.h"
#include "support/platform/scripted_prompts.h"

namespace vexa {

class LineFixture : public testing::Test {
 protected:
  ~LineFixture() override {
    tools_.ReleaseToolButton();
    tools_.snap = false;
  }

  // Into the file, and from there onto the board.
  void Store(const std::vector<TLine>& lines) {
    ASSERT_TRUE(EditStoredLines(board_.owner, [&](auto& stored) { stored = lines; }));
    board_.lines.LoadLines();
  }
  std::vector<TLine> Stored() const { return LoadStoredLines(board_.owner).value(); }
  LineAnchor At(int slot, float price) const { return board_.Anchor(slot, price); }

  TestStore store_{TempHome::Content::kShipped};
  ScriptedPrompts prompts_;
  LineTools& tools_ = LineTools::Current();
  LineBoard board_;
  DrawnLines& lines_ = board_.lines;
};

}  // namespace vexa
