#include "support/views/test_page.h"

#include "support/platform/waiting.h"
#include "views/panes/view_switching.h"

namespace vexa {

TestPage::TestPage(ViewFactory factory, QSize size) : window_(*this, std::move(factory)) {
  ZqCalc_Init();
  SetFrameHandle(mailbox_.handle());
  mailbox_.On(Msg::kRefreshSubscriptions, [this] { ++subscription_refreshes; });
  mailbox_.On<OpenViewRequest>([this](const auto& request) { OpenView(window_, request.attr); });
  window_.resize(size);
  window_.show();
  window_.activateWindow();
}

TestPage::~TestPage() { SetFrameHandle(Handle::kNone); }

TMultiViewChild& TestPage::Show(const VIEW_ATTR_15& attr) {
  window_.ShowPage({.pane = PaneRecords{attr, MVCDATA_17::ForNewPane()}}, {});
  DrainEvents();
  return active();
}

TMultiViewChild& TestPage::Run(Msg command) {
  active().PostToPage(command);
  DrainEvents();
  return active();
}

}  // namespace vexa
