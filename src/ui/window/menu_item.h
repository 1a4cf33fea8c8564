// Menus as trees of items. A pop-up is built from the tree each time it opens, so the tree can be
// changed at any moment, even while it is shown.
#pragma once

#include <functional>
#include <vector>

#include <QObject>
#include <QPoint>
#include <QString>

class QMenu;
class QWidget;

namespace vexa {

class TMenuItem : public QObject {
  Q_OBJECT

 public:
  using Handler = std::function<void()>;

  // The root of a menu, or an item yet to be inserted.
  explicit TMenuItem(QString caption = {}, QObject* owner = nullptr);
  ~TMenuItem() override;

  // "&" marks the mnemonic, "-" alone is a separator, and what follows two or more blanks (a hot
  // key) is shown in a column of its own.
  const QString& Caption() const { return caption_; }
  bool IsSeparator() const { return caption_ == u'-'; }
  qint64 Tag() const { return tag_; }
  bool Visible() const { return visible_; }
  bool Enabled() const { return enabled_; }
  bool Checked() const { return checked_; }
  bool IsRadioItem() const { return radio_; }

  // The setters chain: `menu.Add(name, open).SetName("N37").SetTag(id)`.
  TMenuItem& SetName(const char* name);
  TMenuItem& SetCaption(QString caption);
  TMenuItem& SetTag(qint64 tag);
  TMenuItem& SetVisible(bool visible);
  TMenuItem& SetEnabled(bool enabled);
  // A click does not check an item; its handler does. Checking a radio item unchecks the other
  // radio items of its group in the same menu.
  TMenuItem& SetChecked(bool checked);
  TMenuItem& SetRadioItem(int group = 0);

  const std::vector<TMenuItem*>& Items() const { return items_; }
  int Count() const { return static_cast<int>(items_.size()); }
  TMenuItem& Item(int index) const { return *items_.at(index); }
  TMenuItem* Parent() const { return parent_; }

  // An item belongs to its parent; deleting one takes it out of the menu.
  TMenuItem& Add(QString caption, Handler on_click = {});
  TMenuItem& Insert(int index, QString caption, Handler on_click = {});
  TMenuItem& AddSeparator();
  void Delete(int index);
  void Clear();

  void Click();

 Q_SIGNALS:
  // For an item with a submenu: it is about to show, and may bring its items up to date.
  void OnClick(TMenuItem& sender);

 private:
  QString caption_;
  qint64 tag_ = 0;
  int group_ = 0;
  bool visible_ = true;
  bool enabled_ = true;
  bool checked_ = false;
  bool radio_ = false;
  TMenuItem* parent_ = nullptr;
  std::vector<TMenuItem*> items_;
};

// The root whose items are the captions of a menu bar.
using TMainMenu = TMenuItem;

class TPopupMenu : public TMenuItem {
  Q_OBJECT

 public:
  explicit TPopupMenu(QWidget* owner);

  // Makes this the context menu of `widget`.
  void AttachTo(QWidget& widget);
  // Returns after the chosen item has run; false when none was chosen.
  bool Popup(QPoint global);

 Q_SIGNALS:
  void OnPopup();
};

// Fills `popup` with the visible items under `item`.
void BuildPopupFromMenuItems(QMenu& popup, TMenuItem& item);

// Shows the items under `item` and returns the chosen one without running it, so that the caller
// can tidy up first. Null when the menu was cancelled or the item is gone. With `rows`, a column
// has no more of them.
[[nodiscard]] TMenuItem* TrackPopupMenu(TMenuItem& item, QPoint global, QWidget* owner,
                                        int rows = 0);

// Runs what TrackPopupMenu returned; false when that is nothing.
bool InvokePopupCommand(TMenuItem* chosen);

}  // namespace vexa
