// Tabs above a white page.
#pragma once

#include <QTabWidget>

#include "platform/gui/paint/rect.h"

namespace vexa {

// One page serves all the tabs, and the owner changes what it shows. A layout set on the control
// fills the page; so does contentsRect().
class TXPTabControl : public QWidget {
  Q_OBJECT

 public:
  explicit TXPTabControl(QWidget* parent = nullptr);

  // Replaces all the tabs, and makes the first one active.
  void SetTabs(const QStringList& captions);
  void InsertTab(int index, const QString& caption);
  void AddTab(const QString& caption) { InsertTab(TabCount(), caption); }
  void DeleteTab(int index);
  int TabCount() const;
  QString TabText(int index) const;
  void SetTabText(int index, const QString& caption);

  // -1 while there are no tabs. Setting it raises neither signal.
  int TabIndex() const;
  void SetTabIndex(int index);
  // The tab that was pressed last, whether or not it became active; at first -1.
  int TabClicking() const { return tab_clicking_; }

  Rect TabRect(int index) const;
  // -1 beside the tabs.
  int TabAt(QPoint point) const;

 Q_SIGNALS:
  // The user wants the tab `index`. `allow` starts out true.
  void OnChanging(int index, bool& allow);
  void OnChange();

 protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;

 private:
  class Strip;

  void Choose(int index);
  Rect PageRect() const;
  void PlaceStrip();

  Strip* strip_;
  int tab_clicking_ = -1;
};

// Each tab has a page of its own.
class TXPPageControl : public QTabWidget {
  Q_OBJECT

 public:
  explicit TXPPageControl(QWidget* parent = nullptr);
};

}  // namespace vexa
