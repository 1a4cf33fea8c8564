#include "tradewindow/trade_window.h"

#include <QApplication>
#include <QStackedWidget>

#include "core/settings/configure_mgr.h"
#include "platform/gui/free_place.h"
#include "platform/gui/modal.h"
#include "platform/os/unasked.h"
#include "tradewindow/frame/account_texts.h"
#include "tradewindow/frame/page_navigator.h"
#include "tradewindow/lists/trade_lists.h"
#include "tradewindow/login/check_list_page.h"
#include "tradewindow/login/login_page.h"
#include "tradewindow/login/notice_page.h"
#include "tradewindow/pages/bank_page.h"
#include "tradewindow/pages/help_page.h"
#include "tradewindow/pages/password_page.h"
#include "tradewindow/pages/query_page.h"
#include "tradewindow/pages/task_page.h"
#include "tradewindow/pages/work_page.h"
#include "ui/layout/dialog.h"
#include "ui/window/keyboard.h"
#include "views/open_url.h"

namespace vexa {
namespace {

QString OutsideBankAddress() {
  return ConfigureMgr::GetInstance()
      .GetString(ConfigFile::kTrading, "Option", "BankSecuWeb")
      .ToQString();
}

bool SameListArrangement(const TradeSettings& a, const TradeSettings& b) {
  return a.left == b.left && a.lay_out_1 == b.lay_out_1 && a.lay_out_2 == b.lay_out_2;
}

}  // namespace

TradeWindow::TradeWindow(TradeSession& session)
    : TradeDesk(session),
      SessionWatcher(session),
      navigator_(new PageNavigator(this, [this](TradePage page) { Choose(page); })),
      pages_(new QStackedWidget),
      login_(new TradeLoginPage(session, [this] { OnTradeCloseClick(); })),
      notice_(new NoticePage(session, [this] { OnTradeCloseClick(); })),
      review_(new CheckListPage(*this, [this] { OnTradeCloseClick(); })),
      tasks_(new OrderTaskPage(session)),
      work_(new WorkPage(*this)),
      query_(new QueryPage(session)),
      help_(new TradeHelpPage(*this)),
      bank_(new BankTransferPage(session)),
      password_(new PasswordPage(session)),
      lists_(std::make_unique<TradeLists>(*this)) {
  setObjectName("Panel7");
  SetBackground(*this, Color::kWhite);
  KeepClearOfUnasked(*this);
  for (QWidget* page : std::initializer_list<QWidget*>{login_, notice_, review_, work_, query_,
                                                       help_, bank_, password_}) {
    pages_->addWidget(page);
  }
  work_->SetTasks(*tasks_);
  for (int code = 0; code < kListPlaceCount; ++code) {
    const auto place = static_cast<ListPlace>(code);
    work_->SetList(place, lists_->panel(place));
  }
  // The frame decides the window's size, whatever its largest page would like.
  pages_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);

  QBoxLayout* body = Row({navigator_->tree(), Grow(pages_)});
  QBoxLayout* whole = Column({navigator_->tabs(), Grow(body)});
  body->setSpacing(0);
  whole->setSpacing(0);
  SetContent(this, whole, 0);
  navigator_->ShowPage(page_);
  connect(&task_check_, &QTimer::timeout, this, &TradeWindow::CheckTasks);
}

TradeWindow::~TradeWindow() = default;

void TradeWindow::PrepareTradeWindow() {
  navigator_->LoadCaptions();
  navigator_->OfferTasks(false);
  known_tasks_ = 0;
  known_failures_ = 0;
  login_->Reset();
  SetPage(TradePage::kLogin);
}

void TradeWindow::SetFloating(bool floating) { navigator_->UseTabs(floating); }

QWidget& TradeWindow::WidgetOf(TradePage page) const {
  const std::pair<TradePage, QWidget*> widgets[] = {
      {TradePage::kLogin, login_},       {TradePage::kNotice, notice_},
      {TradePage::kReview, review_},     {TradePage::kQuery, query_},
      {TradePage::kHelp, help_},         {TradePage::kBank, bank_},
      {TradePage::kPassword, password_},
  };
  for (const auto& [its_page, widget] : widgets) {
    if (its_page == page) return *widget;
  }
  return *work_;
}

void TradeWindow::SetPage(TradePage page) {
  // Qt would hand the keyboard of a control that is hidden to whatever comes next in the frame.
  const QPointer<QWidget> focus = HoldsKeyboard(*this) ? window()->focusWidget() : nullptr;
  const TradePage before = std::exchange(page_, page);
  if (IsListPage(page)) work_->ShowPage(page);
  if (page == TradePage::kTasks) work_->ShowTasks(IsListPage(before) || !IsFunctionPage(before));
  // The tree takes its room first, or the pointer would light up the button beside its own.
  navigator_->ShowPage(page);
  layout()->activate();
  pages_->setCurrentWidget(&WidgetOf(page));
  if (page != before) Q_EMIT PageChanged(page);
  if (!focus || focus->isVisible()) return;
  // Nobody has asked for the tasks, so the next key must not order anything.
  page == TradePage::kTasks ? MoveKeyboard(*tasks_) : FocusTradeWindow();
}

void TradeWindow::ShowPage(TradePage page) {
  if (page_ != TradePage::kTasks) return OpenPage(page);
  page_after_tasks_ = page;
}

void TradeWindow::OpenPage(TradePage page) {
  if (!session().AccountForOrders() || !IsFunctionPage(page) || page == page_) return;
  if (page == TradePage::kTasks) {
    known_failures_ = 0;  // He wants to see them again.
    return OpenTaskPage();
  }
  if (page == TradePage::kQuery) query_->PrepareTab();
  page_ == TradePage::kTasks ? LeaveTasksFor(page) : SetPage(page);
  if (page == TradePage::kBank) bank_->Load();
  // A click on its name means to type there. An arrow key may only be passing it.
  if (page == TradePage::kPassword && QApplication::mouseButtons()) MoveKeyboard(*password_);
}

void TradeWindow::Choose(TradePage page) {
  if (page == TradePage::kSettings) return OpenTradeSettings();
  if (page == TradePage::kBank && !OutsideBankAddress().isEmpty()) {
    OpenUrl(OutsideBankAddress());
    return;
  }
  if (IsListPage(page_) && IsListPage(page) && page != page_) LeaveTasksAside();
  OpenPage(page);
}

void TradeWindow::OpenTradeSettings() {
  const Handle id = session().id();
  const TradeSettings before = session().settings();
  Q_EMIT SettingsDialogWanted();
  if (id == session().id() && session().account()) TakeSettings(before);
}

void TradeWindow::TakeSettings(const TradeSettings& before) {
  const OrderArea* entry = work_->entry();
  session().account()->LogTradeSettings(entry ? entry->hedge() : HedgeFlag::kSpeculation);
  if (!SameListArrangement(before, session().settings())) ShowPage(TradePage::kTrade);
  if (session().settings().keyboard_order && !before.keyboard_order) {
    ShowWarning("您已启用“键盘下单”。当下单区域激活时，按下“1”至“6”中任一按键委托将立即发出。  ");
  }
  FocusTradeWindow();
}

void TradeWindow::FocusTradeWindow() {
  if (!isVisible()) return;
  if (work_->ShowsEntry()) return work_->entry()->FocusInput();
  if (page_ == TradePage::kLogin) return login_->FocusFirstField();
  FocusPage();
}

void TradeWindow::FocusPage() {
  QWidget& widget = WidgetOf(page_);
  MoveKeyboard(widget.focusProxy() ? widget : navigator_->shown());
}

void TradeWindow::TakeKeyboard() {
  if (isVisible() && session().AccountForOrders() && !HoldsKeyboard(*this)) FocusPage();
}

void TradeWindow::FocusClassicButtons() {
  // Beside the order tasks, the next digit may belong to what they have cut into.
  if (page_ == TradePage::kTasks) return;
  if (!session().settings().keyboard_order || !work_->ShowsEntry()) return;
  if (!work_->entry()->HasFocusOnButtons()) work_->entry()->FocusInput();
}

void TradeWindow::OnTradeCloseClick() {
  constexpr int kYesButton = 0;
  constexpr int kNoButton = 1;
  const Handle id = session().id();
  // On the locked page, what is typed next is the password. No key of that may agree.
  const Prompt question{RestingStopsText(session()) + "关闭交易系统？  ", "确认",
                        PromptIcon::kQuestion, PromptButtons::kYesNo,
                        session().locked() ? kNoButton : kYesButton};
  const bool closes = !session().IsTradeLoggedIn() || ShowPrompt(question) == Answer::kYes;
  if (!closes) return FocusTradeWindow();
  if (id == session().id()) Q_EMIT CloseWanted();
}

// Whoever has gone on to a chart meanwhile keeps the keyboard there.
void TradeWindow::OnStageChanged(TradeStage stage, const QString& text) {
  const bool had_keyboard = HoldsKeyboard(*this);
  if (stage == TradeStage::kTrading) {
    SetPage(TradePage::kTrade);
  } else if (stage == TradeStage::kReview) {
    review_->FillCheckList();
    SetPage(TradePage::kReview);
  } else if (NoticePage::Shows(stage)) {
    notice_->ShowStage(stage, text);
    SetPage(TradePage::kNotice);
  } else {
    login_->ShowProgress(text);
    return SetPage(TradePage::kLogin);
  }
  if (had_keyboard) FocusTradeWindow();
}

void TradeWindow::OnSessionClosed(const QString& failure) {
  const bool had_keyboard = HoldsKeyboard(*this);
  PrepareTradeWindow();
  if (!failure.isEmpty()) {
    login_->ShowFailure(failure);
    Q_EMIT ShowWanted();  // No stop is watched any longer.
  }
  if (had_keyboard) FocusTradeWindow();
}

bool TradeWindow::focusNextPrevChild(bool next) {
  TabWithin(*this, next);
  return true;
}

void TradeWindow::OnLockChanged(bool locked) {
  // Also when it was unlocked from an order panel.
  Q_EMIT ShowWanted();
  if (locked) {
    DeclineQuestion();
    login_->ShowLockForm();
    SetPage(TradePage::kLogin);
    TellOfFailures();
    if (!KeyboardIsInUse()) FocusTradeWindow();
    return;
  }
  page_after_tasks_ = TradePage::kTrade;
  SetPage(HasNewTasks() ? TradePage::kTasks : TradePage::kTrade);
}

void TradeWindow::OnNotice(const TradeNotice& notice) {
  if (notice.focus == TradeNotice::Focus::kStays)
    return ShowUnasked(notice.prompt, {}, notice.subject);
  const QPointer<TradeWindow> alive(this);
  ShowPrompt(notice.prompt);
  if (!alive || !work_->ShowsEntry()) return;
  if (notice.focus == TradeNotice::Focus::kPriceField) {
    work_->entry()->FocusPriceField();
  } else if (work_->entry()->HasFocusOnButtons()) {
    work_->entry()->FocusInput();  // A second Enter must not press the order button again.
  }
}

}  // namespace vexa
