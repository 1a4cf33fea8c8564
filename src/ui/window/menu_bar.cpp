#include "ui/window/menu_bar.h"

#include <algorithm>

#include <QMouseEvent>

#include "core/settings/configure_mgr.h"
#include "platform/gui/mouse_press.h"
#include "platform/gui/paint/canvas.h"
#include "platform/gui/paint/image.h"
#include "ui/skin/skin.h"

namespace vexa {
namespace {

constexpr std::size_t kLongestTitle = 63;
constexpr int kHeightWithoutPicture = 24;
constexpr int kBarItemPadding = 24;
constexpr int kItemInset = 2;
constexpr int kHotCorner = 5;
// In a caption this high, the text keeps to the upper seven ninths.
constexpr int kTallItem = 32;
constexpr int kTallItemNinths = 7;

constexpr int kIconWidth = 20;
constexpr int kButtonsMargin = 2;
constexpr int kButtonsClickHeight = 16;
// Measured from the left edge of the right picture.
constexpr int kTradeButtonLeft = 6;
constexpr int kTradeButtonRight = 79;
constexpr int kServiceButtonLeft = 83;
constexpr int kServiceButtonRight = 156;

bool IsHighlighted(const QString& caption) {
  return ConfigureMgr::GetInstance().StringListContains(
      ConfigFile::kUserSetting, "Parameter", "HighlightMenu", "特色功能"_gbk, Gbk(caption));
}

void Close(QWidget& window) { window.close(); }
void Minimize(QWidget& window) {
  window.setWindowState(window.windowState() | Qt::WindowMinimized);
}
void ToggleMaximized(QWidget& window) {
  window.setWindowState(window.windowState() ^ Qt::WindowMaximized);
}

}  // namespace

EMenuBar::EMenuBar(TMainMenu& menu, QWidget* parent) : EWnd(parent), menu_(menu) {
  setMouseTracking(true);
  setContextMenuPolicy(Qt::PreventContextMenu);
  ApplySkin();
}

void EMenuBar::SetTitle(const QString& title) {
  title_ = Gbk(title).view().Left(kLongestTitle).ToQString();
  Refresh();
}

void EMenuBar::ApplySkin() {
  const QImage& picture = CurrentSkin().pictures.left_top;
  setFixedHeight(picture.isNull() ? kHeightWithoutPicture : ImageSize(picture).height());
  background_ = {};
  LayoutItems();
}

void EMenuBar::LayoutItems() {
  hot_item_ = kNoItem;
  items_.clear();
  int x = CurrentSkin().sizes.menu_bar_margin;
  for (TMenuItem* item : menu_.Items()) {
    if (!item->Visible()) continue;
    const int width =
        CurrentSkin().menu_font.Width(WithoutMnemonic(item->Caption())) + kBarItemPadding;
    items_.push_back({item, item->Caption(), x, x + width});
    x += width;
  }
  Refresh();
}

int EMenuBar::RightPictureLeft() const {
  return width() - ImageSize(CurrentSkin().pictures.right_top).width();
}

int EMenuBar::VisibleCount() const {
  const int limit = RightPictureLeft();
  return static_cast<int>(
      std::ranges::count_if(items_, [limit](const Item& item) { return item.right < limit; }));
}

Rect EMenuBar::ItemRect(int index) const {
  if (index < 0 || index >= VisibleCount()) return {};
  return {items_[index].left, kItemInset, items_[index].right, height() - kItemInset};
}

int EMenuBar::ItemAt(QPoint point) const {
  for (int index = 0; index < VisibleCount(); ++index) {
    if (ItemRect(index).Contains(point)) return index;
  }
  return kNoItem;
}

EMenuBar::ButtonColumns EMenuBar::Buttons() const {
  const SkinPictures& pictures = CurrentSkin().pictures;
  const int close = width() - kButtonsMargin - ImageSize(pictures.close).width();
  const int maximize = close - ImageSize(pictures.maximize).width();
  return {maximize - ImageSize(pictures.minimize).width(), maximize, close};
}

void EMenuBar::paintEvent(QPaintEvent*) {
  const Skin& skin = CurrentSkin();
  if (!ImageFits(background_, *this, size())) {
    background_ = JoinPictures(*this, skin.pictures.left_top, skin.pictures.right_top);
  }
  Canvas canvas(this);
  canvas.Image({0, 0}, background_);
  PaintButtons(canvas);
  canvas.SetFont(skin.menu_font);
  for (int index = 0; index < VisibleCount(); ++index) PaintItem(canvas, index);
  PaintTitle(canvas);
}

void EMenuBar::PaintButtons(Canvas& canvas) const {
  const SkinPictures& pictures = CurrentSkin().pictures;
  const auto paint = [&](int x, const QImage& picture) {
    canvas.Image({x, (height() - ImageSize(picture).height()) / 2}, picture);
  };
  const ButtonColumns columns = Buttons();
  paint(columns.minimize, pictures.minimize);
  paint(columns.maximize, window()->isMaximized() ? pictures.restore : pictures.maximize);
  paint(columns.close, pictures.close);
}

void EMenuBar::PaintItem(Canvas& canvas, int index) const {
  const SkinColors& colors = CurrentSkin().colors;
  const QString& caption = items_[index].caption;
  const bool hot = index == hot_item_;
  if (hot) canvas.RoundBox(ItemRect(index), kHotCorner, colors.hot_background, colors.ctrl_border);
  Rect rect = ItemRect(index).Adjusted(0, 1, 0, 0);
  if (rect.Height() >= kTallItem) rect.bottom = rect.top + rect.Height() * kTallItemNinths / 9;
  const Color plain = hot ? colors.ctrl_border : colors.menu_text;
  canvas.Text(rect, caption, IsHighlighted(caption) ? colors.highlight_text : plain,
              kTextCenter | kTextMnemonic);
}

void EMenuBar::PaintTitle(Canvas& canvas) const {
  const int left = items_.empty() ? 0 : items_[std::max(VisibleCount() - 1, 0)].right;
  const Rect room(left, 0, RightPictureLeft(), height());
  canvas.SetFont(CurrentSkin().title_font);
  if (canvas.TextWidth(title_) > room.Width()) return;
  canvas.Text(room, title_, CurrentSkin().colors.caption_text, kTextCenter);
}

// The middle button follows the state of the window.
void EMenuBar::showEvent(QShowEvent*) { window()->installEventFilter(this); }

bool EMenuBar::eventFilter(QObject*, QEvent* event) {
  if (event->type() == QEvent::WindowStateChange) Refresh();
  return false;
}

void EMenuBar::SetHotItem(int index) {
  if (index == hot_item_ || menu_open_) return;
  update(ItemRect(hot_item_));
  update(ItemRect(index));
  hot_item_ = index;
}

void EMenuBar::leaveEvent(QEvent*) { SetHotItem(kNoItem); }

void EMenuBar::mouseMoveEvent(QMouseEvent* event) {
  if (!event->buttons().testFlag(Qt::LeftButton)) drag_.End();
  drag_.MoveTo(event->globalPosition().toPoint());
  if (!drag_.active()) SetHotItem(ItemAt(event->pos()));
}

void EMenuBar::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  const QPoint point = event->pos();
  if (point.x() >= RightPictureLeft() + kTradeButtonLeft) {
    pressed_ = ButtonAt(point);
    return;
  }
  if (const int index = ItemAt(point); index != kNoItem) return OpenMenu(index);
  drag_.Begin(*window(), HitZone::kCaption, event->globalPosition().toPoint());
}

void EMenuBar::mouseReleaseEvent(QMouseEvent* event) {
  drag_.End();
  if (event->button() != Qt::LeftButton) return;
  const Button pressed = std::exchange(pressed_, Button::kNone);
  if (pressed == ButtonAt(event->pos())) Run(pressed);
}

void EMenuBar::mouseDoubleClickEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  const QPoint point = event->pos();
  if (ButtonAt(point) == Button::kIcon) {
    pressed_ = Button::kIcon;
    return;
  }
  if (point.x() > RightPictureLeft() + kTradeButtonLeft) return;
  // The first press has closed another menu.
  if (const int index = ItemAt(point); index != kNoItem) return OpenMenu(index);
  PostToWindow(ToggleMaximized);
}

void EMenuBar::OpenMenu(int index) {
  const QPointer<EMenuBar> alive(this);
  const QPointer<TMenuItem> menu = items_[index].menu;
  const Rect rect = ItemRect(index);
  const QPoint corner = mapToGlobal(QPoint(rect.left, rect.bottom));
  SetHotItem(index);
  if (focusProxy()) setFocus(Qt::MouseFocusReason);
  menu_open_ = true;
  if (menu) menu->Click();
  TMenuItem* chosen = alive && menu ? TrackPopupMenu(*menu, corner, this) : nullptr;
  if (!alive) return;
  menu_open_ = false;
  SetHotItem(kNoItem);
  if (InvokePopupCommand(chosen)) return;
  // The press that closes a menu goes no further, but on another caption it was meant for that.
  const int pressed = ItemAt(mapFromGlobal(MousePress::Last().place));
  if (pressed != kNoItem && pressed != index) OpenMenu(pressed);
}

EMenuBar::Button EMenuBar::ButtonAt(QPoint point) const {
  if (Rect(1, 1, kIconWidth, height()).Contains(point)) return Button::kIcon;
  const ButtonColumns columns = Buttons();
  if (point.x() >= columns.minimize) {
    if (point.y() >= kButtonsClickHeight) return Button::kNone;
    if (point.x() >= columns.close) return Button::kClose;
    return point.x() >= columns.maximize ? Button::kMaximize : Button::kMinimize;
  }
  const int x = point.x() - RightPictureLeft();
  if (x >= kServiceButtonLeft && x < kServiceButtonRight) return Button::kOnlineService;
  return x >= kTradeButtonLeft && x < kTradeButtonRight ? Button::kTradeWindow : Button::kNone;
}

void EMenuBar::Run(Button button) {
  switch (button) {
    case Button::kNone:
      break;
    case Button::kIcon:
    case Button::kClose:
      return PostToWindow(Close);
    case Button::kMinimize:
      return PostToWindow(Minimize);
    case Button::kMaximize:
      return PostToWindow(ToggleMaximized);
    case Button::kOnlineService:
      return Post(FrameHandle(),
                  CaptionButtonPressed{CaptionButtonPressed::Button::kOnlineService});
    case Button::kTradeWindow:
      return Post(FrameHandle(), CaptionButtonPressed{CaptionButtonPressed::Button::kTradeWindow});
  }
}

// Not from inside the mouse event: closing the window takes the bar with it.
void EMenuBar::PostToWindow(void (*command)(QWidget&)) {
  PostTask(handle(), [this, command] { command(*window()); });
}

}  // namespace vexa
