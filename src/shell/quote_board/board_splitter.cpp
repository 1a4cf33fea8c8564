#include "shell/quote_board/board_splitter.h"

#include <QMouseEvent>

#include "platform/gui/paint/canvas.h"
#include "ui/skin/skin.h"

namespace vexa {
namespace {

constexpr int kSplitterThickness = 3;
constexpr int kLeastRoomBeside = 150;

int PointerX(const QMouseEvent& event) { return event.globalPosition().toPoint().x(); }

}  // namespace

BoardSplitter::BoardSplitter(QWidget& docked) : docked_(docked) {
  setObjectName("Splitter1");
  setFixedWidth(kSplitterThickness);
  setCursor(Qt::SplitHCursor);
}

void BoardSplitter::paintEvent(QPaintEvent*) {
  Canvas(this).Fill(rect(), CurrentSkin().colors.splitter);
}

void BoardSplitter::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) far_end_ = PointerX(*event) + docked_.width();
}

void BoardSplitter::mouseMoveEvent(QMouseEvent* event) {
  if (!far_end_) return;
  const int widest = window()->width() - kLeastRoomBeside;
  docked_.setFixedWidth(std::max(std::min(*far_end_ - PointerX(*event), widest), 1));
}

void BoardSplitter::mouseReleaseEvent(QMouseEvent*) {
  if (std::exchange(far_end_, std::nullopt)) Q_EMIT Moved();
}

}  // namespace vexa
