#include "ui/layout/layout.h"

#include <QBoxLayout>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>

#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kSpacing = 6;
constexpr QMargins kGroupMargins(8, 6, 8, 8);

QWidget* FirstWidgetOf(QLayout* layout) {
  QLayoutItem* first = layout ? layout->itemAt(0) : nullptr;
  if (!first) return nullptr;
  return first->widget() ? first->widget() : FirstWidgetOf(first->layout());
}

// Qt lets a widget of fixed size ask for spare room all the same, which then goes to the labels.
void HonorFixedSize(QWidget& widget) {
  QSizePolicy policy = widget.sizePolicy();
  if (widget.minimumWidth() == widget.maximumWidth())
    policy.setHorizontalPolicy(QSizePolicy::Fixed);
  if (widget.minimumHeight() == widget.maximumHeight())
    policy.setVerticalPolicy(QSizePolicy::Fixed);
  widget.setSizePolicy(policy);
}

void Prepare(LayoutItems items) {
  QLabel* caption = nullptr;
  for (const LayoutItem& item : items) {
    if (item.widget) HonorFixedSize(*item.widget);
    if (caption) caption->setBuddy(item.widget ? item.widget : FirstWidgetOf(item.layout));
    caption = item.is_caption ? static_cast<QLabel*>(item.widget) : nullptr;
  }
}

// A widget that cannot widen would otherwise keep its whole column from doing so.
Qt::Alignment AlignmentOf(const QWidget& widget) {
  const bool widens = widget.sizePolicy().horizontalPolicy() & QSizePolicy::GrowFlag;
  return widens ? Qt::Alignment() : Qt::AlignLeft;
}

QBoxLayout* Box(QBoxLayout::Direction direction, Qt::Alignment packing, LayoutItems items) {
  Prepare(items);
  auto* box = new QBoxLayout(direction);
  box->setSpacing(kSpacing);
  box->setAlignment(packing);
  for (const LayoutItem& item : items) {
    if (item.widget) {
      const bool upright = direction == QBoxLayout::TopToBottom;
      box->addWidget(item.widget, item.stretch,
                     upright ? AlignmentOf(*item.widget) : Qt::Alignment());
    } else if (item.layout) {
      box->addLayout(item.layout, item.stretch);
    } else if (item.stretch > 0) {
      box->addStretch(item.stretch);
    } else {
      box->addSpacing(item.room);
    }
  }
  return box;
}

void Place(QGridLayout& grid, int row, int column, const LayoutItem& item) {
  if (item.widget) {
    grid.addWidget(item.widget, row, column, 1, item.columns, AlignmentOf(*item.widget));
  } else if (item.layout) {
    grid.addLayout(item.layout, row, column, 1, item.columns, item.layout->alignment());
  } else if (item.stretch > 0) {
    grid.setColumnStretch(column, item.stretch);
  } else if (item.room > 0) {
    grid.addItem(new QSpacerItem(item.room, item.room, QSizePolicy::Fixed, QSizePolicy::Fixed), row,
                 column);
  }
}

void PlaceRow(QGridLayout& grid, int row, LayoutItems items) {
  Prepare(items);
  int column = 0;
  for (const LayoutItem& item : items) {
    Place(grid, row, column, item);
    column += item.columns;
  }
}

QGridLayout* EmptyGrid() {
  auto* grid = new QGridLayout;
  grid->setSpacing(kSpacing);
  grid->setAlignment(Qt::AlignTop);
  return grid;
}

QWidget* Holding(LayoutItem content, int margin) {
  auto* holder = new QWidget;
  SetContent(holder, content, margin);
  return holder;
}

}  // namespace

LayoutItem::LayoutItem(const char16_t* label) : widget(MakeLabel(label)), is_caption(true) {}

LayoutItem Stretch() { return Grow({}); }

LayoutItem Gap(int pixels) {
  LayoutItem gap;
  gap.room = pixels;
  return gap;
}

LayoutItem Grow(LayoutItem item, int share) {
  item.stretch = share;
  return item;
}

LayoutItem Span(int columns, LayoutItem item) {
  item.columns = columns;
  return item;
}

QBoxLayout* Row(LayoutItems items) { return Box(QBoxLayout::LeftToRight, Qt::AlignLeft, items); }

QBoxLayout* Column(LayoutItems items) { return Box(QBoxLayout::TopToBottom, Qt::AlignTop, items); }

QGridLayout* Grid(std::initializer_list<LayoutItems> rows) {
  QGridLayout* grid = EmptyGrid();
  int row = 0;
  for (const LayoutItems items : rows) PlaceRow(*grid, row++, items);
  return grid;
}

QGridLayout* Form(std::initializer_list<LayoutItems> rows) {
  int columns = 1;
  for (const LayoutItems items : rows) columns = std::max(columns, static_cast<int>(items.size()));
  QGridLayout* form = EmptyGrid();
  form->setColumnStretch(columns - 1, 1);
  int row = 0;
  for (const LayoutItems items : rows) {
    if (items.size() == 1) {
      PlaceRow(*form, row++, {Span(columns, *items.begin())});
    } else {
      PlaceRow(*form, row++, items);
    }
  }
  return form;
}

QGroupBox* Group(QStringView title, LayoutItem content) {
  auto* group = new QGroupBox(title.toString());
  group->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
  SetContent(group, content);
  group->layout()->setContentsMargins(kGroupMargins);
  return group;
}

QWidget* Panel(LayoutItem content) { return Holding(content, 0); }

QWidget* Page(LayoutItem content) { return Holding(content, kWindowMargin); }

QWidget* Separator() {
  auto* line = new QFrame;
  line->setFrameStyle(QFrame::HLine | QFrame::Sunken);
  return line;
}

void SetContent(QWidget* parent, LayoutItem content, int margin) {
  // The outer box has no packing of its own, so its content is given all the room.
  QLayout* outer = Box(QBoxLayout::TopToBottom, {}, {content});
  outer->setContentsMargins(margin, margin, margin, margin);
  parent->setLayout(outer);
}

}  // namespace vexa
