/*
 * Styles, arranges and wires the controls of the list face, then turns what the user does with
 * them into actions. One event filter sits on both tab rows, the search box, the list and its
 * viewport; it handles mouse presses, keys and context menus, and treats the search box
 * differently in all three cases. Fonts come from a single font step through SetFonts, which
 * ApplyStyle and Zoom share, each then deriving the height of a list line in its own way. The
 * article shares the column with the list but starts hidden.
 */
#include <QContextMenuEvent>

#include "platform/gui/keys.h"
#include "quote/news/info_view.h"
#include "quote/news/list/news_article_pane.h"
#include "quote/news/list/news_list_face.h"
#include "ui/layout/dialog.h"
#include "ui/window/menu_item.h"
#include "views/modal_scope.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

constexpr int kKindRowHeight = 24;
constexpr int kBranchRowHeight = 25;
constexpr int kTabFontHeight = -12;
constexpr int kSearchBoxWidth = 120;
constexpr int kSearchButtonWidth = 50;
constexpr int kSearchGap = 4;
constexpr int kSearchesDroppedDown = 5;

// ApplyStyle multiplies the font height by the first number, while Zoom adds the second. A font 15
// high gives lines of 27 either way; at 20 it is 36 against 32.
constexpr double kLineSpacing = 1.8;
constexpr int kZoomedLinePadding = 12;

TVXPageTab::Look KindRowLook() {
  const Color accent = ThemeColors[ThemeColor::kNewsKindAccent];
  const Color base = ThemeColors[ThemeColor::kNewsKindBase];
  return {.font = Font(u"宋体", kTabFontHeight),
          .color = ThemeColors[ThemeColor::kNewsBackground],
          .font_color = accent,
          .active_font_color = base,
          .arrow_color = accent,
          .button_color = base,
          .active_button_color = accent};
}

TVXPageTab::Look BranchRowLook() {
  const Color background = ThemeColors[ThemeColor::kNewsBackground];
  const Color text = ThemeColors[ThemeColor::kNewsBranchText];
  return {.font = Font(u"黑体", kTabFontHeight, kFontBold),
          .color = background,
          .font_color = text,
          .active_font_color = ThemeColors[ThemeColor::kNewsBranchSelected],
          .border_color = background,
          .arrow_color = text,
          .button_color = background,
          .active_button_color = background,
          .slope = 0};
}

// The modifiers must match exactly, so Ctrl+Shift+A does not count.
bool ChoosesKinds(const QKeyEvent& key) {
  return key.key() == Qt::Key_A && key.modifiers() == Qt::ControlModifier;
}

}  // namespace

void NewsListFace::ApplyStyle(int font_step) {
  const Color background = ThemeColors[ThemeColor::kNewsBackground];
  SetBackground(*this, background);
  kind_row_->SetLook(KindRowLook());
  branch_row_->SetLook(BranchRowLook());
  SetFieldColor(*list_, background);
  SetTextColor(*list_, ThemeColors[ThemeColor::kNewsListText]);
  SetFieldColor(*article_, background);
  SetTextColor(*article_, ThemeColors[ThemeColor::kNewsText]);
  list_->SetItemHeight(static_cast<int>(SetFonts(font_step).Height() * kLineSpacing));
}

void NewsListFace::Zoom(int font_step) {
  list_->SetItemHeight(SetFonts(font_step).Height() + kZoomedLinePadding);
}

// The list and the article share the font. Step 1 asks FontOf for an offset of 0, and step 0 for
// -1. The font is returned so that callers size the list lines from the very font that was set.
Font NewsListFace::SetFonts(int font_step) {
  const Font font = FontOf(ThemeFont::kNews, font_step - 1);
  list_->setFont(font.ToQFont());
  article_->setFont(font.ToQFont());
  return font;
}

void NewsListFace::LayOut() {
  search_box_->SetEditable();
  // Keeps Qt from adding the typed text to the drop-down by itself when Return is pressed.
  search_box_->setInsertPolicy(QComboBox::NoInsert);
  search_box_->setMaxVisibleItems(kSearchesDroppedDown);
  list_->setFrameShape(QFrame::NoFrame);
  list_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);

  QBoxLayout* second_row =
      Row({Grow(Sized(branch_row_, 0, kBranchRowHeight)), Sized(search_box_, kSearchBoxWidth),
           Sized(search_button_, kSearchButtonWidth, kFieldHeight), Gap(kSearchGap)});
  second_row->setSpacing(kSearchGap);
  QBoxLayout* rows =
      Column({Sized(kind_row_, 0, kKindRowHeight), second_row, Grow(list_), Grow(article_)});
  rows->setSpacing(0);
  SetContent(this, rows, 0);
  // A hidden widget takes no room in a Qt layout, so the list has the whole space until the
  // article is shown.
  article_->hide();
  // Focus given to the face lands on the list, where the event filter sees the keys and KeepsKey
  // finds the focus it tests for.
  setFocusProxy(list_);
}

void NewsListFace::ConnectControls() {
  connect(kind_row_, &TVXPageTab::OnTitleChange, this, &NewsListFace::ListSelectedKind);
  connect(branch_row_, &TVXPageTab::OnTitleChange, this, &NewsListFace::ListBranch);
  connect(article_, &NewsArticlePane::Left, this, &NewsListFace::ShowList);
  // Activating the view can move the focus, as TMsgForm::OnActivated does by taking it, so the box
  // claims it back afterwards and only then marks the keyboard as owned by a text field.
  connect(search_box_, &TXPComboBox::OnEnter, this, [this] {
    view_.Activate();
    search_box_->setFocus();
    SetTextFieldOwnsKeyboard(true);
  });
  connect(search_box_, &TXPComboBox::OnExit, this, [] { SetTextFieldOwnsKeyboard(false); });
  // The list is watched twice because Qt delivers mouse and context menu events of a scroll area
  // to its viewport, but keys to the list itself.
  for (QWidget* control : std::initializer_list<QWidget*>{kind_row_, branch_row_, search_box_,
                                                          list_, list_->viewport()}) {
    control->installEventFilter(this);
  }
}

bool NewsListFace::eventFilter(QObject* watched, QEvent* event) {
  // The press is not consumed: it falls through to the return of false below, so the control still
  // handles it. The search box activates the view through OnEnter instead.
  if (event->type() == QEvent::MouseButtonPress && watched != search_box_) view_.Activate();
  if (event->type() == QEvent::KeyPress) return TakeKey(watched, *static_cast<QKeyEvent*>(event));
  if (event->type() != QEvent::ContextMenu || watched == search_box_) return false;
  const QPoint at = static_cast<QContextMenuEvent*>(event)->globalPos();
  // Only the row of kinds has a menu of its own; the branch row gets the same menu as the list.
  watched == kind_row_ ? ShowKindMenu(at) : ShowListMenu(at);
  return true;
}

// Uses the same test as TakeKey, so the key that is kept here is one that the event filter then
// acts on.
bool NewsListFace::KeepsKey(const QKeyEvent& key) const {
  return list_->hasFocus() && ChoosesKinds(key);
}

// The result tells the event filter whether the key is used up. In the search box only Return is
// taken, so Escape and Ctrl+A keep whatever meaning they have for a text field there.
bool NewsListFace::TakeKey(const QObject* watched, const QKeyEvent& key) {
  if (watched == search_box_) {
    if (ToVirtualKey(key) != VirtualKey::kReturn) return false;
    Search();
  } else if (key.key() == Qt::Key_Escape) {
    view_.PostToPage(Msg::kGoBack);
  } else if (ChoosesKinds(key)) {
    ChooseKinds();
  } else {
    return false;
  }
  return true;
}

void NewsListFace::ShowListMenu(QPoint at) {
  TPopupMenu menu(this);
  menu.SetName("PopupMenu1");
  view_.AddLinkItem(menu).SetName("NMSGS2");
  view_.AddBackItem(menu).SetName("B1");
  menu.AddSeparator();
  menu.Add("打印(&P)", [this] { Print(); }).SetName("P1");
  menu.Popup(at);
}

void NewsListFace::ShowKindMenu(QPoint at) {
  TPopupMenu menu(this);
  menu.SetName("PopupMenu3");
  // TakeKey is what acts on the shortcut that the caption names.
  menu.Add("新闻类型(&T)      Ctrl+A", [this] { ChooseKinds(); }).SetName("NSelTypes");
  menu.Popup(at);
}

}  // namespace vexa
