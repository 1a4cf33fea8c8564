/*
 * Lets a list's owner paint its items through a callback, or leaves them to Qt's own delegate. For
 * the owner, paint translates Qt's state flags into an ItemState and has PrepareItem set up the
 * canvas first.
 */
#include "ui/controls/lists/item_delegate.h"

#include <QWidget>

namespace vexa {

void PrepareItem(Canvas& canvas, const Rect& rect, ItemState state, const QWidget& list) {
  // An item that is not selected gets no fill, and keeps what is beneath it.
  if (state.selected) canvas.Fill(rect, ToColor(list.palette().color(QPalette::Highlight)));
  canvas.SetFont(Font(list.font()));
}

ItemDelegate::ItemDelegate(QObject* parent, std::function<bool()> owner_draws, Painter painter)
    : QStyledItemDelegate(parent),
      owner_draws_(std::move(owner_draws)),
      painter_(std::move(painter)) {}

QSize ItemDelegate::sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const {
  const QSize natural = QStyledItemDelegate::sizeHint(option, index);
  // Width and height fall back separately: a size_ of 0 by 20 gives the natural width and a height
  // of 20.
  return {size_.width() > 0 ? size_.width() : natural.width(),
          size_.height() > 0 ? size_.height() : natural.height()};
}

void ItemDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option,
                         const QModelIndex& index) const {
  // Asked at every paint, so the answer may change while the list is shown.
  if (!owner_draws_()) return QStyledItemDelegate::paint(painter, option, index);
  const ItemState state{.selected = option.state.testFlag(QStyle::State_Selected),
                        .focused = option.state.testFlag(QStyle::State_HasFocus),
                        .disabled = !option.state.testFlag(QStyle::State_Enabled)};
  Canvas canvas(*painter);
  PrepareItem(canvas, option.rect, state, *option.widget);
  painter_(canvas, index.row(), option.rect, state);
}

}  // namespace vexa
