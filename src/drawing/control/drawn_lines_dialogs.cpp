// The menu of a drawn line, and the dialogs that edit one.
#include "drawing/control/drawn_lines.h"
#include "drawing/windows/line_property_dialog.h"
#include "drawing/windows/text_line_dialog.h"
#include "platform/gui/modal.h"
#include "ui/window/menu_item.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

// What the user has typed is kept on the chart's bars, and within the prices in view.
void ApplyAnchorEdit(LineAnchor& anchor, const AnchorEdit& edit, const CLineContext& context,
                     const LineOwner& owner) {
  if (edit.stamp) {
    const auto times = context.bar_times;
    // Takes the first bar at or after the typed time, else the last one. With bars at 10:00 and
    // 10:05, 10:02 becomes 10:05, and so does 10:07. Day-based owners compare dates alone; others
    // first turn the shown time back into the stored one.
    const auto bar = std::ranges::lower_bound(
        times, owner.IsDayBased() ? edit.stamp->Date() : owner.FromShownTime(*edit.stamp));
    anchor.stamp = bar != times.end() ? *bar : times.back();
  }
  if (edit.price) {
    const ScaleRange shown = context.range.Widened();
    anchor.price = static_cast<float>(std::clamp(*edit.price, shown.min, shown.max));
  }
}

}  // namespace

bool DrawnLines::ShowLineMenu(QPoint point) {
  // A right click puts a line that is being moved back where it was.
  const bool moving = gesture_ && !gesture_->placing();
  if (moving) EndGesture();
  const std::vector<Hit> hits = HitsAt(point);
  // A click that only ended a move is still used up, so the chart does not act on it.
  if (hits.empty()) return moving;
  const LineOwner owner = list_.owner();
  const TLine line = lines()[hits.front().index];
  TMenuItem menu;
  menu.SetName("DelPopMenu");
  menu.Add("删除画线(&E)", [&] { Replace(owner, line, std::nullopt); }).SetName("DelLine");
  menu.Add("全部删除(&A)", [this] { DeleteAllLines("删除该品种当前周期上的所有自画线吗？  "); })
      .SetName("A1");
  menu.AddSeparator();
  menu.Add("画线属性(&P)", [&] { EditLineProperties(owner, line); }).SetName("N35");
  QWidget& surface = chart_.LineSurface();
  const QPointer alive(this);
  TMenuItem* chosen = TrackPopupMenu(menu, surface.mapToGlobal(point), &surface);
  // The command is dropped if the chart has gone or has turned to another owner while the menu was
  // open.
  if (alive && chart_.ShownLineOwner() == owner) InvokePopupCommand(chosen);
  return true;
}

bool DrawnLines::RunLineDialog(QDialog* dialog, OnReload on_reload) {
  const ModalScope modal;
  const QPointer alive(this);
  // LoadLines can reject only a dialog remembered here. One that stays open lets the reload go
  // ahead beneath it.
  if (on_reload == OnReload::kCloses) dialog_ = dialog;
  const bool accepted = RunModal(dialog) == QDialog::Accepted;
  // Posted, not called, so that the caller can first store its edit.
  if (alive) Post(mailbox_.handle(), Msg::kReloadDrawnLines);
  // True also promises that this object still exists, so callers may go on using its members.
  return accepted && alive;
}

std::optional<TLine> DrawnLines::EditTextLine(const TLine& line, OnReload on_reload) {
  TLine edited = line;
  if (!RunLineDialog(new TTextLineDlg(&chart_.LineSurface(), edited), on_reload)) return {};
  return edited;
}

void DrawnLines::EditLineProperties(const LineOwner& owner, const TLine& line) {
  std::optional<CLineContext> context = ContextOf(line);
  if (!context) return;
  TLine edited = line;
  // The dialog works on shown times. This copy's anchors serve for display only and are put back
  // below.
  for (LineAnchor& anchor : edited.anchors) anchor.stamp = owner.ToShownTime(anchor.stamp);
  std::vector<AnchorEdit> anchor_edits;
  auto* dialog = new TLinePropertyDlg(&chart_.LineSurface(), *context, edited, anchor_edits);
  if (!RunLineDialog(dialog, OnReload::kCloses)) return;
  edited.anchors = line.anchors;
  // The chart may have scrolled or turned under the dialog, so the old context is stale. Without a
  // pane to fit them to, anchor edits are dropped, while the other properties are still stored.
  context = ContextOf(line);
  if (context && chart_.ShownLineOwner() == owner) {
    for (size_t i = 0; i < anchor_edits.size(); ++i) {
      ApplyAnchorEdit(edited.anchors[i], anchor_edits[i], *context, owner);
    }
  }
  Replace(owner, line, edited);
}

}  // namespace vexa
