#include "ui/grid/string_grid.h"

#include <algorithm>
#include <utility>

#include <QCoreApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMouseEvent>

#include "platform/gui/paint/canvas.h"
#include "ui/controls/edits/field_keyboard.h"

namespace vexa {
namespace {

constexpr int kTextIndent = 3;

bool IsTyping(const QKeyEvent& event) {
  return !event.text().isEmpty() && event.text().front().isPrint() &&
         !event.modifiers().testAnyFlags(Qt::ControlModifier | Qt::AltModifier);
}

}  // namespace

QString TStringGrid::Cell(int col, int row) const {
  const auto texts = texts_.find(row);
  return texts != texts_.end() ? texts->second.value(col) : QString();
}

void TStringGrid::SetCell(int col, int row, const QString& text) {
  if (col < 0 || row < 0) return;
  QStringList& texts = texts_[row];
  if (texts.size() <= col) texts.resize(col + 1);
  texts[col] = text;
  if (edited_ == GridCell{col, row} && editor_->text() != text) editor_->setText(text);
  InvalidateCell(col, row);
}

void TStringGrid::SetRowTexts(int row, const QStringList& texts) {
  if (edited_.row == row) HideEditor();
  texts_[row] = texts;
  InvalidateRow(row);
}

void TStringGrid::DrawContent(Canvas& canvas, GridCell cell, const Rect& rect, CellState state) {
  const Color color = state.selected ? Color::kHighlightText : ToColor(palette().text().color());
  canvas.Text(rect.Inset(kTextIndent, 0), Cell(cell.col, cell.row), color, kTextVCenter);
}

void TStringGrid::MoveColumn(int from, int to) {
  HideEditor();
  for (auto& [row, texts] : texts_) {
    texts.resize(std::max<qsizetype>(texts.size(), ColCount()));
    texts.move(from, to);
  }
  TDrawGrid::MoveColumn(from, to);
}

void TStringGrid::SetEditable(bool editable) {
  HideEditor();
  delete std::exchange(editor_, nullptr);
  if (!editable) return;
  editor_ = new QLineEdit(this);
  editor_->setFrame(false);
  editor_->setInputMethodHints(Qt::ImhLatinOnly);
  new FieldKeyboard(editor_);
  editor_->hide();
  editor_->installEventFilter(this);
  connect(editor_, &QLineEdit::textEdited, this, &TStringGrid::TakeEditedText);
}

bool TStringGrid::ShowEditor() {
  const Rect place = CellRect(Col(), Row());
  if (editor_ == nullptr || place.IsEmpty()) return false;
  edited_ = {Col(), Row()};
  text_before_edit_ = Cell(Col(), Row());
  editor_->setText(text_before_edit_);
  editor_->selectAll();
  editor_->setGeometry(QRect(place) & ClientRect());
  editor_->show();
  editor_->setFocus();
  return true;
}

void TStringGrid::HideEditor() {
  if (!std::exchange(edited_, {}).IsValid()) return;
  if (editor_->hasFocus()) setFocus();
  editor_->hide();
}

void TStringGrid::TakeEditedText(const QString& text) {
  const GridCell cell = edited_;
  SetCell(cell.col, cell.row, text);
  Q_EMIT OnSetEditText(cell.col, cell.row, text);
}

void TStringGrid::LayoutChanged() {
  if (!EditorMode()) return;
  const Rect place = CellRect(edited_.col, edited_.row);
  if (edited_ != GridCell{Col(), Row()} || place.IsEmpty()) return HideEditor();
  editor_->setGeometry(QRect(place) & ClientRect());
}

bool TStringGrid::eventFilter(QObject* watched, QEvent* event) {
  if (watched != editor_ || !EditorMode()) return false;
  if (event->type() == QEvent::KeyPress) return HandleEditorKey(static_cast<QKeyEvent&>(*event));
  if (event->type() == QEvent::FocusOut) {
    const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
    if (reason != Qt::ActiveWindowFocusReason && reason != Qt::PopupFocusReason) HideEditor();
  }
  return false;
}

bool TStringGrid::HandleEditorKey(QKeyEvent& event) {
  switch (ToVirtualKey(event)) {
    case VirtualKey::kEscape:
      TakeEditedText(text_before_edit_);
      [[fallthrough]];
    case VirtualKey::kReturn:
      HideEditor();
      return true;
    case VirtualKey::kUp:
    case VirtualKey::kDown:
      TDrawGrid::keyPressEvent(&event);
      return true;
    default:
      return false;
  }
}

void TStringGrid::keyPressEvent(QKeyEvent* event) {
  TDrawGrid::keyPressEvent(event);
  if (event->isAccepted() || EditorMode()) return;
  const VirtualKey key = ToVirtualKey(*event);
  const bool typing = IsTyping(*event) || key == VirtualKey::kBack || key == VirtualKey::kDelete;
  if (!(typing || key == VirtualKey::kReturn || key == VirtualKey::kF2) || !ShowEditor()) return;
  if (typing) {
    QKeyEvent first(event->type(), event->key(), event->modifiers(), event->text());
    QCoreApplication::sendEvent(editor_, &first);
  }
  event->accept();
}

void TStringGrid::mousePressEvent(QMouseEvent* event) {
  const bool again = MouseToCell(event->pos()) == GridCell{Col(), Row()};
  TDrawGrid::mousePressEvent(event);
  if (again && event->button() == Qt::LeftButton) ShowEditor();
}

void TStringGrid::mouseDoubleClickEvent(QMouseEvent* event) {
  const bool current = MouseToCell(event->pos()) == GridCell{Col(), Row()};
  if (current && event->button() == Qt::LeftButton) ShowEditor();
  TDrawGrid::mouseDoubleClickEvent(event);
}

TXPStringGrid::TXPStringGrid(QWidget* parent) : TStringGrid(parent) {
  setFrameShape(QFrame::StyledPanel);
}

}  // namespace vexa
