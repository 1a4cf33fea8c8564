// The look of the main frame: the pictures, colours, fonts and sizes of one folder under .\skin.
#pragma once

#include <QImage>

#include "platform/gui/paint/font.h"
#include "platform/os/color.h"
#include "platform/os/files/path.h"
#include "ui/controls/image_list.h"

namespace vexa {

enum class UiLayout { kToolBarLeft = 0, kToolBarTop = 1 };

struct SkinChoice {
  Path Folder() const;
  friend bool operator==(const SkinChoice&, const SkinChoice&) = default;

  UiLayout layout = UiLayout::kToolBarLeft;
  int skin = 0;
};

// The initial values are those of a skin.ini that lacks the key.
struct SkinColors {
  Color menu_text = Color::kBlack;
  Color highlight_text = Color::kBlack;
  Color ctrl_border = Color::kBlack;
  Color hot_background = Rgb(215, 253, 198);
  Color caption_text = Color::kRed;

  Color tab_set = Color::kBlack;
  Color tab_set_light = Color::kWhite;
  Color tab_set_caption = Color::kWhite;
  Color tab_set_col = Color::kWhite;
  Color tab_set_hot = Color::kWhite;
  Color tab_set_hot_light = Color::kBlack;
  Color tab_set_hot_caption = Color::kBlack;

  Color menu_dark = Rgb(13, 96, 136);
  Color menu_light = Rgb(159, 192, 208);

  Color active_sub_wnd_border = Color::kBlack;
  Color sub_wnd_border = Color::kBlack;
  Color sub_wnd_border_inner = Color::kBlack;

  Color tool_bar_top = Color::kWhite;
  Color tool_bar_bottom = Color::kWhite;
  Color tool_bar_mask = Color::kWhite;

  Color page_bar_top = Color::kWhite;
  Color page_bar_bottom = Color::kWhite;
  Color page_bar_selected_top = Color::kWhite;
  Color page_bar_selected_bottom = Color::kWhite;
  Color page_bar_normal_top = Color::kWhite;
  Color page_bar_normal_bottom = Color::kWhite;
  Color page_bar_text = Color::kBlack;
  Color page_bar_hot_text = Color::kBlack;

  Color status_col = Color::kBlack;
  Color status_text = Color::kBlack;
  Color status_text_red = Color::kBlack;
  Color status_text_green = Color::kBlack;
  Color status_text_yellow = Color::kBlack;

  Color splitter = Color::kWhite;
  Color window_border_outer = Color::kBlack;
  Color window_border_middle = Color::kWhite;
  Color window_border_inner = Color::kWhite;
};

// A bar's width or height of 0 leaves it as the layout has it.
struct SkinSizes {
  int menu_bar_margin = 0;
  int tool_bar_width = 0;
  int tool_bar_height = 0;
  int tool_bar_button_width = 28;
  int tool_bar_button_height = 22;
  int tool_bar_image_width = 16;
  int tool_bar_image_height = 16;
  int page_bar_width = 0;
  int page_bar_height = 0;
  int status_bar_height = 0;
};

// A missing file leaves its picture null.
struct SkinPictures {
  QImage left_top;
  QImage right_top;
  QImage minimize;
  QImage maximize;
  QImage restore;
  QImage close;
  QImage left_bottom;
  QImage right_bottom;
};

struct Skin {
  static Skin Load(SkinChoice choice);

  SkinChoice choice;
  SkinColors colors;
  SkinSizes sizes;
  SkinPictures pictures;
  ImageList tool_images;  // By ToolImage.
  Font menu_font;
  Font title_font;
};

// The skin that the frame, the tab strips and the menus paint with.
const Skin& CurrentSkin();
// Loads it, or skin 0 of layout 0 when it is not installed. Repainting is up to the caller.
void SelectSkin(SkinChoice choice);
SkinChoice ConfiguredSkin(bool system_only = false);
[[nodiscard]] bool ConfigureSkin(SkinChoice choice);
// By skin number, up to the first that is not installed.
QStringList SkinNames(UiLayout layout);

// The background of the caption or the status bar: a picture at either end, and between them, row
// by row, a gradient that joins their facing edges.
QImage JoinPictures(const QWidget& bar, const QImage& left, const QImage& right);

}  // namespace vexa
