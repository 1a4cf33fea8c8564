// What the list shows. Its look and its input are in news_list_face_widgets.cpp.
#include "quote/news/list/news_list_face.h"

#include <QScrollBar>

#include "platform/os/prompt.h"
#include "quote/news/info_view.h"
#include "quote/news/list/news_article_pane.h"
#include "quote/news/list/news_printing.h"
#include "quote/news/list/news_type_chooser.h"

namespace vexa {
namespace {

constexpr size_t kMaxSearchSize = 127;

}  // namespace

// The controls are filled before they are connected, so that filling them sets off no listing.
NewsListFace::NewsListFace(InfoView& view) : view_(view), article_(new NewsArticlePane(view)) {
  LayOut();
  LoadKinds();
  LoadSearches();
  ConnectControls();
}

void NewsListFace::ShowKind(int kind) {
  const auto tab = std::ranges::find(tab_kinds_, kind);
  {
    // Changing the tab must not list the kind by signal, as the call below does so, even if the
    // tab was already active. A kind without a tab falls back to the first one, which is for all
    // kinds.
    const QSignalBlocker quiet(kind_row_);
    kind_row_->SetActiveTabItem(tab == tab_kinds_.end() ? 0 : tab - tab_kinds_.begin());
  }
  ListSelectedKind();
}

void NewsListFace::SelectItem(int32_t id) {
  for (int row = 0; row < list_->count(); ++row) {
    if (list_->Data(row) == id) return list_->setCurrentRow(row);
  }
}

void NewsListFace::Insert(const NewsIndexRecord& record) {
  if (!record.IsOfKind(SelectedKind())) return;
  const NewsListLine line = HeadlineOf(record);
  // Add appends the line together with its id, and the finished item is then moved to the top.
  list_->insertItem(0, list_->takeItem(list_->Add(line.text, line.id)));
}

void NewsListFace::TurnArticlePage() {
  if (article_->isHidden()) return;
  article_->verticalScrollBar()->triggerAction(QScrollBar::SliderPageStepAdd);
}

void NewsListFace::Print() {
  if (!article_->isHidden()) return PrintNews(view_, article_->Lines(), PrintedPages::kAll);
  QStringList lines;
  // Starts at the topmost row in sight. In an empty list indexAt gives -1, which becomes 0, and
  // the loop does not run.
  for (int row = std::max(list_->indexAt({}).row(), 0); row < list_->count(); ++row) {
    lines.append(list_->Text(row));
  }
  PrintNews(view_, lines, PrintedPages::kFirst);
}

void NewsListFace::LoadKinds() {
  types_ = LoadNewsTypes();
  const NewsFilter filter = NewsFilter::Load();
  QStringList titles = {"所有类型"};
  tab_kinds_ = {kAllNewsKinds};
  for (const auto& [id, name] : LoadNewsKindNames()) {
    // Titles and tab_kinds_ grow together, since a tab's index is used to find its kind. The tab
    // for all kinds counts towards the maximum.
    if (!filter.Has(id) || titles.size() == TVXPageTab::kMaxTitles) continue;
    titles.append(name);
    tab_kinds_.push_back(id);
  }
  kind_row_->SetTitles(titles);
}

void NewsListFace::ChooseKinds() {
  const std::optional<NewsFilter> chosen = TSelNewsTypes::Ask(view_);
  if (!chosen) return;
  // Saved before reloading, because LoadKinds reads the filter back from the settings. On failure
  // the old tabs stay.
  if (!chosen->Save()) return ShowError("保存新闻类型失败。");
  LoadKinds();
  ListSelectedKind();
}

void NewsListFace::ListSelectedKind() {
  // The first branch has a title but no keywords, so it lists everything of the kind. A kind
  // without a type record has only this one.
  branches_ = {{" 全部 "}};
  const auto type = std::ranges::find(types_, SelectedKind(), &NewsTypeRecord::Id);
  if (type != types_.end()) std::ranges::copy(type->Branches, std::back_inserter(branches_));
  QStringList titles;
  for (const NewsBranch& branch : branches_) titles.append(branch.Title.ToQString());
  branch_row_->SetTitles(titles);
  ListBranch(0);
}

void NewsListFace::ListBranch(int tab) {
  Fill(branches_[tab].Keywords);
  // Added after Fill, which clears the list. Search calls Fill directly, so its results do not
  // have this line.
  list_->Add("◇ 查看更多新闻...", NewsListLine::kClosing);
}

void NewsListFace::Search() {
  view_.Activate();
  const QString text = search_box_->currentText();
  // An empty search only brings the list back, with the lines it had.
  if (text.isEmpty()) return ShowList();
  // Keeps the previous outcome while storing the new one, so that a run of failed saves is
  // reported once, at its first failure. The search itself goes on regardless.
  const bool failed_before = std::exchange(searches_unsaved_, !RememberNewsSearch(text));
  LoadSearches();
  const Gbk keywords[] = {Gbk(text).view().Left(kMaxSearchSize)};
  Fill(keywords);
  if (searches_unsaved_ && !failed_before) ShowError("保存查找记录失败。");
}

void NewsListFace::LoadSearches() {
  search_box_->clear();
  search_box_->addItems(LoadNewsSearches());
}

void NewsListFace::Fill(std::span<const Gbk> keywords) {
  list_->clear();
  for (const auto& [text, id] : ListNews(SelectedKind(), keywords)) list_->Add(text, id);
  ShowList();
}

void NewsListFace::ShowList() {
  list_->show();
  // The list is shown first because a hidden widget cannot take the focus, and takes it before the
  // article is hidden, when Qt would pass it on by itself. An inactive view does not take the
  // focus from another.
  if (view_.active()) list_->setFocus();
  article_->hide();
}

}  // namespace vexa
