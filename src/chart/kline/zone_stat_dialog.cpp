/*
 * Shows the figures of a range of bars and lets the user move either end of it. The constructor
 * builds the fields from kZoneFigures and fills them. An arrow leads to Step, which moves one end
 * by a bar and calls FillStatistics again. That recomputes the figures from the current bars and
 * tells the chart which range they stand for, so the zone marked there can follow the dialog.
 */
#include "chart/kline/zone_stat_dialog.h"

#include <QGridLayout>

#include "chart/kline/model/zone_statistics.h"
#include "marketdata/history/loaded_stock.h"
#include "marketdata/market/shown_facts.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr QSize kZoneDialogSize{308, 308};
constexpr int kZoneFigureSpacing = 16;

// The order matters twice: it sets the place in the grid, and FillStatistics pairs the entries
// with figures_ by index.
constexpr struct {
  QStringView label;
  const char* name;
  QString ZoneStatistics::* text;
} kZoneFigures[] = {
    {u"期初价", "XPPriceEdit1", &ZoneStatistics::open},
    {u"最高价", "XPPriceEdit2", &ZoneStatistics::high},
    {u"最低价", "XPPriceEdit3", &ZoneStatistics::low},
    {u"期末价", "XPPriceEdit4", &ZoneStatistics::close},
    {u"成交量", "XPPriceEdit5", &ZoneStatistics::volume},
    {u"成交额", "XPPriceEdit6", &ZoneStatistics::amount},
    {u"加权均价", "XPPriceEdit7", &ZoneStatistics::weighted_price},
    {u"区间涨幅", "XPPriceEdit8", &ZoneStatistics::change},
    {u"区间振幅", "XPPriceEdit9", &ZoneStatistics::amplitude},
    {u"区间换手", "XPPriceEdit10", &ZoneStatistics::turnover},
};
// Ten figures make two columns of five. An odd count would push the last one into a third column.
constexpr int kZoneFigureRows = std::size(kZoneFigures) / 2;

// Takes the time as the bars store it and converts it for display; day-based periods drop the time
// of day.
QString ZoneTimeText(const KLineData& data, PackedDateTime exchange_time) {
  const PackedDateTime time = data.ShownTime(exchange_time);
  const QString date = Format("%04d-%02d-%02d", time.year(), time.month(), time.day());
  return data.cycle().IsDayBased() ? date : date + Format(" %02d:%02d", time.hour(), time.minute());
}

}  // namespace

TZoneStatDlg::TZoneStatDlg(QWidget& owner, Handle chart, const KLineData& data, TimeRange range)
    : Dialog(&owner, "ZoneStatDlg", u"区间统计"), chart_(chart), data_(data), range_(range) {
  QGridLayout* figures = Grid({});
  figures->setVerticalSpacing(kZoneFigureSpacing);
  for (const auto& figure : kZoneFigures) {
    // Read before the new pair is added, so it is that pair's index.
    const int place = static_cast<int>(figures_.size());
    const auto& [label, edit] =
        figures_.emplace_back(MakeLabel(figure.label), Make<TXPPriceEdit>(figure.name));
    edit->setReadOnly(true);
    edit->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    // Fills downwards, two grid columns to a figure: place 7 gives row 7 % 5 = 2 and column 7 / 5
    // * 2 = 2, with its field in column 3.
    const int row = place % kZoneFigureRows;
    const int column = place / kZoneFigureRows * 2;
    figures->addWidget(label, row, column, Qt::AlignRight);
    figures->addWidget(edit, row, column + 1);
  }
  SetLayout(Column({
                Form({{u"起始时间", MakeStepper(start_, "XPUpDown1", End::kStart)},
                      {u"结束时间", MakeStepper(end_, "XPUpDown2", End::kEnd)},
                      {u"分析周期", count_}}),
                Separator(),
                Grow(figures),
                Row({Stretch(), MakeCancelButton("XPButton1", u"关闭")}),
            }),
            kZoneDialogSize);
  // Also reports the range to the chart as the dialog opens, before any step.
  FillStatistics();
}

QLayout* TZoneStatDlg::MakeStepper(TXPEdit* edit, const char* name, End end) {
  auto* arrows = Make<TXPUpDown>(name);
  // The value stays between the limits because every change is refused below, so both arrows keep
  // working however often they are pressed. They serve as plain buttons.
  arrows->SetRange(-1, 1);
  connect(arrows, &TXPUpDown::OnChangingEx, this,
          [this, end](bool& allow, int, SpinDirection direction) {
            allow = false;
            Step(end, direction == SpinDirection::kUp ? +1 : -1);
          });
  edit->setReadOnly(true);
  QBoxLayout* row = Row({edit, arrows});
  row->setSpacing(0);
  return row;
}

// A step leaves at least two bars.
void TZoneStatDlg::Step(End end, int step) {
  const auto bars = data_.bars();
  // The zone is a part of `bars`, so the distance between their beginnings is the index of its
  // first bar.
  const auto zone = BarsInRange(bars, range_);
  auto first = zone.begin() - bars.begin();
  auto last = first + std::ssize(zone) - 1;
  (end == End::kStart ? first : last) += step;
  // Tested before range_ is touched, so a refused step changes nothing. From bars 10 to 12, moving
  // the start up gives 11 to 12; once more would give 12 to 12 and is refused.
  if (zone.empty() || first < 0 || last >= std::ssize(bars) || first >= last) return;
  // Both ends are set to times of real bars, even if the range first given lay between them.
  range_ = {bars[first].time, bars[last].time};
  FillStatistics();
}

void TZoneStatDlg::FillStatistics() {
  const auto stock = LoadedStock::Of(data_.stock());
  if (!stock) return;
  const auto bars = BarsInRange(data_.bars(), range_);
  const ZoneStatistics zone =
      ZoneStatistics::Of(bars, data_.stock(), data_.period().kind, data_.prices());
  setWindowTitle(Format("%s 区间统计", stock->name.name));
  start_->setText(ZoneTimeText(data_, range_.from));
  end_->setText(ZoneTimeText(data_, range_.to));
  count_->setText(Format("共%u个", bars.size()));
  for (size_t i = 0; i < figures_.size(); ++i) {
    const auto& [label, edit] = figures_[i];
    const auto text = kZoneFigures[i].text;
    edit->setText((zone.*text).trimmed());
    // The member pointer tells which figure this is. For futures the row holds the change in open
    // interest and is labelled so.
    if (text == &ZoneStatistics::amount) {
      label->setText(IsFuturesKind(stock->market.kind()) ? "仓差" : "成交额");
    } else if (text == &ZoneStatistics::turnover) {
      // Turnover is shown for stock exchanges only; the label and its field must be hidden
      // together.
      label->setVisible(stock->market.IsStockExchange());
      edit->setVisible(stock->market.IsStockExchange());
    }
  }
  // An empty range has no first or last bar to read, so the chart is told nothing and keeps what
  // it had.
  if (!bars.empty()) Send(chart_, ZoneChosen{{bars.front().time, bars.back().time}});
}

}  // namespace vexa
