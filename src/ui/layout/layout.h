// Builders that let a window's code read like its layout:
//
//   Column({
//       Group(u"代理服务器", Form({{u"地址:", host_}, {u"端口:", Row({port_, u"(1-65535)"})}})),
//       Row({remember_, Stretch(), test_}),
//   })
//
// A text stands for a label, whose "&" key leads to the next item. Lists, groups and edits without
// a width take the spare room; where nothing does, rows pack to the left and columns to the top.
// Tab goes in the order of writing.
#pragma once

#include <initializer_list>

#include <QStringView>

class QBoxLayout;
class QGridLayout;
class QGroupBox;
class QLayout;
class QWidget;

namespace vexa {

// A widget, a layout, a label or some room. `{}` is an empty cell of a grid.
struct LayoutItem {
  LayoutItem() = default;
  LayoutItem(QWidget* content) : widget(content) {}
  LayoutItem(QLayout* content) : layout(content) {}
  LayoutItem(const char16_t* label);

  QWidget* widget = nullptr;
  QLayout* layout = nullptr;
  int room = 0;
  int stretch = 0;
  int columns = 1;
  bool is_caption = false;
};

using LayoutItems = std::initializer_list<LayoutItem>;

// Room that takes what is spare, and room of a fixed size.
LayoutItem Stretch();
LayoutItem Gap(int pixels);
// Gives an item of a row or a column a share of the spare room.
LayoutItem Grow(LayoutItem item, int share = 1);
// Lets a cell of a grid reach over several columns.
LayoutItem Span(int columns, LayoutItem item);

QBoxLayout* Row(LayoutItems items);
QBoxLayout* Column(LayoutItems items);
QGridLayout* Grid(std::initializer_list<LayoutItems> rows);
// A grid of labels and fields whose last column takes the spare room. A row of one item spans it.
QGridLayout* Form(std::initializer_list<LayoutItems> rows);

QGroupBox* Group(QStringView title, LayoutItem content);
// One widget to show, hide or disable as a whole. It has no margin, and its own radio buttons.
QWidget* Panel(LayoutItem content);
// A panel with a margin, for a tab.
QWidget* Page(LayoutItem content);
// An etched line across a column.
QWidget* Separator();

inline constexpr int kWindowMargin = 10;

// Lays `content` out on a window, a tab control or any other parent.
void SetContent(QWidget* parent, LayoutItem content, int margin = kWindowMargin);

}  // namespace vexa
