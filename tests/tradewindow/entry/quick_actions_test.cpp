// What the quick buttons leave in the order panels.
#include "tradewindow/entry/entry_desk.h"

namespace vexa {
namespace {

TEST(QuickActions, ResetThePanelsOfTheirContractWhereAQuestionFollows) {
  for (const bool asks : {true, false}) {
    SCOPED_TRACE(asks);
    EntryDesk desk;
    desk.Set(&TradeSettings::express_order, !asks);
    desk.Pin();
    const auto fields = [&] {
      return ControlText(desk.panel(), "XPEditVol") + " " +
             ControlText(desk.panel(), "XPEditPrice");
    };
    const QString before = fields();
    TypeOver(desk.panel(), "XPEditVol", "3");
    TypeOver(desk.panel(), "XPEditPrice", "75000");
    desk.ClickRow(kRebar);
    EXPECT_EQ(desk.PressQuickClose(), kRebar);
    EXPECT_EQ(fields(), "3 75000") << "of another contract";
    desk.ClickRow(kCopper);
    EXPECT_EQ(desk.PressQuickClose(), kCopper);
    EXPECT_EQ(fields(), asks ? before : "3 75000");
  }
}

}  // namespace
}  // namespace vexa
