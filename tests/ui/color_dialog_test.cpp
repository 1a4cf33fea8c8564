/*
 * Drives the modal colour dialog from a script: one run picks a swatch, overtypes its blue channel
 * and confirms, the other cancels. Each script is set before Execute, which returns only once the
 * dialog has closed.
 */
#include "ui/dialogs/color_dialog.h"

#include <gtest/gtest.h>

#include "support/gui/modal_script.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

TEST(ColorDialog, GivesTheClickedSwatchWithATypedChannelOrNothing) {
  ModalScript script;
  Color clicked{};
  script.OnDialog<TColorDialog>([&](TColorDialog& dialog) {
    EXPECT_EQ(dialog.color(), Rgb(1, 2, 3));
    auto& swatches = Find<QWidget>(dialog, "Swatches");
    // Read from the screen at the clicked point, so the test needs no knowledge of the palette.
    clicked = ColorAt(swatches, 55, 33);
    Click(swatches, QPoint(55, 33));
    Find<TXPEdit>(dialog, "Blue").setText("77");
    Press(dialog, "OkButton");
  });
  const std::optional<Color> chosen = TColorDialog::Execute(nullptr, Rgb(1, 2, 3));
  EXPECT_EQ(chosen, Rgb(Red(clicked), Green(clicked), 77));

  script.OnDialogPress("取消");
  EXPECT_EQ(TColorDialog::Execute(nullptr, Color::kRed), std::nullopt);
}

}  // namespace
}  // namespace vexa
