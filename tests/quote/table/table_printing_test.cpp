/*
 * Checks how a quote table is laid out and painted for paper. PlacePicture fits the window's shape
 * into the page and decides on a quarter turn, PictureOfTable paints onto a sheet of the same
 * shape, and Print runs a job whose failure has to reach the user.
 */
#include "quote/grid/table_printing.h"

#include <gtest/gtest.h>

#include "platform/gui/paint/image.h"
#include "platform/gui/print_job.h"
#include "support/gui/modal_script.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/waiting.h"
#include "support/quote/table_page.h"

namespace vexa {
namespace {

TEST(TablePrinting, ThePictureTurnsToLieAlongThePage) {
  // The margin is a twentieth of the page on each side. A page of 2000 by 4000 leaves 1800 by
  // 3600, and a window of 900 by 300 turned upright fills 1200 by 3600. A square page or window is
  // not turned.
  const struct {
    QSize page;
    QSize window;
    bool rotated;
    QSize picture;
  } cases[] = {
      {{2000, 4000}, {300, 600}, false, {1799, 3599}},
      {{4000, 2000}, {300, 900}, true, {3599, 1199}},
      {{2000, 4000}, {900, 300}, true, {1199, 3599}},
      {{2000, 2000}, {900, 300}, false, {1799, 599}},
      {{2000, 4000}, {500, 500}, false, {1799, 1799}},
  };
  for (const auto& [page, window, rotated, picture] : cases) {
    const PicturePlace place = PlacePicture(page, window);
    EXPECT_EQ(place.rotated, rotated);
    EXPECT_EQ(place.rect, Rect({page.width() / 20, page.height() / 20}, picture));
  }
}

TEST(TablePrinting, BackgroundsAreWhiteAndAFlashHidesNoPrice) {
  TablePage page({500, 200});
  TReport& table = page.Show({page.MakeBlock("甲", 0, 5)});
  const auto print = [&](bool rotated) {
    QImage sheet = MakeImage(table.size(), Color::kWhite, kPictureDensity);
    return PictureOfTable(table, std::move(sheet), rotated).InBlackAndWhite();
  };
  const QImage calm = print(false);
  // A changed price would flash on the screen. The print made now must equal the one made before
  // the mark.
  table.rows().Mark(2, QuoteChange::kLast);
  EXPECT_TRUE(print(false) == calm);
  EXPECT_EQ(PixelAt(calm, {calm.width() / 2, calm.height() - 4}), Color::kWhite) << "the tab strip";
  calm.save(ArtifactPath("printed_table.png"));
  for (const bool rotated : {false, true}) {
    const QImage picture = print(rotated);
    // The table is wider than high, so the longer side of the picture matches its width whether or
    // not it is turned.
    const int density = std::max(picture.width(), picture.height()) / table.width();
    for (int row = 0; row <= 4; ++row) {
      QPoint at = CellRectOf(table, ColumnId::kLast, row).TopLeft() + QPoint(1, 1);
      // A clockwise quarter turn takes the point (x, y) to (height - 1 - y, x).
      if (rotated) at = {table.height() - 1 - at.y(), at.x()};
      EXPECT_EQ(PixelAt(picture, at * density), Color::kWhite) << row;
    }
  }
}

TEST(TablePrinting, AFailureIsReported) {
  TablePage page({500, 200});
  TReport& table = page.Show({page.MakeBlock("甲", 0, 5)});
  ScriptedPrompts prompts;
  ModalScript script;
  // The folder doesn't exist, so the job can't write its output.
  script.OnPrintDialog(Path("no such folder\\table.pdf").Resolve());
  table.Print();
  // The job has to end first, and the drain then lets its message appear.
  PrintJob::AwaitAll();
  DrainEvents();
  EXPECT_EQ(prompts.TakeTexts(), QStringList{"资源不足，无法打印。  "});
}

}  // namespace
}  // namespace vexa
