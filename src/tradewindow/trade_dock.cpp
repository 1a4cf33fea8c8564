#include "tradewindow/trade_dock.h"

#include <QBoxLayout>

#include "core/saving.h"
#include "core/settings/setting_changes.h"
#include "tradewindow/frame/account_strip.h"
#include "tradewindow/frame/drag_bar.h"
#include "tradewindow/frame/float_frame.h"
#include "tradewindow/frame/stored_layout.h"
#include "tradewindow/pages/work_page.h"
#include "tradewindow/trade_window.h"
#include "ui/skin/skin.h"

namespace vexa {
namespace {

constexpr std::chrono::seconds kTimeToAim{1};
constexpr int kLeastDockedHeight = 255;
// The views keep the first when the window opens or grows; below the second it gives way to them.
constexpr int kRoomKeptForViews = 70;
constexpr int kLeastRoomForViews = 50;

}  // namespace

TradeDock::TradeDock(QWidget& frame, TradeSession& session, ViewsHeight views_height)
    : SessionWatcher(session),
      frame_(frame),
      session_(session),
      views_height_(std::move(views_height)),
      wanted_height_(StoredDockedHeight(SharedConsignFile(), 0)),
      window_(new TradeWindow(session)),
      splitter_(new DragBar("Splitter2", [] { return CurrentSkin().colors.splitter; })),
      strip_(new AccountStrip(session, Commands(), [this] { return shown_; })),
      float_frame_(std::make_unique<FloatFrame>(frame, session, Commands())) {
  setObjectName("TradeStatusBar");
  auto* rows = new QVBoxLayout(this);
  rows->setContentsMargins({});
  rows->setSpacing(0);
  rows->setSizeConstraint(QLayout::SetNoConstraint);
  rows->addWidget(splitter_);
  rows->addWidget(strip_);
  rows->addWidget(window_, 1);
  splitter_->setFixedHeight(DragBar::kThickness);

  connect(splitter_, &DragBar::Dragged, this, &TradeDock::DragSplitterTo);
  connect(window_, &TradeWindow::ShowWanted, this, &TradeDock::ShowUncalled);
  Arrange();
}

TradeDock::~TradeDock() = default;

TradeCommands TradeDock::Commands() {
  return {.toggle_shown = [this] { SetShown(!shown_); },
          .toggle_floating = [this] { OnTradeFloatClick(); },
          .close = [this] { window_->OnTradeCloseClick(); }};
}

bool TradeDock::Contains(const QWidget* widget) const {
  return widget && (isAncestorOf(widget) || float_frame_->isAncestorOf(widget));
}

void TradeDock::mousePressEvent(QMouseEvent*) { window_->TakeKeyboard(); }

void TradeDock::SetShown(bool shown) {
  if (shown == shown_) return;
  if (!shown) SaveLayout();
  if (!shown && Contains(frame_.focusWidget())) Q_EMIT KeyboardLeaves();
  if (shown && !floating_) CheckViewAreaHeight();
  shown_ = shown;
  changed_ = {};
  Arrange();
  Q_EMIT PlacementChanged();
}

void TradeDock::ShowUncalled() {
  if (shown_) return;
  SetShown(true);
  changed_.Begin();
}

bool TradeDock::HasJustChanged() const { return changed_.IsRunning(kTimeToAim); }

void TradeDock::OnTradeFloatClick() {
  SetShown(true);
  SaveLayout();
  SetFloating(!floating_);
  ChangeTradeSetting(session_, &TradeSettings::float_ui, floating_);
}

void TradeDock::SetFloating(bool floating) {
  if (floating == floating_) return;
  const bool had_keyboard = Contains(frame_.focusWidget());
  if (floating) {
    const Path file = session_.account()->ConsignFile();
    float_frame_->SetContent(*window_);
    float_frame_->setGeometry(StoredFloatPlace(file, frame_.size(), DockedHeight()));
  } else {
    if (const TradeAccount* account = session_.account()) {
      wanted_height_ = StoredDockedHeight(account->ConsignFile(), wanted_height_);
    }
    if (shown_) CheckViewAreaHeight();
    static_cast<QBoxLayout*>(layout())->addWidget(window_, 1);
  }
  floating_ = floating;
  window_->SetFloating(floating);
  Arrange();
  if (had_keyboard) window_->FocusTradeWindow();
  Q_EMIT PlacementChanged();
}

void TradeDock::Arrange() {
  const bool docked = this->docked();
  const bool has_strip = (docked || !session_.settings().min_hide) && session_.IsTradeLoggedIn();
  const int room = SharedRoom().value_or(frame_.height());
  const bool resizable = docked && room / 2 - AccountStrip::kHeight > LeastHeight();
  const int window_height = std::max(
      std::min(wanted_height_, room - kRoomKeptForViews - DragBar::kThickness), LeastHeight());

  splitter_->setVisible(resizable);
  strip_->setVisible(has_strip);
  window_->setVisible(shown_);
  setFixedHeight(docked ? window_height + (resizable ? DragBar::kThickness : 0)
                        : AccountStrip::kHeight);
  setVisible(docked || has_strip);
  float_frame_->SetLeastContentSize(window_->work_page().LeastSize());
  float_frame_->setVisible(shown_ && floating_);
  if (floating_) float_frame_->raise();
}

int TradeDock::LeastHeight() const {
  return std::max(kLeastDockedHeight,
                  window_->work_page().LeastSize().height() + AccountStrip::kHeight);
}

std::optional<int> TradeDock::SharedRoom() const {
  if (frame_.layout()) frame_.layout()->activate();
  const std::optional<int> views = views_height_();
  if (!views) return std::nullopt;
  return *views + (isVisible() ? height() : 0);
}

void TradeDock::CheckViewAreaHeight() {
  const std::optional<int> room = SharedRoom();
  if (!room || frame_.isMaximized() || frame_.isFullScreen()) return;
  const int lacking = LeastHeight() + kRoomKeptForViews - *room;
  if (lacking > 0) frame_.resize(frame_.width(), frame_.height() + lacking);
}

void TradeDock::FitToFrame() {
  if (floating_) float_frame_->BringIntoSight();
  if (!shown_) return;
  Arrange();
  if (floating_) return;
  const std::optional<int> room = SharedRoom();
  if (room && *room - height() < kLeastRoomForViews) SetShown(false);
}

void TradeDock::DragSplitterTo(QPoint global) {
  wanted_height_ = height() - mapFromGlobal(global).y() - DragBar::kThickness;
  Arrange();
  wanted_height_ = height() - DragBar::kThickness;
}

void TradeDock::SaveLayout() {
  const TradeAccount* account = session_.account();
  if (!account || !shown_) return;
  const StoredTradeLayout layout = {
      .file = account->ConsignFile(),
      .settings = account->settings(),
      .float_place = floating_ ? std::optional(float_frame_->geometry()) : std::nullopt,
      .docked_height = DockedHeight()};
  // This may be the middle of a step of the session.
  SaveOrTellLater(mailbox_.handle(), {kSettingsNotSaved, [layout] { return layout.Save(); }});
}

void TradeDock::OnStageChanged(TradeStage stage, const QString&) {
  if (stage != TradeStage::kTrading) return;
  SetFloating(session_.settings().float_ui);
  Arrange();
}

// Once the order entry has followed them too, as the window's least size depends on its style.
void TradeDock::OnSettingsChanged() {
  PostTask(mailbox_.handle(), [this] { Arrange(); });
}

void TradeDock::OnSessionClosed(const QString&) {
  SetFloating(false);
  Arrange();
}

}  // namespace vexa
