/*
 * Takes news from the mailbox and spreads it over the ticker, the views and a pop-up window.
 * Headlines go to the ticker and to each view of the page; a double click on the ticker comes back
 * with the title alone, which is then looked up in the news index. Notices lead only to the
 * program version being noted in a file. The constructor sets up the mailbox and hook handlers,
 * and BindItems adds the menu item and commands separately.
 */
#include "shell/news/frame_news.h"

#include "core/version.h"
#include "net/info/info_client.h"
#include "net/info/info_events.h"
#include "platform/gui/unasked_window.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "quote/news/news_addresses.h"
#include "quote/news/news_index.h"
#include "quote/news/popup_message_window.h"
#include "quote/news/system_message_dialog.h"
#include "shell/commands/command_executor.h"
#include "shell/commands/view_navigator.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "shell/menus/frame_menus.h"
#include "shell/status_bar/news_ticker.h"
#include "views/panes/multi_view_child.h"

namespace vexa {
namespace {

constexpr char kVersionFile[] = "..\\cfg\\Version.ini";

void AskForNotices() {
  // The client may not exist yet or any more, and then the request is dropped.
  if (!NormalClient) return;
  NormalClient->RequestNotices();
  NormalClient->RequestPopupMessages(true);
}

void RememberVersion() {
  // A missing entry reads as 0, which is below any real version number and so leads to the first
  // writing.
  const auto seen = static_cast<uint32_t>(GetProfileInt(kVersionFile, "General", "AppVersion", 0));
  // The stored number only goes up: running an older program leaves the newer number in place.
  if (seen >= ProgramVersionNumber()) return;
  // If this fails, the next notice tries again.
  std::ignore = WriteProfileString(kVersionFile, "General", "AppVersion",
                                   FormatGbk("%u", ProgramVersionNumber()));
}

}  // namespace

FrameNews::FrameNews(QWidget& window, FrameHooks& hooks, Mailbox& mailbox, FramePage& page,
                     ViewNavigator& navigator, NewsTicker& ticker)
    : window_(window), page_(page), navigator_(navigator), ticker_(ticker), texts_(hooks, mailbox) {
  mailbox.On(Msg::kAskForNotices, AskForNotices);
  mailbox.On<MessagesArrived>([this](const MessagesArrived& news) { OnMessages(news.subtype); });
  mailbox.On<NewsLineArrived>([this](const NewsLineArrived& line) { AddHeadline(line); });

  QObject::connect(&ticker, &NewsTicker::DoubleClicked, &window,
                   [this](const QString& title) { OpenHeadline(title); });
  // At closing the pop-up goes first, if there is one, and the news index is saved.
  hooks.closing.Add(CloseStage::kToolWindows, [this] {
    if (popup_) popup_->close();
    TNewsIndex::GetInstance().Save();
  });
}

void FrameNews::BindItems(FrameMenus& menus, CommandExecutor& commands) {
  menus.Bind(MenuId::kDisclaimer,
             [this] { TSysMsgDlg::Open(window_, SystemMessage::kDisclaimer, "免责公告"); });
  // The exchanges' notices have no view any more; the page puts a quote table in its place.
  for (const Command command : {Command::kShanghaiNotices, Command::kShenzhenNotices}) {
    commands.Bind(command,
                  [this] { navigator_.TurnToAnyView(DefaultViewAttr(ViewType::kRetiredWeb)); });
  }
}

void FrameNews::OnMessages(MessageSubtype subtype) {
  // Notices end here without a window.
  if (subtype == MessageSubtype::kNotices) return RememberVersion();
  if (subtype != MessageSubtype::kPopups && subtype != MessageSubtype::kSlowNetwork) return;
  // One pop-up at a time: the old one is closed before the pointer moves to the new one. popup_ is
  // a QPointer, so it turns null by itself if the window has been destroyed meanwhile.
  if (popup_) popup_->close();
  popup_ = new TQQMsgDlg(window_, subtype);
  ShowUnasked(*popup_);
}

void FrameNews::AddHeadline(const NewsLineArrived& line) {
  ticker_.AddLine(line.record.title.ToQString());
  page_.ForEachView([&line](TMultiViewChild& view) { Send(view.handle(), line); });
}

void FrameNews::OpenHeadline(const QString& title) {
  // When web news is on but no server address is known, there is nothing to open. With web news
  // off the address does not matter.
  if (title.isEmpty() || (WebNewsEnabled() && NewsServerAddress().isEmpty())) return;
  // The view is turned to before the title is looked up, so an unknown title still brings up the
  // news, only without a chosen item.
  const TMultiViewChild* view = navigator_.TurnToAnyView(DefaultViewAttr(ViewType::kNews));
  const auto record = TNewsIndex::GetInstance().FindByTitle(kAllNewsKinds, Gbk(title));
  if (view && record) Post(view->handle(), ShowNewsItem{record->Kind(), record->id});
}

}  // namespace vexa
