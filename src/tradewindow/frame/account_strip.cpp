#include "tradewindow/frame/account_strip.h"

#include <QBoxLayout>
#include <QMouseEvent>

#include "platform/gui/paint/canvas.h"
#include "tradewindow/frame/account_texts.h"
#include "ui/window/menu_item.h"

namespace vexa {
namespace {

constexpr Color kStripColor = Rgb(232, 232, 232);
constexpr Color kStripRule = Rgb(200, 200, 200);
constexpr Color kStripInk = Rgb(56, 56, 56);
constexpr int kGreetingLeft = 22;
constexpr int kStripMargin = 2;

void PaintTraderGlyph(Canvas& canvas, int middle) {
  constexpr Color kFigure = Color::kHighlight;
  const Canvas::Clip bust(canvas, {0, 0, kGreetingLeft, middle + 6});
  canvas.Ellipse({9, middle - 6, 15, middle}, Pen::Smooth(kFigure), kFigure);
  canvas.Ellipse({6, middle + 1, 18, middle + 11}, Pen::Smooth(kFigure), kFigure);
}

}  // namespace

AccountStrip::AccountStrip(TradeSession& session, const TradeCommands& commands,
                           std::function<bool()> window_shown)
    : SessionWatcher(session),
      session_(session),
      window_shown_(std::move(window_shown)),
      buttons_(new CommandButtons(session, commands, kStripInk, kStripColor)) {
  setObjectName("PanelTradeStatus");
  setFixedHeight(kHeight);
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins(0, 0, kStripMargin, 0);
  row->addStretch();
  row->addWidget(buttons_);
}

QString AccountStrip::Text() const {
  if (const QString warning = LinkWarning(session_); !warning.isEmpty()) return warning;
  const TradeAccount* account = session_.account();
  if (!account || account->settings().show_hide) return {};
  return account->investor_name().ToQString() + "，您好！" + AvailableFundsText(session_);
}

void AccountStrip::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  canvas.Fill(rect(), kStripColor);
  canvas.Fill({0, height() - 1, width(), height()}, kStripRule);
  const QString text = Text();
  if (text.isEmpty()) return;

  const bool up = LinkWarning(session_).isEmpty();
  if (up) PaintTraderGlyph(canvas, height() / 2);
  canvas.SetFont(Font(u"宋体", up ? 13 : 12));
  const Rect room(up ? kGreetingLeft : kStripMargin, 0, buttons_->x(), height());
  canvas.Text(room, text, up ? Color::kBlack : Color::kRed, kTextVCenter | kTextEllipsis);
}

void AccountStrip::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::RightButton) return event->ignore();
  const bool hidden = session_.settings().show_hide;
  TPopupMenu menu(nullptr);
  if (window_shown_()) {
    menu.SetName("PopupMenu_AccountShow");
    menu.Add(hidden ? "显示账户信息栏的姓名、资金" : "隐藏账户信息栏的姓名、资金",
             [this, hidden] { ChangeTradeSetting(session_, &TradeSettings::show_hide, !hidden); });
  } else {
    menu.SetName("PopupMenu_AccountMin");
    menu.Add("隐藏账户信息栏", [this] { AskToHide(); });
  }
  InvokePopupCommand(TrackPopupMenu(menu, event->globalPosition().toPoint(), this));
}

void AccountStrip::AskToHide() {
  const Handle id = session_.id();
  const bool agreed =
      Confirm("是否隐藏账户信息栏（可在参数设置——交易界面“交易窗口最小化时隐藏账户信息栏”修改）");
  if (agreed && IsAlive(id)) ChangeTradeSetting(session_, &TradeSettings::min_hide, true);
}

}  // namespace vexa
