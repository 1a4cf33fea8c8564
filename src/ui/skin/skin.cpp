/*
 * Loads the look of the main frame from a numbered folder into one shared object that painting
 * code reads through CurrentSkin(). SelectSkin checks that the folder has a settings file, has
 * Skin::Load build a new Skin and assigns it over the shared one. Loading walks tables that pair a
 * key or file name with a member, so a further colour, size or picture takes a member and a row.
 * ConfiguredSkin and ConfigureSkin deal with the stored choice alone and load nothing.
 */
#include "ui/skin/skin.h"

#include <QWidget>

#include "core/settings/int_setting.h"
#include "platform/gui/paint/canvas.h"
#include "platform/gui/paint/image.h"
#include "platform/os/files/file.h"
#include "platform/os/files/profile_files.h"
#include "ui/style/menu_skin.h"

namespace vexa {
namespace {

constexpr char kSettingsFile[] = "skin.ini";
// What is stored is the enum's own value, which is also the first folder level in
// SkinChoice::Folder, so renumbering UiLayout would point saved settings at other folders.
constexpr IntSetting kLayoutSetting{ConfigFile::kDefUi, "UI", "Layout",
                                    static_cast<int>(UiLayout::kToolBarTop)};
constexpr IntSetting kSkinSetting{ConfigFile::kDefUi, "UI", "Skin", 1};
constexpr size_t kLongestName = 31;
constexpr int kMenuFontHeight = 12;
constexpr int kTitleFontHeight = 14;

template <typename Member>
struct Key {
  GbkView name;
  Member member;
};

// Looked up in the [Color] section. A member without a row here keeps its initial value whatever
// skin.ini says.
constexpr Key<Color SkinColors::*> kColorKeys[] = {
    {"MenuText", &SkinColors::menu_text},
    {"HighLightText", &SkinColors::highlight_text},
    {"CtrlBorder", &SkinColors::ctrl_border},
    {"HotBackground", &SkinColors::hot_background},
    {"CaptionText", &SkinColors::caption_text},
    {"TabSet", &SkinColors::tab_set},
    {"TabSetLight", &SkinColors::tab_set_light},
    {"TabSetCaption", &SkinColors::tab_set_caption},
    {"TabSetCol", &SkinColors::tab_set_col},
    {"TabSetHot", &SkinColors::tab_set_hot},
    {"TabSetHotLight", &SkinColors::tab_set_hot_light},
    {"TabSetHotCaption", &SkinColors::tab_set_hot_caption},
    {"MenuDark", &SkinColors::menu_dark},
    {"MenuLight", &SkinColors::menu_light},
    {"ActiveSubWndBorder", &SkinColors::active_sub_wnd_border},
    {"SubWndBorder", &SkinColors::sub_wnd_border},
    {"SubWndBorderInner", &SkinColors::sub_wnd_border_inner},
    {"ToolBarTop", &SkinColors::tool_bar_top},
    {"ToolBarBottom", &SkinColors::tool_bar_bottom},
    {"ToolBarMask", &SkinColors::tool_bar_mask},
    {"PageBarTop", &SkinColors::page_bar_top},
    {"PageBarBottom", &SkinColors::page_bar_bottom},
    {"PageBarSelectedTop", &SkinColors::page_bar_selected_top},
    {"PageBarSelectedBottom", &SkinColors::page_bar_selected_bottom},
    {"PageBarNormalTop", &SkinColors::page_bar_normal_top},
    {"PageBarNormalBottom", &SkinColors::page_bar_normal_bottom},
    {"PageBarText", &SkinColors::page_bar_text},
    {"PageBarHotText", &SkinColors::page_bar_hot_text},
    {"StatusCol", &SkinColors::status_col},
    {"StatusText", &SkinColors::status_text},
    {"StatusTextRed", &SkinColors::status_text_red},
    {"StatusTextGreen", &SkinColors::status_text_green},
    {"StatusTextYellow", &SkinColors::status_text_yellow},
    {"Splitter", &SkinColors::splitter},
    {"WindowBorderOuter", &SkinColors::window_border_outer},
    {"WindowBorderMiddle", &SkinColors::window_border_middle},
    {"WindowBorderInner", &SkinColors::window_border_inner},
};

constexpr Key<int SkinSizes::*> kSizeKeys[] = {
    {"MenuBarMargin", &SkinSizes::menu_bar_margin},
    {"ToolBarWidth", &SkinSizes::tool_bar_width},
    {"ToolBarHeight", &SkinSizes::tool_bar_height},
    {"ToolBarButtonWidth", &SkinSizes::tool_bar_button_width},
    {"ToolBarButtonHeight", &SkinSizes::tool_bar_button_height},
    {"ToolBarImageWidth", &SkinSizes::tool_bar_image_width},
    {"ToolBarImageHeight", &SkinSizes::tool_bar_image_height},
    {"PageBarWidth", &SkinSizes::page_bar_width},
    {"PageBarHeight", &SkinSizes::page_bar_height},
    {"StatusBarHeight", &SkinSizes::status_bar_height},
};

constexpr Key<QImage SkinPictures::*> kPictureFiles[] = {
    {"lefttop.bmp", &SkinPictures::left_top},
    {"righttop.bmp", &SkinPictures::right_top},
    {"minnormal.bmp", &SkinPictures::minimize},
    {"maxnormal.bmp", &SkinPictures::maximize},
    {"restorenormal.bmp", &SkinPictures::restore},
    {"closenormal.bmp", &SkinPictures::close},
    {"leftbottom.bmp", &SkinPictures::left_bottom},
    {"rightbottom.bmp", &SkinPictures::right_bottom},
};

Font ReadFont(const Profile& settings, GbkView section, GbkView face, int height, int flags = 0) {
  return {settings.GetString(section, "Name", face).ToQString(),
          settings.GetInt(section, "Size", height), flags};
}

// Built on first use from the members' initial values, so CurrentSkin() can be read before
// SelectSkin() has run, though it has no pictures then.
Skin& SharedSkin() {
  static Skin skin;
  return skin;
}

}  // namespace

Path SkinChoice::Folder() const {
  return QStringLiteral(R"(.\skin\%1\%2\)").arg(static_cast<int>(layout)).arg(skin);
}

// Each colour and size is read with the member's present value as its default, so an unreadable or
// empty skin.ini still gives a whole Skin.
Skin Skin::Load(SkinChoice choice) {
  const Path folder = choice.Folder();
  const Profile settings(ReadWholeFile(folder / kSettingsFile).value_or(Bytes()));
  Skin skin{choice};
  for (const auto& [key, color] : kColorKeys) {
    skin.colors.*color = ToColor(settings.GetInt("Color", key, ToInt(skin.colors.*color)));
  }
  for (const auto& [key, size] : kSizeKeys) {
    skin.sizes.*size = settings.GetInt("UI", key, skin.sizes.*size);
  }
  for (const auto& [file, picture] : kPictureFiles)
    skin.pictures.*picture = ReadImage(folder / file);
  // Has to follow the loops over colours and sizes: the strip is cut by the image size, 16 by 16
  // unless skin.ini says otherwise, and its mask is a colour read there.
  skin.tool_images =
      ImageList::FromStrip(ReadImage(folder / "toolbar.bmp"),
                           {skin.sizes.tool_bar_image_width, skin.sizes.tool_bar_image_height},
                           skin.colors.tool_bar_mask);
  skin.menu_font = ReadFont(settings, "Font", "宋体"_gbk, kMenuFontHeight);
  // The mask drops the bits of Style other than bold and italic.
  skin.title_font =
      ReadFont(settings, "CaptionFont", "隶书"_gbk, kTitleFontHeight,
               settings.GetInt("CaptionFont", "Style", 0) & (kFontBold | kFontItalic));
  return skin;
}

const Skin& CurrentSkin() { return SharedSkin(); }

void SelectSkin(SkinChoice choice) {
  // Assigned in place, so a reference taken earlier from CurrentSkin() stays valid and shows the
  // new skin.
  SharedSkin() = Skin::Load(PathExists(choice.Folder() / kSettingsFile) ? choice : SkinChoice{});
  // Read back after the assignment, or the menus would be given the previous skin's colours.
  CSkinMenu::SetColors(CurrentSkin().colors.menu_dark, CurrentSkin().colors.menu_light);
}

SkinChoice ConfiguredSkin(bool system_only) {
  return {static_cast<UiLayout>(kLayoutSetting.Get(system_only)), kSkinSetting.Get(system_only)};
}

bool ConfigureSkin(SkinChoice choice) {
  return kSkinSetting.Set(choice.skin) && kLayoutSetting.Set(static_cast<int>(choice.layout));
}

QStringList SkinNames(UiLayout layout) {
  QStringList names;
  for (int skin = 0;; ++skin) {
    const Gbk name =
        GetProfileString(SkinChoice{layout, skin}.Folder() / kSettingsFile, "GENERAL", "NAME");
    // An index in the list is a skin number, so a gap ends it: with folders 0, 1 and 3, the list
    // holds the names of 0 and 1.
    if (name.empty()) return names;
    names << name.view().Left(kLongestName).ToQString();
  }
}

QImage JoinPictures(const QWidget& bar, const QImage& left, const QImage& right) {
  QImage joined = MakeImage(bar, bar.size(), Color::kButtonFace);
  if (joined.isNull()) return joined;
  // A bar 200 wide with pictures of 50 and 30 has its gap from column 50 up to, but not including,
  // 170, where the right picture begins.
  const int start = ImageSize(left).width();
  const int end = bar.width() - ImageSize(right).width();
  Canvas canvas(&joined);
  // Each row blends the left picture's last column into the right one's first. In the gap, rows
  // below the left picture keep the button face colour.
  for (int y = 0; y < ImageSize(left).height(); ++y) {
    canvas.HorizontalGradient({start, y, end, y + 1}, PixelAt(left, {start - 1, y}),
                              PixelAt(right, {0, y}));
  }
  canvas.Image({0, 0}, left);
  canvas.Image({end, 0}, right);
  return joined;
}

}  // namespace vexa
