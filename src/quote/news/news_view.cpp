/*
 * Decides once, in the constructor, whether the view is a web page or the list of headlines, and
 * forwards notices, keys and messages to the list if there is one. A null list_ is how the other
 * methods recognise the web page. Mailbox handlers are registered for the list alone, after it has
 * been made.
 */
#include "quote/news/news_view.h"

#include "platform/gui/web_view.h"
#include "quote/news/list/news_list_face.h"
#include "quote/news/list/news_printing.h"
#include "quote/news/news_addresses.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

constexpr int kMaxFontStep = 10;
// From the view's middle to the hint's corner.
constexpr QPoint kHintOffset(-120, -12);

}  // namespace

TMsgForm::TMsgForm(const ViewSetup& setup) : InfoView(setup) {
  setObjectName("MsgForm");
  // A page address given with the view goes before the general setting; the list is what remains
  // when neither asks for a web page.
  if (setup.news_mode == NewsMode::kWebPage && !attr_.web_address.empty()) {
    MakeWebFace(attr_.web_address.ToQString());
  } else if (WebNewsEnabled()) {
    MakeWebFace(WebNewsAddress());
  } else {
    MakeListFace();
  }
  // Runs after the face is made, so that a list gets its colours and fonts. The class is named
  // because a virtual call in a constructor would not reach a derived class anyway.
  TMsgForm::ApplyStyle();
}

void TMsgForm::Notify(const ViewNotice& notice) {
  if (!list_) return;
  if (notice.code == NoticeCode::kTimer && notice.pulse == TimerPulse::kTurnPage) {
    list_->TurnArticlePage();
  } else if (notice.code == NoticeCode::kFontZoom) {
    // The step stays within 0 to 10 and is kept for the next zoom: at 9, a zoom of 3 gives 10, and
    // one back from there gives 9.
    attr_.font_step = std::clamp(attr_.font_step + notice.zoom_step, 0, kMaxFontStep);
    list_->Zoom(attr_.font_step);
  }
}

void TMsgForm::Print() {
  if (list_) return list_->Print();
  PrintNews(*this, {}, PrintedPages::kFirst);
}

void TMsgForm::InitView() {
  if (list_) list_->ShowKind(kAllNewsKinds);
}

void TMsgForm::ApplyStyle() {
  InfoView::ApplyStyle();
  if (list_) list_->ApplyStyle(std::clamp(attr_.font_step, 0, kMaxFontStep));
}

void TMsgForm::OnActivated() {
  setFocus();
  if (list_) return;
  // Not now, as activating ends with handing the keyboard to the frame.
  PostTask(handle(), [this] {
    // The task runs later, when another view may already be the active one.
    if (active()) SetTextFieldOwnsKeyboard(true);
  });
}

bool TMsgForm::KeepsKey(const QKeyEvent& key) const { return list_ && list_->KeepsKey(key); }

void TMsgForm::resizeEvent(QResizeEvent*) {
  if (waiting_hint_) waiting_hint_->move(rect().center() + kHintOffset);
}

void TMsgForm::MakeWebFace(const QString& address) {
  WebView& browser = FillWithBrowser("WebNewsBrowser");
  waiting_hint_ = Named("HINT", MakeLabel(u"正在获取新闻，请稍候...", Color::kBlack));
  // The label is in no layout; resizeEvent keeps it near the middle.
  waiting_hint_->setParent(this);
  connect(&browser, &WebView::Arrived, waiting_hint_, &QWidget::hide);
  connect(&browser, &WebView::Pressed, this, [] { SetTextFieldOwnsKeyboard(true); });
  // Last, so that the hint and the handlers are in place before the page can arrive.
  browser.Navigate(address);
}

void TMsgForm::MakeListFace() {
  list_ = new NewsListFace(*this);
  Fill(*list_);
  mailbox_.On<NewsLineArrived>([this](const NewsLineArrived& line) { list_->Insert(line.record); });
  mailbox_.On<ShowNewsItem>([this](const ShowNewsItem& item) {
    Activate();
    // The kind comes first, as an item can only be selected in the list that holds it.
    list_->ShowKind(item.kind);
    list_->SelectItem(item.id);
  });
}

}  // namespace vexa
