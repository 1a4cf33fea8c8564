#include "tradewindow/entry/order_panel_tabs.h"

#include <QGridLayout>

#include "orderentry/order_panel_mgr.h"
#include "orderentry/panel_look.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "ui/layout/make.h"
#include "ui/window/menu_item.h"

namespace vexa {
namespace {

constexpr char kMoreTabText[] = "︾";
constexpr char kMoreTabOpenText[] = "︽";

constexpr QSize kPopOutButtonSize(20, 18);
constexpr QMargins kPopOutButtonMargins(0, 1, 5, 0);

// Two windows, one lifted off the other.
void PaintPopOutMark(Canvas& canvas, const Rect& face) {
  constexpr QSize kWindow(7, 6);
  constexpr QPoint kLift(3, -3);
  const QPoint lower((face.left + face.right - kWindow.width() - kLift.x()) / 2,
                     (face.top + face.bottom - kWindow.height() - kLift.y()) / 2);
  for (const QPoint corner : {lower, lower + kLift}) {
    const Rect window(corner, kWindow);
    canvas.Fill(window, kPanelInk);
    canvas.Fill({window.left + 1, window.top + 2, window.right - 1, window.bottom - 1},
                Color::kWhite);
  }
}

}  // namespace

OrderPanelTabs::OrderPanelTabs(OrderPanelMgr& manager)
    : manager_(manager),
      tabs_(Make<TXPTabControl>("XPTabControl6")),
      host_(Make<QWidget>("PanelEx1")) {
  setObjectName("Panel10");
  host_->setFixedSize(kOrderPanelSize);
  SetContent(tabs_, Column({host_}), 0);
  tabs_->focusProxy()->setFocusPolicy(Qt::NoFocus);
  connect(tabs_, &TXPTabControl::OnChanging, this, &OrderPanelTabs::OnTabWanted);
  connect(tabs_, &TXPTabControl::OnChange, this, &OrderPanelTabs::OnTabChosen);

  TXPButton* pop_out = MakeButton("XPButtonCallPanel", u"", this, &OrderPanelTabs::PopOut);
  pop_out->setFixedSize(kPopOutButtonSize);
  pop_out->setFocusPolicy(Qt::NoFocus);
  pop_out->setToolTip("弹出下单板");
  connect(pop_out, &TXPButton::OnDrawCaption, this, &PaintPopOutMark);

  auto* corner = new QHBoxLayout;
  corner->setContentsMargins(kPopOutButtonMargins);
  corner->addWidget(pop_out);
  auto* overlay = new QGridLayout(this);
  overlay->setContentsMargins({});
  overlay->addWidget(tabs_, 0, 0);
  overlay->addLayout(corner, 0, 0, Qt::AlignTop | Qt::AlignRight);
}

void OrderPanelTabs::BuildPanels() {
  for (const QPointer<TOrderPanel>& old : std::exchange(panels_, {})) delete old.data();
  const std::vector<PanelKind> kinds = DockedPanelKinds();
  for (const PanelKind kind : kinds) panels_.emplace_back(manager_.CreateDockedPanel(kind, *host_));
  if (!panels_.empty()) host_->setFixedSize(manager_.GetMaxDockedSize());
  row_ = PanelTabRow::Load(kinds);
  ShowRow();
}

void OrderPanelTabs::ShowPanel(TOrderPanel& panel) {
  if (!manager_.session().account() || PanelOfKind(panel.GetKind()) != &panel) return;
  TOrderPanel* before = PanelOfKind(row_.chosen());
  row_.Bring(panel.GetKind());
  ShowTabs();
  if (before && before != &panel) panel.TakeOverFrom(*before);
}

TOrderPanel* OrderPanelTabs::PanelOfKind(std::optional<PanelKind> kind) const {
  for (TOrderPanel* panel : panels_) {
    if (panel && panel->GetKind() == kind) return panel;
  }
  return nullptr;
}

void OrderPanelTabs::ShowTabs() {
  QStringList captions;
  for (const PanelKind kind : row_.kinds()) captions.append(OrderPanelCaption(kind));
  if (row_.has_ladder()) captions.append(OrderPanelCaption(PanelKind::kMouse));
  tabs_->SetTabs(captions << kMoreTabText);
  tabs_->SetTabIndex(row_.chosen_index());
}

void OrderPanelTabs::ShowRow() {
  ShowTabs();
  TOrderPanel* chosen = PanelOfKind(row_.chosen());
  if (!chosen) return;
  // In this order, or Qt would hand the old panel's keyboard to whatever follows it.
  chosen->SetShown(true);
  manager_.SetActivePanel(chosen);
  for (TOrderPanel* panel : panels_) {
    if (panel && panel != chosen) panel->SetShown(false);
  }
}

void OrderPanelTabs::OnTabWanted(int index, bool& allow) {
  allow = index < std::ssize(row_.kinds());
  if (index == tabs_->TabCount() - 1) {
    OpenPanelMenu();
  } else if (!allow) {
    OpenFloating(PanelKind::kMouse);
  }
}

void OrderPanelTabs::OnTabChosen() {
  row_.Choose(tabs_->TabIndex());
  ShowRow();
}

void OrderPanelTabs::OpenPanelMenu() {
  TMenuItem menu;
  menu.SetName("PopupMenu_MoreOrderPanel");
  for (const TOrderPanel* panel : panels_) {
    const PanelKind kind = panel->GetKind();
    menu.Add(panel->GetCaption(), [=, this] { row_.Toggle(kind); }).SetChecked(row_.Has(kind));
  }
  menu.AddSeparator();
  menu.Add(OrderPanelCaption(PanelKind::kMouse), [this] { row_.ToggleLadder(); })
      .SetChecked(row_.has_ladder());

  const Handle login = manager_.session().id();
  const QPointer<OrderPanelTabs> alive(this);
  const Rect more = tabs_->TabRect(tabs_->TabCount() - 1);
  tabs_->SetTabText(tabs_->TabCount() - 1, kMoreTabOpenText);
  TMenuItem* chosen =
      TrackPopupMenu(menu, tabs_->mapToGlobal(QPoint(more.left, more.bottom)), this);
  if (!alive) return;
  tabs_->SetTabText(tabs_->TabCount() - 1, kMoreTabText);
  if (manager_.session().Resume(login) && InvokePopupCommand(chosen)) ShowRow();
}

void OrderPanelTabs::PopOut() {
  if (!row_.chosen()) return;
  OpenFloating(*row_.chosen());
  Q_EMIT PoppedOut();
}

void OrderPanelTabs::OpenFloating(PanelKind kind) {
  const TOrderPanel* docked = PanelOfKind(row_.chosen());
  const ContractCode code = docked && docked->HasTradableContract()
                                ? docked->GetContract()->instrument_id
                                : manager_.FindContractCode(manager_.views().ActiveInstrument());
  manager_.CreateFloatingPanel(kind, code);
}

}  // namespace vexa
