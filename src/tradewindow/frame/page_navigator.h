// The ways to the trade window's pages: a tree at the left, or tabs above while the window floats.
// Neither selects anything by itself; both follow the page that shows.
#pragma once

#include <functional>

#include <QObject>

#include "tradewindow/trade_pages.h"

namespace vexa {

class TXPTabControl;
class TXPTreeView;

class PageNavigator : public QObject {
 public:
  // The owner lays both controls out.
  PageNavigator(QWidget* owner, std::function<void(TradePage)> choose);

  QWidget* tree() const;
  QWidget* tabs() const;
  // The one that is in use.
  QWidget& shown() const { return use_tabs_ ? *tabs() : *tree(); }

  // A broker may have a name of its own for the bank page.
  void LoadCaptions();
  void UseTabs(bool use_tabs);
  // Both hide with a page that is not the user's to choose.
  void ShowPage(TradePage page);
  void OfferTasks(bool offer);

 private:
  void ShowTabs();

  std::function<void(TradePage)> choose_;
  TXPTreeView* tree_;
  TXPTabControl* tabs_;
  std::vector<TradePage> tab_pages_;
  bool use_tabs_ = false;
  bool offers_tasks_ = false;
  TradePage page_ = TradePage::kLogin;
};

}  // namespace vexa
