#include "ui/window/menu_item.h"

#include <algorithm>
#include <utility>

#include <QActionGroup>
#include <QMenu>
#include <QPointer>
#include <QRegularExpression>
#include <QScreen>

#include "ui/style/xp_style.h"

namespace vexa {
namespace {

QString WithHotKeyColumn(QString caption) {
  static const QRegularExpression kGap(QStringLiteral(" {2,}(?=[!-'*-~][ -~]*$)"));
  return caption.replace(kGap, QStringLiteral("\t"));
}

void ShowState(QAction& action, const TMenuItem& item) {
  action.setObjectName(item.objectName());
  action.setEnabled(item.Enabled());
  action.setCheckable(item.Checked());
  action.setChecked(item.Checked());
  // The style draws a dot for the members of an exclusive group.
  if (item.IsRadioItem()) (new QActionGroup(&action))->addAction(&action);
}

QAction* AddAction(QMenu& popup, TMenuItem& item) {
  if (item.IsSeparator()) return popup.addSeparator();
  if (item.Count() == 0) {
    QAction* action = popup.addAction(WithHotKeyColumn(item.Caption()));
    action->setData(QVariant::fromValue(QPointer<TMenuItem>(&item)));
    return action;
  }
  item.Click();
  QMenu* submenu = popup.addMenu(WithHotKeyColumn(item.Caption()));
  BuildPopupFromMenuItems(*submenu, item);
  return submenu->menuAction();
}

// Qt begins a new column only where the screen ends, so this menu moves that end up.
class ColumnMenu : public QMenu {
 public:
  ColumnMenu(QWidget* owner, QPoint place, int rows) : QMenu(owner), place_(place), rows_(rows) {
    connect(this, &QMenu::aboutToShow, this, &ColumnMenu::BreakColumns);
  }

 protected:
  // Qt has kept that distance from the screen's edges.
  void showEvent(QShowEvent*) override {
    const QRect room = screen()->availableGeometry();
    move(std::min(place_.x(), room.right() + 1 - width()),
         std::min(place_.y(), room.bottom() + 1 - height()));
  }

 private:
  void BreakColumns() {
    for (int distance = 0; IsTooLong();) {
      distance += actionGeometry(actions().front()).height() / 2;  // It counts at both ends.
      setProperty(kMenuDistanceProperty, distance);
      QEvent lays_out_again(QEvent::StyleChange);
      changeEvent(&lays_out_again);
    }
  }

  bool IsTooLong() const {
    return actions().size() > rows_ &&
           actionGeometry(actions()[rows_]).x() == actionGeometry(actions().front()).x();
  }

  QPoint place_;
  int rows_;
};

}  // namespace

TMenuItem::TMenuItem(QString caption, QObject* owner)
    : QObject(owner), caption_(std::move(caption)) {}

TMenuItem::~TMenuItem() {
  Clear();
  if (parent_ != nullptr) std::erase(parent_->items_, this);
}

TMenuItem& TMenuItem::SetName(const char* name) {
  setObjectName(QLatin1String(name));
  return *this;
}

TMenuItem& TMenuItem::SetCaption(QString caption) {
  caption_ = std::move(caption);
  return *this;
}

TMenuItem& TMenuItem::SetTag(qint64 tag) {
  tag_ = tag;
  return *this;
}

TMenuItem& TMenuItem::SetVisible(bool visible) {
  visible_ = visible;
  return *this;
}

TMenuItem& TMenuItem::SetEnabled(bool enabled) {
  enabled_ = enabled;
  return *this;
}

TMenuItem& TMenuItem::SetChecked(bool checked) {
  if (checked && radio_ && parent_ != nullptr) {
    for (TMenuItem* sibling : parent_->items_) {
      if (sibling->radio_ && sibling->group_ == group_) sibling->checked_ = false;
    }
  }
  checked_ = checked;
  return *this;
}

TMenuItem& TMenuItem::SetRadioItem(int group) {
  radio_ = true;
  group_ = group;
  return SetChecked(checked_);
}

TMenuItem& TMenuItem::Add(QString caption, Handler on_click) {
  return Insert(Count(), std::move(caption), std::move(on_click));
}

TMenuItem& TMenuItem::Insert(int index, QString caption, Handler on_click) {
  auto* item = new TMenuItem(std::move(caption), this);
  item->parent_ = this;
  items_.insert(items_.begin() + std::clamp(index, 0, Count()), item);
  if (on_click) connect(item, &TMenuItem::OnClick, item, std::move(on_click));
  return *item;
}

TMenuItem& TMenuItem::AddSeparator() { return Add(QStringLiteral("-")); }

void TMenuItem::Delete(int index) { delete items_.at(index); }

void TMenuItem::Clear() {
  for (TMenuItem* item : std::exchange(items_, {})) delete item;
}

void TMenuItem::Click() {
  if (enabled_) Q_EMIT OnClick(*this);
}

TPopupMenu::TPopupMenu(QWidget* owner) : TMenuItem({}, owner) {}

void TPopupMenu::AttachTo(QWidget& widget) {
  widget.setContextMenuPolicy(Qt::CustomContextMenu);
  connect(&widget, &QWidget::customContextMenuRequested, this,
          [this, &widget](QPoint at) { Popup(widget.mapToGlobal(at)); });
}

bool TPopupMenu::Popup(QPoint global) {
  Q_EMIT OnPopup();
  return InvokePopupCommand(TrackPopupMenu(*this, global, qobject_cast<QWidget*>(parent())));
}

void BuildPopupFromMenuItems(QMenu& popup, TMenuItem& item) {
  // By index, as the handler of a submenu may change the list.
  for (int i = 0; i < item.Count(); ++i) {
    TMenuItem& child = item.Item(i);
    if (!child.Visible()) continue;
    QAction* action = AddAction(popup, child);
    ShowState(*action, child);
  }
}

TMenuItem* TrackPopupMenu(TMenuItem& item, QPoint global, QWidget* owner, int rows) {
  const QPointer<QMenu> popup = rows > 0 ? new ColumnMenu(owner, global, rows) : new QMenu(owner);
  // Some platforms would pass the press that closes it on, and some not.
  popup->setAttribute(Qt::WA_NoMouseReplay);
  BuildPopupFromMenuItems(*popup, item);
  const QAction* action = popup->isEmpty() ? nullptr : popup->exec(global);
  TMenuItem* chosen = action != nullptr ? action->data().value<QPointer<TMenuItem>>() : nullptr;
  delete popup.data();
  return chosen;
}

bool InvokePopupCommand(TMenuItem* chosen) {
  if (chosen != nullptr) chosen->Click();
  return chosen != nullptr;
}

}  // namespace vexa
