/*
 * Drives the windows around drawn lines as a user would: the tool box, the property and text
 * dialogs, the manager of stored lines and the editor of reference lines. Controls are found by
 * name and clicked, and the outcome is read from the settings, the shared LineTools or the line
 * file. Modal dialogs block their caller, so what to do in them is handed to a ModalScript before
 * the action that opens them.
 */
#include <QHeaderView>
#include <QHelpEvent>

#include "drawing/model/line_defaults.h"
#include "drawing/windows/color_select_layer.h"
#include "drawing/windows/index_ref_line_dialog.h"
#include "drawing/windows/line_settings.h"
#include "drawing/windows/line_tool_box.h"
#include "line_fixture.h"
#include "support/gui/modal_script.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "ui/controls/buttons/speed_button.h"
#include "ui/controls/edits/date_time_picker.h"
#include "ui/controls/lists/xp_list_view.h"
#include "ui/grid/string_grid.h"
#include "ui/window/tool_tip.h"

namespace vexa {
namespace {

using enum DrawingKind;
using testing::ElementsAre;
using LineWindows = LineFixture;

// Picks a colour in one of two ways: press on the panel and let go over the swatch, or click the
// panel and then the swatch. The layer has to open on the first step and be closed after the
// second in both.
void PickSwatch(QWidget& window, int row, int column, bool in_one_drag = false) {
  auto& panel = Find<QWidget>(window, "Panel_Color");
  in_one_drag ? PressMouse(panel) : Click(panel);
  auto& layer = Find<TColorSelectLayer>(window, "ColorSelectLayer");
  ASSERT_TRUE(layer.isVisible());
  const QPoint swatch = TColorSelectLayer::SwatchRect(row, column).Center();
  in_one_drag ? ReleaseMouse(layer, swatch) : Click(layer, swatch);
  EXPECT_FALSE(layer.isVisible());
}

QStringList ColumnOf(const TXPListView& list, int column) {
  QStringList texts;
  for (int row = 0; row < list.RowCount(); ++row) texts += list.topLevelItem(row)->text(column);
  return texts;
}

TEST_F(LineWindows, EveryNamedKindOfLineHasItsToolInTheBox) {
  const TLineToolBox box(nullptr);
  for (const DrawingKindInfo& kind : DrawingKinds()) {
    // The box is older than this choice, so its buttons have to follow the shared tool by
    // themselves. A kind with an empty name has no button, and then none may be checked.
    LineTools::Current().SetTool(ToolFor(kind.kind));
    const auto buttons = box.findChildren<TSpeedButton*>();
    EXPECT_EQ(std::ranges::count_if(buttons, &TSpeedButton::isChecked), *kind.name ? 1 : 0)
        << kind.name;
  }
}

TEST_F(LineWindows, TheToolBoxSetsToolAndPenWithoutTakingTheKeyboard) {
  QWidget frame;
  frame.resize(400, 500);
  auto* edit = new TXPEdit(&frame);
  auto* box = new TLineToolBox(&frame);
  box->move(200, 0);
  box->show();
  ShowActive(frame);
  edit->setFocus();
  const auto button = [&](const char* name) -> auto& { return Find<QAbstractButton>(*box, name); };

  // B28 is a switch and not a tool, so it stays checked while BPassage takes over from B1. A
  // second click on BPassage puts the tool away.
  for (const char* name : {"B1", "B28", "BPassage"}) Click(button(name));
  EXPECT_EQ(tools_.tool(), ToolFor(kChannel));
  EXPECT_FALSE(button("B1").isChecked());
  Click(button("BPassage"));
  EXPECT_EQ(tools_.tool(), LineTool::kNone);

  PickSwatch(*box, 1, 1, /*in_one_drag=*/true);
  EXPECT_EQ(kNewLineColor.Get(), "0000ff");
  PickSwatch(*box, 1, 2);
  // The setting holds blue, green and red in this order, so "0098ff" reaches the line as Rgb(0xFF,
  // 0x98, 0).
  EXPECT_EQ(kNewLineColor.Get(), "0098ff");
  Click(button("XPCheckBox1"), QPoint(6, 10));
  Click(button("B24"));
  board_.Click({86, 90});
  EXPECT_THAT(Stored().at(0).anchors, ElementsAre(At(8, 130)));
  EXPECT_EQ(Stored().at(0).color, Rgb(0xFF, 0x98, 0));
  // The tool is released after one line, while the switch B28 outlasts it.
  EXPECT_FALSE(button("B24").isChecked());
  EXPECT_TRUE(button("B28").isChecked());

  Click(button("OwnerDrawPanel_Show"));
  EXPECT_EQ(frame.focusWidget(), edit);
  const TLineToolBox next(nullptr);
  EXPECT_EQ(next.height(), 310);
  EXPECT_FALSE(Find<QAbstractButton>(next, "XPCheckBox1").isChecked());
}

TEST_F(LineWindows, PropertiesChangeOnlyWhatWasEdited) {
  TLine line = board_.Sample(kTriangle);
  // This anchor lies out of view and below the range. It must come back untouched, which shows
  // that the dialog does not limit or round what nobody edited.
  line.anchors[0] = At(-9, -30.25);
  line.pen_style = 4;
  Store({line});
  ModalScript script;
  script.OnMenu({"画线属性"});
  script.OnDialog([](QDialog& dialog) {
    Find<TXPEdit>(dialog, "Price2").setText("none");
    Find<TDateTimePicker>(dialog, "Date2").setDate({2026, 9, 11});
    Find<TDateTimePicker>(dialog, "Time2").setTime({10, 30});
    Find<TXPEdit>(dialog, "Price3").setText("999");
    Find<TDateTimePicker>(dialog, "Date3").setDate({2031, 1, 1});
    Find<TXPComboBox>(dialog, "XPComboBox_Width").setCurrentIndex(2);
    Press(dialog, "Button1");
  });
  ASSERT_TRUE(lines_.ShowLineMenu({156, 120}));
  // The price "none" is ignored and 100 stays. 11 September is slot 10, whose own time replaces
  // 10:30. The third anchor is held to the last bar, slot 36, and to the top of the range, 200.
  line.anchors = {At(-9, -30.25), At(10, 100), At(36, 200)};
  line.pen_width = 3;
  EXPECT_THAT(Stored(), ElementsAre(line));
}

TEST_F(LineWindows, ADoubleClickEditsATextFromItsOwnFontAndDoesNotMoveIt) {
  TLine line = board_.Sample(kText);
  line.font = {"黑体", -20, kFontItalic};
  line.color = Color::kRed;
  Store({line});
  ModalScript script;
  const auto edit = [&](const char* text, const char* button) {
    // Captures the parameters by reference, so it has to run before this call of edit returns,
    // which the double click below sees to. Button3 opens the font dialog from inside this one,
    // hence the second script.
    script.OnDialog([&](QDialog& dialog) {
      Find<TXPEdit>(dialog, "Edit1").setText(text);
      Press(dialog, "Button3");
      Press(dialog, button);
    });
    script.OnDialog([](QDialog& font) {
      Press(font, "Bold");
      Press(font, "Ok");
    });
    board_.Click({60, 175});
    // The pointer strays 2 pixels between the clicks, which must not count as dragging the text.
    lines_.LineMouseMove({62, 177});
    EXPECT_TRUE(lines_.LineDoubleClick({62, 177}));
    EXPECT_FALSE(lines_.editing());
  };
  // Neither a cancelled dialog nor an empty text changes the line, and the bold chosen in the font
  // dialog is dropped along with them.
  edit("底部", "Button2");
  edit("", "Button1");
  EXPECT_THAT(Stored(), ElementsAre(line));
  edit("底部", "Button1");
  line.text = "底部";
  line.font.flags |= kFontBold;
  EXPECT_THAT(Stored(), ElementsAre(line));
}

TEST_F(LineWindows, TheManagerActsOnTheTickedRowsInAnyOrderAndKeepsWhatItCannotName) {
  const std::vector records = {ToLineRecord(board_.Sample(kRay), board_.owner),
                               ToLineRecord(board_.Sample(kArc), {"SHFE", "gone", 8}),
                               ToLineRecord(board_.Sample(kSine), {"CZCE", "030101", 8}),
                               ToLineRecord(board_.Sample(kEllipse), {"CFFEX", "040112", 9})};
  ASSERT_TRUE(WriteLineRecords(records));
  TLineSettings dialog(nullptr);
  ShowActive(dialog);
  auto& list = Find<TXPListView>(dialog, "XPListView1");
  Q_EMIT list.OnColumnClick(0);
  // Leaves the first column sorted downwards, so that the rising order of column 3 cannot just be
  // carried over from it. Case is ignored there, or "cu2701" would come last.
  if (list.headerItem()->text(0).endsWith("↑")) Q_EMIT list.OnColumnClick(0);
  Q_EMIT list.OnColumnClick(3);
  EXPECT_THAT(ColumnOf(list, 3), ElementsAre("cu2701", "IF2612", "SR2701"));
  EXPECT_EQ(list.headerItem()->text(3), "代码↑");

  const QPoint cut_off = list.CellRect(0, 2).Center();
  QHelpEvent rest(QEvent::ToolTip, cut_off, list.viewport()->mapToGlobal(cut_off));
  QCoreApplication::sendEvent(list.viewport(), &rest);
  EXPECT_EQ(dialog.findChild<EToolTip*>()->lines().value(1), "终点价格100，时间20260916");

  // The second row is IF2612, which is the last record in the file. The action has to find the
  // record behind the row and not go by position.
  list.topLevelItem(1)->setCheckState(0, Qt::Checked);
  {
    const FileFault fault(1);
    Press(dialog, "Delete");
  }
  EXPECT_THAT(prompts_.TakeTexts(), ElementsAre(kLinesNotSaved));
  // The row is not ticked again, so its tick must have survived the failed attempt.
  Press(dialog, "Delete");
  Press(dialog, "SelectAll");
  Press(dialog, "Hide");
  EXPECT_THAT(ColumnOf(list, 1), ElementsAre("隐藏", "隐藏"));
  // The record of the unknown instrument has no row, so SelectAll cannot reach it. It keeps its
  // place and stays visible.
  std::vector kept = {records[0], records[1], records[2]};
  kept[0].visible = kept[2].visible = 0;
  EXPECT_EQ(ReadBytes(DrawnLineFile()), EncodeLineRecords(kept));
}

TEST_F(LineWindows, RatiosAreTheTickedSlotsUnlessThereAreNone) {
  const std::vector<double> gold = GetRatioList(kGoldenSection);
  ASSERT_TRUE(kPercentRatios.Set("10,20,30"));
  TLineSettings dialog(nullptr);
  // Unticks all twelve golden ratios. An empty choice is not saved, so the old list remains.
  for (int slot = 1; slot <= 12; ++slot)
    Press(dialog, qPrintable(QString("GoldCheck%1").arg(slot)));
  // Slot 2 holds the 20 and is taken out. Slot 5 lies beyond the three ratios, so ticking it adds
  // nothing.
  for (const char* name : {"PercentCheck2", "PercentCheck5", "Ok"}) Press(dialog, name);
  EXPECT_EQ(GetRatioList(kGoldenSection), gold);
  EXPECT_EQ(kPercentRatios.Get(), "10,30");

  Press(dialog, "Restore");
  // Restoring writes the default at once, without another Ok.
  EXPECT_EQ(kPercentRatios.Get(), kPercentRatios.Get(true));
  EXPECT_EQ(Find<TXPEdit>(dialog, "PercentEdit4").text(), "33.33");
}

TEST_F(LineWindows, AReferenceLineIsTheFirstNumberInItsCell) {
  // The second number counts the digits after the point, so "1.50" gives 2 although its value is
  // 1.5. The number ends at the first character that cannot continue it: "--3" stops at the second
  // minus and is left with 0.
  const std::pair<const char*, std::optional<IndexRefLine>> cases[] = {
      {"abc-1.50x", {{-1.5, 2}}}, {"1-2", {{1, 0}}},     {"+.5", {{0.5, 1}}}, {"--3", {{0, 0}}},
      {"7.", {{7, 0}}},           {"1.2.3", {{1.2, 1}}}, {"无", std::nullopt}};
  for (const auto& [text, line] : cases) EXPECT_EQ(ParseRefLine(text), line) << text;

  std::vector<IndexRefLine> lines;
  for (int i = 0; i < 10; ++i) lines.push_back({i + 0.25, 2});
  // 800 yuan per gram, in dollars per ounce.
  lines.push_back({3504.62218048217, 1});
  TIndexRefLineDlg dialog(nullptr, lines);
  // The grid shows 3504.6, yet the full value comes back. A cell that was not edited must not be
  // parsed again from its shortened text.
  EXPECT_EQ(dialog.lines(), lines);
  EXPECT_EQ(Find<TStringGrid>(dialog, "StringGrid2").Cell(1, 3), "3504.6");
}

}  // namespace
}  // namespace vexa
