// The news view as a list: tabs of kinds, tabs of the kind's branches, a search box, headlines.
#pragma once

#include <span>

#include "quote/news/list/news_lines.h"
#include "quote/news/news_types.h"
#include "ui/controls/lists/xp_list_box.h"
#include "ui/controls/tabs/page_tab.h"
#include "ui/layout/make.h"

namespace vexa {

class InfoView;
class NewsArticlePane;

class NewsListFace : public QWidget {
 public:
  explicit NewsListFace(InfoView& view);

  // Lists all kinds if this one has no tab.
  void ShowKind(int kind);
  void SelectItem(int32_t id);
  // At the top, if it is of the kind that shows.
  void Insert(const NewsIndexRecord& record);

  void ApplyStyle(int font_step);
  void Zoom(int font_step);
  void TurnArticlePage();
  void Print();
  bool KeepsKey(const QKeyEvent& key) const;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void LayOut();
  void ConnectControls();
  bool TakeKey(const QObject* watched, const QKeyEvent& key);
  void ShowListMenu(QPoint at);
  void ShowKindMenu(QPoint at);

  int SelectedKind() const { return tab_kinds_[kind_row_->ActiveTabItem()]; }
  void LoadKinds();
  void ChooseKinds();
  void ListSelectedKind();
  void ListBranch(int tab);
  void Search();
  void LoadSearches();
  void Fill(std::span<const Gbk> keywords);
  void ShowList();
  Font SetFonts(int font_step);

  InfoView& view_;
  NewsTypes types_;
  // By tab. The first tab of either row stands for everything.
  std::vector<int> tab_kinds_;
  std::vector<NewsBranch> branches_;
  // The user is told once, not at every search.
  bool searches_unsaved_ = false;

  TVXPageTab* kind_row_ = Make<TVXPageTab>("SearchPageTab");
  TVXPageTab* branch_row_ = Make<TVXPageTab>("BranchPageTab");
  TXPComboBox* search_box_ = MakeComboBox("ComboBox1");
  TXPButton* search_button_ = MakeButton("XPButton1", u"查找", this, &NewsListFace::Search);
  TXPListBox* list_ = Make<TXPListBox>("NewsList");
  NewsArticlePane* article_;
};

}  // namespace vexa
