#include "dialogs/search/smart_keyboard.h"

#include <QApplication>
#include <QKeyEvent>
#include <QWindow>

#include "core/keys/hot_keys.h"
#include "formula/catalogue.h"
#include "marketdata/market/shown_facts.h"
#include "platform/os/format.h"
#include "ui/grid/draw_grid.h"
#include "ui/layout/make.h"
#include "views/pages/page_list.h"

namespace vexa {
namespace {

constexpr int kBorder = 2;
constexpr int kCaptionHeight = 20;
constexpr int kEditHeight = 22;
constexpr int kHitRowHeight = 18;
constexpr int kVisibleRows = 8;
constexpr int kNarrowestKey = 50;
constexpr int kNarrowestName = 101;
constexpr int kHitColumnMargin = 10;
constexpr QPoint kCornerDistance(3, 19);
constexpr Color kPageColor = Rgb(128, 0, 128);

struct RowText {
  QString key;
  QString name;
  Color name_color;
};

RowText TextOf(const CommandHit& hit) {
  const auto entry = std::ranges::find(HotKeyTable(), hit.command, &HotKeyEntry::command);
  return {entry->key.characters, entry->name, Color::kRed};
}

RowText TextOf(const IDS& record) {
  return {DisplayCode(STKPTR::FromNameRecord(&record)).ToQString(), record.name.ToQString(),
          Color::kBlue};
}

RowText TextOf(const FormulaHit& hit) {
  const FormulaDescriptor& formula = *ZqCalc_GetIndexByNo(hit.number);
  return {formula.name.ToQString(), formula.display_name.ToQString(), Color::kGreen};
}

RowText TextOf(const PageHit& hit) {
  return {Format(".%d", hit.position), Format("页面:%s", PageTable().at(hit.position).name),
          kPageColor};
}

RowText TextOfRow(const std::vector<SmartHit>& hits, size_t row) {
  if (row >= hits.size()) return {};
  return std::visit([](const auto& hit) { return TextOf(hit); }, hits[row]);
}

}  // namespace

TSmartKB& TSmartKB::Open(QWidget& window, const QString& typed) {
  auto* search = new TSmartKB(window);
  search->edit_->setText(typed);
  search->show();
  search->raise();
  search->edit_->setFocus();
  search->edit_->end(false);  // The next key goes on behind it.
  return *search;
}

bool TSmartKB::StartsSearch(const QKeyEvent& event) {
  const QString text = event.text();
  return !text.isEmpty() && text[0].isPrint() && !text[0].isSpace() &&
         !(event.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
}

TSmartKB::TSmartKB(QWidget& window)
    : QFrame(&window),
      edit_(MakeEdit("Edit1")),
      grid_(Make<TDrawGrid>("DrawGrid1")),
      old_focus_(window.focusWidget()) {
  setObjectName("SmartKB");
  setCursor(Qt::ArrowCursor);
  edit_->setParent(this);
  grid_->setParent(this);
  grid_->setFrameShape(NoFrame);
  grid_->setFocusPolicy(Qt::NoFocus);
  grid_->SetOptions(
      {.lines = false, .default_drawing = false, .row_select = true, .scroll_bars = {}});
  grid_->SetFixedCols(0);
  grid_->SetFixedRows(0);
  grid_->SetColCount(2);
  grid_->SetDefaultRowHeight(kHitRowHeight);

  connect(edit_, &TXPEdit::OnChange, this, &TSmartKB::Search);
  connect(grid_, &TDrawGrid::OnDblClick, this, &TSmartKB::Choose);
  connect(grid_, &TDrawGrid::OnTopLeftChanged, this, &TSmartKB::FitColumns);
  connect(grid_, &TDrawGrid::OnDrawCell, this,
          [this](Canvas& canvas, int col, int row, const Rect& cell, CellState state) {
            DrawCell(canvas, col, row, cell, state.selected && !hits().empty());
          });
  qApp->installEventFilter(this);
}

bool TSmartKB::eventFilter(QObject* watched, QEvent* event) {
  if (watched == edit_ && event->type() == QEvent::KeyPress) {
    return HandleKey(*static_cast<QKeyEvent*>(event));
  }
  // The first key went past any input method, so the rest must too.
  if (watched == edit_ && event->type() == QEvent::InputMethodQuery) {
    static_cast<QInputMethodQueryEvent*>(event)->setValue(Qt::ImEnabled, false);
    return true;
  }
  if (event->type() == QEvent::MouseButtonPress && watched == window()->windowHandle()) {
    const QPoint at = static_cast<QMouseEvent*>(event)->globalPosition().toPoint();
    if (!rect().contains(mapFromGlobal(at))) Dismiss();
  } else if (event->type() == QEvent::FocusIn && watched->isWidgetType() && watched != edit_ &&
             static_cast<QWidget*>(watched)->window() == window()) {
    Dismiss();
  } else if (event->type() == QEvent::Resize && watched == parent()) {
    FitColumns();
  }
  return false;
}

void TSmartKB::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  canvas.Fill(rect(), Color::kHighlight);
  canvas.Text(Rect(0, 0, width(), kCaptionHeight).Inset(2 * kBorder, 0), "智能键盘",
              Color::kHighlightText, kTextVCenter);
}

void TSmartKB::Search() {
  search_.Search(Gbk(edit_->text()));
  grid_->SetRowCount(std::max<int>(hits().size(), 1));
  grid_->SetRow(0);
  grid_->setEnabled(!hits().empty());
  FitColumns();
  grid_->update();
}

bool TSmartKB::HandleKey(const QKeyEvent& key) {
  switch (key.key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
      Choose();
      return true;
    case Qt::Key_Escape:
      Dismiss();
      return true;
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown: {
      QKeyEvent for_grid(QEvent::KeyPress, key.key(), Qt::NoModifier);
      if (grid_->isEnabled()) static_cast<QObject*>(grid_)->event(&for_grid);
      return true;
    }
    default:
      return key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab;
  }
}

void TSmartKB::Choose() {
  if (hits().empty()) return edit_->clear();
  const SmartHit hit = hits()[grid_->Row()];
  Dismiss();
  Q_EMIT Chosen(hit);
}

void TSmartKB::Dismiss() {
  qApp->removeEventFilter(this);
  modal_.reset();
  if (old_focus_ && edit_->hasFocus()) old_focus_->setFocus();
  hide();
  deleteLater();
}

void TSmartKB::FitColumns() {
  const Font font;
  int key_width = kNarrowestKey;
  int name_width = kNarrowestName - kHitColumnMargin;
  for (int row = grid_->TopRow(); row < grid_->TopRow() + kVisibleRows; ++row) {
    const RowText text = TextOfRow(hits(), row);
    key_width = std::max(key_width, font.Width(text.key));
    name_width = std::max(name_width, font.Width(text.name));
  }
  grid_->SetColWidth(0, key_width + kHitColumnMargin);
  grid_->SetColWidth(1, name_width + kHitColumnMargin);

  const int inner_width = grid_->ColWidth(0) + grid_->ColWidth(1);
  edit_->setGeometry(kBorder, kCaptionHeight, inner_width, kEditHeight);
  grid_->setGeometry(kBorder, kCaptionHeight + kEditHeight, inner_width,
                     kVisibleRows * kHitRowHeight);
  resize(inner_width + 2 * kBorder, grid_->y() + grid_->height() + kBorder);
  move(parentWidget()->rect().bottomRight() - rect().bottomRight() - kCornerDistance);
}

void TSmartKB::DrawCell(Canvas& canvas, int col, int row, const Rect& cell, bool selected) const {
  const RowText text = TextOfRow(hits(), row);
  const Color color = selected ? Color::kYellow : col == 0 ? Color::kBlack : text.name_color;
  canvas.Fill(cell, selected ? Color::kGray : Color::kWhite);
  canvas.Text(cell.Inset(kBorder, 0), col == 0 ? text.key : text.name, color, kTextVCenter);
}

}  // namespace vexa
