/*
 * Puts a page window on the screen and takes the main frame's place for it. The constructor makes
 * its mailbox the frame handle, so messages meant for the frame are counted or answered here. Show
 * and Run both handle the pending events before they return the active view.
 */
#include "support/views/test_page.h"

#include "support/platform/waiting.h"
#include "views/panes/view_switching.h"

namespace vexa {
namespace {

// Keeps the pane's records as they are, and shows nothing.
class StandInView : public TMultiViewChild {
 public:
  using TMultiViewChild::TMultiViewChild;

  void Notify(const ViewNotice& notice) override {
    if (notice.code != NoticeCode::kShowStock) return;
    attr_.stock = notice.stock;
    attr_.current_block = notice.block;
  }
};

ViewFactory WithStandIns(ViewFactory factory) {
  using enum ViewType;
  for (const ViewType type :
       {kTrend, kKLine, kRanking, kReport, kNews, kBackground, kOptionBoard}) {
    // Views that the test has registered itself are kept.
    if (!factory.Knows(type)) factory.Register<StandInView>(type);
  }
  return factory;
}

}  // namespace

TestPage::TestPage(ViewFactory factory, QSize size)
    : window_(*this, WithStandIns(std::move(factory))) {
  ZqCalc_Init();
  SetFrameHandle(mailbox_.handle());
  mailbox_.On(Msg::kRefreshSubscriptions, [this] { ++subscription_refreshes; });
  mailbox_.On<OpenViewRequest>([this](const auto& request) { OpenView(window_, request.attr); });
  window_.resize(size);
  window_.show();
  window_.activateWindow();
}

// The handle is cleared before the members are destroyed, so the mailbox is no longer the frame
// while the window goes down.
TestPage::~TestPage() { SetFrameHandle(Handle::kNone); }

TMultiViewChild& TestPage::Show(const VIEW_ATTR_15& attr) {
  window_.ShowPage({.pane = PaneRecords{attr, MVCDATA_17::ForNewPane()}}, {});
  DrainEvents();
  return active();
}

TMultiViewChild& TestPage::Run(Msg command) {
  active().PostToPage(command);
  DrainEvents();
  // The view is asked for again, as the command may have put another in its place.
  return active();
}

}  // namespace vexa
