/*
 * Plays a user of TCaptureDlg, which shows a picture of the screen, lets an area be outlined with
 * the mouse and saves it on a double-click. The fixture hands it a made-up blue screen with one
 * red patch, so a saved file can be checked by its size and colour. The file dialog and the
 * prompts are scripted before the double-click, as they run inside it. CaptureScreen and the
 * outline's own arithmetic are tested without the dialog.
 */
#include <gmock/gmock.h>

#include <QFileDialog>
#include <QImageReader>

#include "dialogs/capture/capture_dialog.h"
#include "platform/gui/paint/image.h"
#include "platform/os/files/file.h"
#include "support/gui/modal_script.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/temp_home.h"
#include "support/platform/waiting.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

// Right and bottom are exclusive, so the patch is 40 by 30 pixels.
constexpr Rect kRedPatch{101, 51, 141, 81};

QImage Screen() {
  QImage screen = MakeImage({800, 600}, Color::kBlue);
  // The canvas is a temporary, so painting has ended before the image is returned.
  Canvas(&screen).Fill(kRedPatch, Color::kRed);
  return screen;
}

class Capture : public testing::Test {
 protected:
  void Open() {
    // Destroys the dialog of an earlier case, so each one starts without a selection.
    dialog_.emplace(nullptr, Screen());
    ShowActive(*dialog_);
  }
  void Drag(QPoint from, QPoint to) {
    // The move comes before the press because the edge to be dragged is picked from where the
    // pointer hovers.
    MoveMouse(*dialog_, from);
    PressMouse(*dialog_, from);
    MoveMouse(*dialog_, to);
    ReleaseMouse(*dialog_, to);
  }
  void OpenAndSelectPatch() {
    Open();
    // Dragged backwards, from (141, 81) to (100, 50). These lines lie just outside the patch, and
    // what is between them, columns 101 to 140, is exactly its width of 40.
    Drag({kRedPatch.right, kRedPatch.bottom}, {kRedPatch.left - 1, kRedPatch.top - 1});
  }
  void Save() { DoubleClick(*dialog_, kRedPatch.Center()); }

  void WillName(const QString& name, int filter = 0) {
    script_.OnDialog<QFileDialog>([=](QFileDialog& dialog) {
      EXPECT_NE(dialog.directory(), QDir::current()) << "the user cannot find that folder";
      dialog.selectNameFilter(dialog.nameFilters()[filter]);
      dialog.findChild<QLineEdit*>("fileNameEdit")->setText(QDir::current().filePath(name));
      // QFileDialog declares accept as protected, whereas it is public in QDialog.
      static_cast<QDialog&>(dialog).accept();
    });
  }

  TempHome home_;
  ScriptedPrompts prompts_;
  ModalScript script_;
  std::optional<TCaptureDlg> dialog_;
};

TEST(CaptureScreen, TakesTheWindowItselfWhereTheDesktopHidesTheScreen) {
  QWidget window;
  QWidget cover;
  for (QWidget* widget : {&window, &cover}) {
    widget->setGeometry(100, 50, 200, 100);
    widget->setPalette(QPalette(widget == &window ? Qt::red : Qt::black));
    ShowActive(*widget);
  }
  // The point is the centre of both windows: 100 + 200 / 2 and 50 + 100 / 2. The cover was shown
  // last and lies on top.
  const auto middle = [&] { return TCaptureDlg::CaptureScreen(window).pixelColor(200, 100); };
  EXPECT_EQ(middle(), Qt::black);
  qputenv("WAYLAND_DISPLAY", "wayland-0");
  EXPECT_EQ(middle(), Qt::red);
  qunsetenv("WAYLAND_DISPLAY");
}

TEST_F(Capture, WhatLiesInsideTheOutlineIsSavedInEachFormat) {
  // The chosen filter decides the format. An ending that fits it is kept in the user's spelling;
  // any other is taken as part of the name, so b.png becomes b.png.jpg.
  const struct {
    const char* typed;
    const char* file;
    const char* format;
  } kCases[] = {{"a.PNG", "a.PNG", "png"},
                {"b.png", "b.png.jpg", "jpeg"},
                {"c", "c.bmp", "bmp"},
                {"d", "d.gif", "gif"}};
  for (int filter = 0; const auto& [typed, file, format] : kCases) {
    OpenAndSelectPatch();
    dialog_->grab().save(ArtifactPath("capture.png"));
    WillName(typed, filter++);
    Save();
    EXPECT_EQ(dialog_->result(), QDialog::Accepted);
    EXPECT_EQ(QImageReader::imageFormat(file), format);
    const QImage saved(file);
    ASSERT_EQ(saved.size(), kRedPatch.Size()) << file;
    for (const QPoint corner : {saved.rect().topLeft(), saved.rect().bottomRight()}) {
      // JPEG does not keep colours exactly, so nearly pure red is enough. Opposite corners would
      // show an area that is off by a pixel.
      EXPECT_GT(saved.pixelColor(corner).red() - saved.pixelColor(corner).blue(), 245) << file;
    }
  }
}

TEST_F(Capture, BelowABarOfTheDesktopItShowsAndTakesWhatItCovers) {
  Open();
  dialog_->setWindowState(Qt::WindowNoState);
  dialog_->setGeometry(0, 32, 800, 568);
  DrainEvents();
  const QPoint corner = dialog_->mapToGlobal(QPoint());
  ASSERT_EQ(corner, QPoint(0, 32));
  MoveMouse(*dialog_, QPoint(10, 10));  // Or the panel would lie there.
  // The dialog starts 32 pixels down, so the patch's corner at (101, 51) on the screen is at (101,
  // 19) in it. Without that shift the picture would slide down under the bar.
  EXPECT_EQ(dialog_->grab().toImage().pixelColor(kRedPatch.TopLeft() - corner), Qt::red);
  Drag(QPoint(kRedPatch.right, kRedPatch.bottom) - corner,
       kRedPatch.TopLeft() - QPoint(1, 1) - corner);
  WillName("below.png");
  DoubleClick(*dialog_, kRedPatch.Center() - corner);
  const QImage saved("below.png");
  ASSERT_EQ(saved.size(), kRedPatch.Size());
  EXPECT_EQ(saved.pixelColor(0, 0), Qt::red);
}

TEST_F(Capture, AnOldFileGoesOnlyByConsentAndOnSuccess) {
  WriteText("old.png", "precious");
  OpenAndSelectPatch();
  WillName("old");
  prompts_.WillAnswer(Answer::kNo);
  // After the no, the file dialog comes up again and has to be dismissed.
  script_.OnDialog([](QDialog& dialog) { dialog.reject(); });
  Save();
  EXPECT_TRUE(dialog_->isVisible());

  // From here on writing fails. The consent is given, yet the old file must outlast the failure,
  // although the capture itself closes.
  const FileFault full_disk(1, FileFault::Lasting::kFromThenOn);
  WillName("old");
  prompts_.WillAnswer(Answer::kYes);
  Save();
  EXPECT_EQ(prompts_.TakeTexts().back(), "无法写入文件，保存图片失败。  ");
  EXPECT_EQ(ReadText("old.png"), "precious");
  EXPECT_FALSE(dialog_->isVisible());
}

TEST_F(Capture, ThePanelDodgesThePointerAndAClickSelectsNothing) {
  Open();
  const QWidget& panel = Find<QWidget>(*dialog_, "statPanel");
  MoveMouse(*dialog_, QPoint(10, 20));
  MoveMouse(*dialog_, QPoint(dialog_->width() - 5, 20));
  EXPECT_EQ(panel.geometry().bottomRight(), dialog_->rect().bottomRight());
  MoveMouse(*dialog_, dialog_->rect().bottomRight() - QPoint(5, 5));
  EXPECT_EQ(panel.pos(), QPoint(0, 0));

  // Nothing is outlined, so the double-click must not save, and no file dialog is scripted for it.
  Save();
  EXPECT_TRUE(dialog_->isVisible());
  Click(*dialog_, {}, Qt::RightButton);
  EXPECT_FALSE(dialog_->isVisible());
}

TEST(CaptureSelection, EdgesFollowTheHandButNotItsWobble) {
  CaptureSelection selection;
  // The outline is kept from one drag to the next, so each expectation builds on the one before.
  const auto drag = [&](std::initializer_list<QPoint> way) {
    selection.PickEdge(*way.begin());
    selection.Press(*way.begin());
    for (const QPoint point : way) selection.Drag(point);
    selection.Release(*std::rbegin(way));
    return selection.outline();
  };
  EXPECT_EQ(drag({{100, 100}, {200, 150}}), Rect(100, 100, 200, 150));
  // A press inside that moves by one pixel leaves the outline alone.
  EXPECT_EQ(drag({{150, 125}, {151, 126}}), Rect(100, 100, 200, 150));
  // Pressed 4 pixels below the bottom edge, which still picks it. The edge then goes to the
  // pointer at 170 and does not keep the distance, which would give 174.
  EXPECT_EQ(drag({{150, 154}, {150, 170}}), Rect(100, 100, 200, 170));
  // The left edge is picked from 3 pixels away and pulled past the right one at 200, so the two
  // change places: 200 becomes the left and 260 the right. The pointer's 300 has no effect, as no
  // horizontal edge is held.
  EXPECT_EQ(drag({{97, 120}, {230, 120}, {260, 300}}), Rect(200, 100, 260, 170));
}

}  // namespace
}  // namespace vexa
