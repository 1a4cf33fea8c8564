/*
 * Compares single pixels of painted buttons, check boxes and radio buttons with fixed colors while
 * simulated input and program calls move them from state to state. The steps within a test build
 * on each other, so their order matters: a press stays held until its release, and focus stays
 * until something else takes it. Signal spies count the reports alongside. The last test needs no
 * control and draws a line straight into an image.
 */
#include "control_fixture.h"
#include "ui/controls/buttons/xp_button.h"
#include "ui/controls/buttons/xp_check_box.h"
#include "ui/controls/buttons/xp_radio_button.h"
#include "ui/style/smooth_line.h"

namespace vexa {
namespace {

using XPButton = ControlTest;
using XPCheckBox = ControlTest;
using XPRadioButton = ControlTest;

// All three constants name the same pixel, near the bottom of a button 23 pixels high, so one spot
// tells the states apart.
constexpr Pixel kNormalEdge = {30, 20, Rgb(214, 208, 197)};
constexpr Pixel kHotEdge = {30, 20, Rgb(229, 151, 0)};
constexpr Pixel kPressedEdge = {30, 20, Rgb(242, 241, 238)};

TEST_F(XPButton, ShowsEachStateAsTheMouseWorksIt) {
  auto& button = Place<TXPButton>(75, 23);
  const QSignalSpy clicks(&button, &TXPButton::clicked);
  ExpectPixels(button, {kNormalEdge,
                        {0, 0, Color::kButtonFace},
                        {30, 0, Rgb(228, 226, 225)},
                        {30, 22, Rgb(254, 254, 254)},
                        {30, 1, Rgb(0, 60, 116)},
                        {30, 9, Rgb(248, 248, 246)},
                        {71, 18, Rgb(233, 231, 224)},
                        {72, 1, Rgb(102, 135, 159)},
                        {72, 20, Rgb(72, 110, 144)},
                        {3, 20, Rgb(163, 174, 180)}});
  button.setDefault(true);
  ExpectPixels(button, {{30, 20, Rgb(105, 130, 238)},
                        {2, 11, Rgb(163, 193, 237)},
                        {30, 18, Rgb(236, 235, 230)},
                        {30, 17, Rgb(240, 240, 234)}});
  // The button is still the default one, so the hot look must win over the default look.
  MoveMouse(button);
  ExpectPixels(button, {kHotEdge, {2, 11, Rgb(251, 197, 93)}, {2, 20, Rgb(132, 134, 113)}});
  PressMouse(button);
  ExpectPixels(button, {kPressedEdge, {30, 11, Rgb(227, 226, 218)}, {2, 18, Rgb(214, 212, 201)}});
  // Leaving with the button held shows the hot look, not the pressed one, and coming back presses
  // it again.
  MoveMouse(button, QPoint(200, 100));
  ExpectPixels(button, {kHotEdge});
  MoveMouse(button);
  ExpectPixels(button, {kPressedEdge});
  ReleaseMouse(button);
  DoubleClick(button);
  PressKey(Qt::Key_Return);
  // One click comes from the press that left and came back before its release, two from the double
  // click and one from Return.
  EXPECT_EQ(clicks.size(), 4);
  button.setEnabled(false);
  ExpectPixels(button, {{30, 1, Rgb(201, 199, 186)},
                        {30, 10, Rgb(245, 244, 234)},
                        {30, 0, Color::kButtonFace},
                        {3, 2, Rgb(234, 233, 222)}});
}

// The face color also covers the shaded edge at (30, 20), until the mouse arrives and the hot ring
// is drawn over it.
TEST_F(XPButton, FaceColorLeavesTheBorderAndTheHotRing) {
  auto& button = Place<TXPButton>(75, 23);
  button.SetFaceColor(Color::kRed);
  ExpectPixels(button, {{30, 20, Color::kRed}, {3, 2, Color::kRed}, {30, 1, Rgb(0, 60, 116)}});
  MoveMouse(button);
  ExpectPixels(button, {kHotEdge, {30, 10, Color::kRed}});
}

TEST_F(XPButton, TakesItsFaceFromImagesInWhichWhiteIsTransparent) {
  auto& button = Place<TXPButton>(40, 20);
  ImageList images = NumberedImages(4, button.size());
  // An all-white image 0 lets the button face show through, so the first check sees no image at
  // all.
  images.Replace(0, MakeImage(button.size(), Color::kWhite));
  button.SetImages(images);
  button.SetImageHover(1);
  button.SetImageDown(2);
  button.SetImageDisable(3);
  EXPECT_EQ(ColorAt(button, 4, 3), Color::kButtonFace);
  // Focus alone, without the mouse, picks the hover image.
  button.setFocus();
  EXPECT_EQ(ColorAt(button, 4, 3), ImageColor(1));
  PressMouse(button);
  EXPECT_EQ(ColorAt(button, 4, 3), ImageColor(2));
  ReleaseMouse(button);
  button.setEnabled(false);
  EXPECT_EQ(ColorAt(button, 4, 3), ImageColor(3));
}

TEST_F(XPButton, OwnerDrawsTheCaptionWhereThereIsRoomForOne) {
  auto& button = Place<TXPButton>(40, 20);
  std::optional<Rect> drawn;
  QObject::connect(&button, &TXPButton::OnDrawCaption,
                   [&](Canvas&, const Rect& rect) { drawn = rect; });
  for (const bool is_default : {false, true}) {
    button.setDefault(is_default);
    // The caption gets what is left inside a margin of 4: height 8 leaves nothing and brings no
    // signal, height 9 leaves the single row from 4 to 5. Clearing drawn each time keeps an
    // earlier rectangle from passing for a new one, and grab paints at once.
    for (int height = 1; height <= 11; ++height) {
      drawn.reset();
      button.resize(40, height);
      button.grab();
      EXPECT_EQ(drawn, height > 8 ? std::optional(Rect(4, 4, 36, height - 4)) : std::nullopt);
    }
  }
}

TEST_F(XPButton, EntersAndExitsOnlyWithinItsWindow) {
  auto& button = Place<TXPButton>(40, 20);
  const QSignalSpy enters(&button, &TXPButton::OnEnter);
  const QSignalSpy exits(&button, &TXPButton::OnExit);
  Click(button);
  // Losing the keyboard to another window is no exit and getting it back no second entry, whereas
  // Tab to another control is an exit.
  VisitAnotherWindow();
  EXPECT_EQ(std::pair(enters.size(), exits.size()), std::pair(1LL, 0LL));
  PressKey(Qt::Key_Tab);
  EXPECT_EQ(std::pair(enters.size(), exits.size()), std::pair(1LL, 1LL));
}

TEST_F(XPCheckBox, ShowsEachStateAndReportsChecksFromCodeToo) {
  auto& box = Place<TXPCheckBox>(80, 17);
  const QSignalSpy clicks(&box, &TXPCheckBox::OnClick);
  ExpectPixels(box, {{1, 2, Rgb(28, 81, 128)},
                     {2, 3, Rgb(220, 220, 215)},
                     {10, 5, Rgb(241, 241, 239)},
                     {12, 13, Color::kWhite}});
  // The press lands far to the right of the mark, so the whole width of the control has to work.
  PressMouse(box, QPoint(70, 8));
  ExpectPixels(box, {{2, 3, Rgb(176, 176, 167)}, {12, 13, Rgb(241, 239, 223)}});
  ReleaseMouse(box, QPoint(70, 8));
  MoveMouse(other_);
  ExpectPixels(box, {{2, 3, Rgb(255, 240, 207)},
                     {4, 5, Rgb(231, 231, 227)},
                     {10, 5, Rgb(33, 161, 33)},
                     {6, 11, Rgb(33, 161, 33)}});
  box.setEnabled(false);
  ExpectPixels(
      box, {{1, 2, Rgb(202, 200, 187)}, {2, 3, Color::kButtonFace}, {4, 7, Rgb(202, 200, 187)}});
  // The second report comes from this call, though the box is disabled.
  box.setChecked(false);
  EXPECT_EQ(clicks.size(), 2);
}

TEST_F(XPCheckBox, HasAnImageForEachStateAndCheck) {
  auto& box = Place<TXPCheckBox>(16, 16);
  box.SetImages(NumberedImages(8, box.size()));
  box.SetImageHover(1);
  box.SetImageDown(2);
  box.SetImageDisable(3);
  box.SetImageChecked(4);
  box.SetImageCheckedHover(5);
  box.SetImageCheckedDown(6);
  box.SetImageCheckedDisable(7);
  // This is the image of the resting state: 0 while unchecked, then 4 once the click in the first
  // pass has checked the box. The other states follow at fixed offsets from it.
  for (const int first : {0, 4}) {
    EXPECT_EQ(ColorAt(box, 0, 0), ImageColor(first));
    box.setEnabled(false);
    EXPECT_EQ(ColorAt(box, 0, 0), ImageColor(first + 3));
    box.setEnabled(true);
    MoveMouse(box);
    EXPECT_EQ(ColorAt(box, 0, 0), ImageColor(first + 1));
    PressMouse(box);
    EXPECT_EQ(ColorAt(box, 0, 0), ImageColor(first + 2));
    ReleaseMouse(box);
    // Takes the mouse and the focus away, or the next pass would not start at rest.
    Click(other_);
  }
}

TEST_F(XPRadioButton, ShowsEachStateAndReportsOnlyBecomingChecked) {
  auto& radio = Place<TXPRadioButton>(80, 17);
  auto& sibling = Place<TXPRadioButton>(80, 17, 40);
  const QSignalSpy clicks(&radio, &TXPRadioButton::OnClick);
  ExpectPixels(radio, {{7, 2, Rgb(28, 81, 128)},
                       {7, 14, Rgb(28, 81, 128)},
                       {7, 8, Rgb(241, 241, 239)},
                       {4, 4, Rgb(166, 181, 191)}});
  PressMouse(radio);
  ExpectPixels(radio, {{7, 8, Rgb(215, 213, 200)}, {10, 12, Rgb(178, 192, 194)}});
  ReleaseMouse(radio);
  ExpectPixels(radio, {{7, 8, Rgb(56, 185, 53)},
                       {6, 6, Rgb(169, 220, 166)},
                       {4, 5, Rgb(254, 223, 156)},
                       {5, 6, Rgb(241, 239, 223)}});
  radio.setEnabled(false);
  ExpectPixels(radio, {{7, 2, Rgb(202, 200, 187)},
                       {7, 4, Color::kButtonFace},
                       {7, 6, Rgb(194, 193, 183)},
                       {6, 6, Rgb(208, 206, 193)},
                       {6, 7, Rgb(192, 191, 181)}});
  // The sibling unchecks the radio button even while that is disabled, and this change is not
  // reported.
  sibling.setChecked(true);
  EXPECT_FALSE(radio.isChecked());
  EXPECT_EQ(clicks.size(), 1);
}

TEST_F(XPRadioButton, PushStyleStaysDownWhileChecked) {
  auto& push = Place<TXPPushRadioButton>(75, 23);
  MoveMouse(push);
  ExpectPixels(push, {kHotEdge});
  Click(push, QPoint(70, 10));
  // With the mouse gone, only the checked state can keep the edge pressed.
  MoveMouse(other_);
  ExpectPixels(push, {kPressedEdge});
  Click(Place<TXPPushRadioButton>(75, 23, 40));
  ExpectPixels(push, {kNormalEdge});
}

TEST(SmoothLine, SharesEachStepBetweenTwoPixels) {
  QImage image = MakeImage({5, 5}, Color::kWhite);
  DrawSmoothLine(image, {4, 1}, {0, 0}, Color::kBlack);
  // The line moves one row in four columns, so the two pixels of a column share one full step: at
  // x = 1 row 0 has 64 and row 1 has 191, together 255. Both ends are fully black, although the
  // line is given from right to left.
  const int shades[2][5] = {{0, 64, 128, 192, 255}, {255, 191, 127, 63, 0}};
  for (int y = 0; y < 2; ++y) {
    for (int x = 0; x < 5; ++x) EXPECT_EQ(Red(PixelAt(image, {x, y})), shades[y][x]) << x;
  }
}

}  // namespace
}  // namespace vexa
