/*
 * Sets up Qt's table view to look like one of our tables, over a model that already holds each
 * text and colour. The view is shown and its first events are handled in the constructor, so a
 * caller can start timing at once. A changed row goes from the view to its model, which stores the
 * cells and signals the change; the repaint follows when events are next handled.
 */
#include "benchmarks/support/table_view_reference.h"

#include <QHeaderView>
#include <QStyle>
#include <QStyleFactory>

#include "support/platform/waiting.h"

namespace vexa {

class TableViewReference::Model : public QAbstractTableModel {
 public:
  Model(QStringList titles, std::vector<ReferenceRow> rows, QObject* owner)
      : QAbstractTableModel(owner), titles_(std::move(titles)), rows_(std::move(rows)) {}

  int rowCount(const QModelIndex&) const override { return static_cast<int>(rows_.size()); }
  int columnCount(const QModelIndex&) const override { return static_cast<int>(titles_.size()); }

  // Hands out what is stored and formats nothing, so the time measured is that of the view. Roles
  // that are not listed get an empty value, which leaves them to the view's defaults.
  QVariant data(const QModelIndex& at, int role) const override {
    const ReferenceCell& cell = rows_[at.row()][at.column()];
    if (role == Qt::DisplayRole) return cell.text;
    if (role == Qt::ForegroundRole) return cell.color;
    if (role == Qt::TextAlignmentRole) return (Qt::AlignRight | Qt::AlignVCenter).toInt();
    return {};
  }

  QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
    return orientation == Qt::Horizontal && role == Qt::DisplayRole ? titles_[section] : QVariant();
  }

  void ChangeRow(int row, const ReferenceRow& cells) {
    rows_[row] = cells;
    // Covers the row from its first to its last column. Without the signal the view would go on
    // showing the old texts.
    Q_EMIT dataChanged(index(row, 0), index(row, columnCount({}) - 1));
  }

 private:
  QStringList titles_;
  std::vector<ReferenceRow> rows_;
};

TableViewReference::TableViewReference(const ReferenceLook& look, std::vector<ReferenceRow> rows)
    : model_(new Model(look.titles, std::move(rows), this)) {
  // Qt's own style, whichever the application has.
  QStyle* stock_style = QStyleFactory::create("Fusion");
  // A widget does not take over the style it is given, so the view is made its owner here.
  stock_style->setParent(this);
  setStyle(stock_style);
  setModel(model_);
  setFont(look.font);
  setFrameStyle(QFrame::NoFrame);
  setShowGrid(false);
  setWordWrap(false);
  setAlternatingRowColors(true);
  setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  verticalHeader()->hide();
  // Comes before the default height, so that the style's own minimum cannot keep rows from being
  // as low as ours.
  verticalHeader()->setMinimumSectionSize(1);
  verticalHeader()->setDefaultSectionSize(look.row_height);
  horizontalHeader()->setFixedHeight(look.row_height);
  for (int col = 0; const int width : look.column_widths) setColumnWidth(col++, width);
  resize(look.size);
  show();
  // Handles what showing the view has queued, which would otherwise fall into the first timed
  // step.
  DrainEvents();
}

void TableViewReference::ChangeRow(int row, const ReferenceRow& cells) {
  model_->ChangeRow(row, cells);
}

}  // namespace vexa
