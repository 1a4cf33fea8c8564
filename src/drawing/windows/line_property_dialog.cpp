#include "drawing/windows/line_property_dialog.h"

#include <cmath>

#include "drawing/windows/pen_controls.h"
#include "platform/os/format.h"
#include "ui/controls/edits/date_time_picker.h"
#include "ui/controls/tabs/xp_tab_control.h"

namespace vexa {
namespace {

constexpr QSize kLinePropertySize(390, 0);
constexpr int kPenFieldWidth = 150;

template <typename Control>
Control* NumberedControl(const char* stem, size_t number, Control* control) {
  control->setObjectName(stem + QString::number(number));
  return control;
}

}  // namespace

PackedDateTime TLinePropertyDlg::AnchorRow::Stamp() const {
  const QDate day = date->date();
  return {day.year(), day.month(), day.day(), time->time().hour(), time->time().minute()};
}

TLinePropertyDlg::TLinePropertyDlg(QWidget* owner, const CLineContext& context, TLine& line,
                                   std::vector<AnchorEdit>& edits)
    : Dialog(owner, "LinePropertyDlg", u"自画线属性"),
      line_(line),
      edits_(edits),
      price_factor_(context.price_factor),
      color_(Sized(new LineColorPanel(line.color), kPenFieldWidth, kFieldHeight)),
      width_(Sized(MakePenWidthList("XPComboBox_Width", line.pen_width), kPenFieldWidth)),
      style_(Sized(MakePenStyleList("XPComboBox_Style", line.pen_style), kPenFieldWidth)) {
  const int decimals = context.decimals;
  auto* tabs = Make<TXPPageControl>("XPTabControl1");
  tabs->addTab(Page(Column({MakeAnchorRow(0, decimals), MakeAnchorRow(1, decimals),
                            MakeAnchorRow(2, decimals)})),
               "端点设置");
  tabs->addTab(
      Page(Column({Row({u"颜色", color_}), Row({u"粗细", width_}), Row({u"线型", style_})})),
      "画线风格");
  SetLayout(Column({tabs, OkCancelRow("Button1", "Button2")}), kLinePropertySize);
}

QWidget* TLinePropertyDlg::MakeAnchorRow(size_t index, int decimals) {
  using Kind = TDateTimePicker::Kind;
  AnchorRow row{NumberedControl("Date", index + 1, new TDateTimePicker(Kind::kDate)),
                NumberedControl("Time", index + 1, new TDateTimePicker(Kind::kTime)),
                NumberedControl("Price", index + 1, new TXPEdit)};
  row.price->setInputMethodHints(Qt::ImhFormattedNumbersOnly);
  const bool used = index < line_.anchors.size();
  const auto& [stamp, price] = line_.anchors[used ? index : 0];
  row.date->setDate({stamp.year(), stamp.month(), stamp.day()});
  row.time->setTime({stamp.hour(), stamp.minute()});
  if (used) {
    row.shown_stamp = row.Stamp();
    row.shown_price = Format("%.*f", decimals, price * price_factor_);
    row.price->setText(row.shown_price);
    rows_.push_back(row);
  }
  QWidget* group =
      Group(Format("端点%d坐标", index + 1),
            Row({row.date, u"时间:", row.time, line_.pane == 0 ? u"价格:" : u"数值:", row.price}));
  group->setEnabled(used);
  return group;
}

bool TLinePropertyDlg::Commit() {
  line_.color = color_->BackColor();
  if (width_->currentIndex() >= 0) line_.pen_width = width_->currentIndex() + 1;
  if (style_->currentIndex() >= 0) line_.pen_style = style_->currentIndex();
  for (const AnchorRow& row : rows_) {
    AnchorEdit& edit = edits_.emplace_back();
    if (row.Stamp() != row.shown_stamp) edit.stamp = row.Stamp();
    bool is_number = false;
    const double price = row.price->text().toDouble(&is_number);
    if (is_number && std::isfinite(price) && row.price->text() != row.shown_price) {
      edit.price = price / price_factor_;
    }
  }
  return true;
}

}  // namespace vexa
