#include "tradewindow/entry/panel_tab_row.h"

#include <gtest/gtest.h>

#include "support/tradesession/trade_rig.h"

namespace vexa {
namespace {

class PanelTabRowTest : public testing::Test {
 protected:
  void SetUp() override { ASSERT_TRUE(rig_.LogIn()); }

  static PanelTabRow Stored() { return PanelTabRow::Load(DockedPanelKinds()); }
  // The kinds' numbers with the chosen one starred, and L for the ladder.
  static std::string Picture(const PanelTabRow& row) {
    std::string picture;
    for (const PanelKind kind : row.kinds()) {
      picture += std::to_string(CodeOf(kind)) + (kind == row.chosen() ? "*" : "");
    }
    return picture + (row.has_ladder() ? "L" : "");
  }

  TradeRig rig_;
};

TEST_F(PanelTabRowTest, ReadsWhatIsUsableOfTheSettings) {
  const std::array<const char*, 4> kCases[] = {
      {"", "", "", "1*50L"},         {"", "2,1,5,0", "2", "215*L"},
      {"", "2,1,5,0", "3", "2*15L"}, {"0,0,4,9,5", "1,5,5", "1", "5*L"},
      {"3,4", "", "-1", ""},
  };
  for (const auto& [all, favorites, chosen, picture] : kCases) {
    PresetTradeSetting("UI", "AllOrderPanels", Gbk(all));
    PresetTradeSetting("UI", "FavoriteOrderPanels", Gbk(favorites));
    PresetTradeSetting("UI", "DefaultOrderPanel", Gbk(chosen));
    EXPECT_EQ(Picture(Stored()), picture);
  }
}

TEST_F(PanelTabRowTest, KeepsOnePanelAndAtMostFourTabs) {
  PanelTabRow row = Stored();
  const std::pair<PanelKind, const char*> kSteps[] = {
      {PanelKind::kLong, "1*50L"},  {PanelKind::kMouse, "1*50"}, {PanelKind::kLong, "1502*"},
      {PanelKind::kMouse, "1502*"}, {PanelKind::kVexa, "502*"},  {PanelKind::kLong, "5*0"},
      {PanelKind::kMouse, "5*0L"},  {PanelKind::kTriple, "0*L"}, {PanelKind::kClassic, "0*L"},
      {PanelKind::kVexa, "01*L"},
  };
  for (const auto& [kind, picture] : kSteps) {
    kind == PanelKind::kMouse ? row.ToggleLadder() : row.Toggle(kind);
    EXPECT_EQ(Picture(row), picture);
  }
  row.Bring(PanelKind::kLong);
  EXPECT_EQ(Picture(row), "02*L");
  EXPECT_EQ(Picture(Stored()), "01*L");
}

}  // namespace
}  // namespace vexa
