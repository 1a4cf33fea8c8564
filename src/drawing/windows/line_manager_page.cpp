#include "drawing/windows/line_manager_page.h"

#include <QHelpEvent>

#include "drawing/store/line_file.h"
#include "drawing/store/line_listing.h"
#include "platform/os/prompt.h"
#include "ui/controls/lists/xp_list_view.h"
#include "ui/layout/dialog.h"
#include "ui/window/tool_tip.h"

namespace vexa {
namespace {

constexpr std::pair<const char*, int> kLineColumns[] = {
    {"画线名称", 120}, {"状态", 43}, {"端点", 119}, {"代码", 60}, {"名称", 80}, {"页面", 80}};
constexpr QSize kLineListSize(524, 250);
constexpr int kRecordKeyRole = Qt::UserRole;
// With its line breaks, which a row has no room for.
constexpr int kFullTextRole = Qt::UserRole + 1;

// Flips at every click, whatever the column, and outlasts the dialog.
bool lines_sorted_ascending = false;

void ShowLineTexts(QTreeWidgetItem& row, const QStringList& texts) {
  for (int column = 0; column < texts.size(); ++column) {
    row.setText(column, QString(texts[column]).remove("\r\n"));
    row.setData(column, kFullTextRole, texts[column]);
  }
}

int RecordKeyOf(const QTreeWidgetItem& row) { return row.data(0, kRecordKeyRole).toInt(); }

}  // namespace

LineManagerPage::LineManagerPage()
    : list_(Make<TXPListView>("XPListView1")), tip_(new EToolTip(this)) {
  for (const auto& [title, width] : kLineColumns) list_->AddColumn(title, width);
  list_->setMinimumSize(kLineListSize);
  list_->viewport()->setMouseTracking(true);
  list_->viewport()->installEventFilter(this);
  connect(list_, &TXPListView::OnColumnClick, this, &LineManagerPage::SortBy);
  SetContent(
      this,
      Column({list_, Row({
                         MakeButton("SelectAll", u"全选", this, [this] { TickAll(true); }),
                         MakeButton("SelectNone", u"取消", this, [this] { TickAll(false); }),
                         Stretch(),
                         MakeButton("Delete", u"删除", this, [this] { Apply(Action::kDelete); }),
                         MakeButton("Hide", u"隐藏", this, [this] { Apply(Action::kHide); }),
                         MakeButton("Show", u"显示", this, [this] { Apply(Action::kShow); }),
                     })}));
  LoadLines();
}

void LineManagerPage::LoadLines() {
  const std::optional<std::vector<LKEEPER_VSL7>> stored = ReadLineRecords();
  if (!stored) return;
  records_.emplace();
  for (const LKEEPER_VSL7& record : *stored) {
    const int key = std::ssize(*records_);
    records_->emplace(key, record);
    const std::optional<QStringList> texts = DescribeLineRecord(record);
    if (!texts) continue;
    QTreeWidgetItem& row = *list_->AddRow({});
    row.setCheckState(0, Qt::Unchecked);
    row.setData(0, kRecordKeyRole, key);
    ShowLineTexts(row, *texts);
  }
}

void LineManagerPage::Apply(Action action) {
  if (!records_) return ShowError(kLinesNotSaved);
  std::map<int, LKEEPER_VSL7> changed = *records_;
  std::vector<QTreeWidgetItem*> ticked;
  for (int index = 0; index < list_->RowCount(); ++index) {
    QTreeWidgetItem* row = list_->topLevelItem(index);
    if (row->checkState(0) != Qt::Checked) continue;
    ticked.push_back(row);
    changed[RecordKeyOf(*row)].visible = action == Action::kShow;
    if (action == Action::kDelete) changed.erase(RecordKeyOf(*row));
  }
  std::vector<LKEEPER_VSL7> kept;
  for (const auto& [key, record] : changed) kept.push_back(record);
  if (!WriteLineRecords(kept)) return ShowError(kLinesNotSaved);

  records_ = std::move(changed);
  for (QTreeWidgetItem* row : ticked) {
    if (action == Action::kDelete) {
      delete row;
    } else if (const auto texts = DescribeLineRecord(records_->at(RecordKeyOf(*row)))) {
      ShowLineTexts(*row, *texts);
    }
  }
  Q_EMIT OnFileChanged();
}

void LineManagerPage::TickAll(bool ticked) {
  for (int index = 0; index < list_->RowCount(); ++index) {
    list_->topLevelItem(index)->setCheckState(0, ticked ? Qt::Checked : Qt::Unchecked);
  }
}

void LineManagerPage::SortBy(int column) {
  const bool ascending = lines_sorted_ascending = !lines_sorted_ascending;
  const auto key = [column](const QTreeWidgetItem* row) {
    return ToUpper(Gbk(row->text(column))).bytes();
  };
  QList<QTreeWidgetItem*> rows = list_->invisibleRootItem()->takeChildren();
  std::ranges::stable_sort(rows, {}, key);
  if (!ascending) std::ranges::reverse(rows);
  list_->addTopLevelItems(rows);
  for (int index = 0; const auto& [title, width] : kLineColumns) {
    const char* arrow = ascending ? "↑" : "↓";
    list_->headerItem()->setText(index, QString(title) + (index == column ? arrow : ""));
    ++index;
  }
}

bool LineManagerPage::eventFilter(QObject*, QEvent* event) {
  if (event->type() == QEvent::MouseMove || event->type() == QEvent::Leave) tip_->Hide();
  if (event->type() != QEvent::ToolTip) return false;
  ShowCellTip(static_cast<QHelpEvent*>(event)->pos());
  return true;
}

// Only for a text that its column cuts off.
void LineManagerPage::ShowCellTip(QPoint point) {
  constexpr int kCellPadding = 17, kBelowPointer = 20;
  const QModelIndex cell = list_->indexAt(point);
  if (!cell.isValid()) return;
  if (Font().Width(cell.data().toString()) + kCellPadding <= list_->columnWidth(cell.column()))
    return;
  const QString text = cell.data(kFullTextRole).toString();
  const QPoint at = list_->viewport()->mapTo(this, point);
  const int last_left = width() - EToolTip::MeasureText(text).width();
  tip_->ShowAt({std::min(at.x(), last_left), at.y() + kBelowPointer}, text);
}

}  // namespace vexa
