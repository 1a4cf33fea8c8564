#include "dialogs/settings/chart_page.h"

#include "core/settings/shared_settings.h"
#include "dialogs/settings/detail_items_editor.h"
#include "platform/os/format.h"
#include "platform/os/messages.h"
#include "views/child_view.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

using namespace view_setting;

constexpr int kKLineWidthCount = 29;
constexpr int kTickWidthCount = 7;
constexpr size_t kLongestFormulaList = 255;
constexpr size_t kLongestFormulaName = 15;
// An empty value would bring the shipped list back.
constexpr GbkView kNoFormulas = ",";

constexpr std::pair<const char*, ChartCycle> kDefaultCycles[] = {
    {"日线", ChartCycle::kDay},          {"周线", ChartCycle::kWeek},
    {"月线", ChartCycle::kMonth},        {"季线", ChartCycle::kQuarter},
    {"1分钟", ChartCycle::kMinute1},     {"3分钟", ChartCycle::kMinute3},
    {"5分钟", ChartCycle::kMinute5},     {"15分钟", ChartCycle::kMinute15},
    {"30分钟", ChartCycle::kMinute30},   {"60分钟", ChartCycle::kMinute60},
    {"120分钟", ChartCycle::kMinute120}, {"240分钟", ChartCycle::kMinute240},
};
// All but the tick chart and the two of any length.
static_assert(std::size(kDefaultCycles) == kChartCycleCount - 3);

QStringList WidthNames(int count, int usual_index) {
  QStringList names;
  for (int width = 1; width <= count; ++width) names << Format("%2d", width);
  names.front() += "(最窄)";
  names[usual_index] += "(默认)";
  names.back() += "(最宽)";
  return names;
}

Gbk FormulaListOf(const TXPEdit& edit) { return Gbk(edit.text()).view().Left(kLongestFormulaList); }

std::vector<Gbk> FormulaNamesOf(const TXPEdit& edit) {
  const Gbk list = FormulaListOf(edit);
  std::vector<Gbk> names;
  for (GbkView name : list.view().Split(',')) {
    names.emplace_back(name.Left(kLongestFormulaName).Trimmed());
  }
  return names;
}

// An empty name is skipped.
QString ComplaintAbout(std::span<const Gbk> names, FormulaPane pane, const char* kind) {
  for (const Gbk& name : names) {
    if (name.empty()) continue;
    const FormulaDescriptor* formula = ZqCalc_GetIndexByName(name);
    if (!formula || formula->hidden) return Format("%s %s 不存在。  ", kind, name);
    if (formula->pane != pane) return Format("%s 不是%s。  ", name, kind);
  }
  return {};
}

void ApplyPanelZoom() {
  TChildView::CreateViewFonts();
  Send(FrameHandle(), ChartSettingChanged{ChartSetting::kPanelZoom});
}

}  // namespace

ChartPage::ChartPage() : OptionPage("Panel1"), detail_items_(new DetailItemsEditor) {
  AddField(detail_items_, std::bind_front(&DetailItemsEditor::Load, detail_items_),
           std::bind_front(&DetailItemsEditor::Save, detail_items_));
  kline_group_ = Named("GroupBox1", MakeKLineGroup());
  trend_group_ = Named("GroupBox2", MakeTrendGroup());
  SetContent(this, Column({MakeCommonOptions(), detail_items_, Row({kline_group_, trend_group_})}),
             0);
}

void ChartPage::LimitTo(ViewType type, STKPTR stock) {
  full_ = false;
  new_chart_defaults_->hide();
  if (type == ViewType::kTrend) kline_group_->hide();
  if (type == ViewType::kKLine) trend_group_->hide();
  detail_items_->LimitTo(stock);
}

QString ChartPage::Complaint() const {
  const QString broken_number = OptionPage::Complaint();
  if (!full_ || !broken_number.isEmpty()) return broken_number;
  const std::vector<Gbk> main = FormulaNamesOf(*main_formulas_);
  if (main.empty() || main.front().empty()) return "主图指标不能为空。  ";
  for (const QString& complaint : {
           ComplaintAbout(std::span(main).first(1), FormulaPane::kMainChart, "主图指标"),
           ComplaintAbout(std::span(main).subspan(1), FormulaPane::kOverlay, "主图叠加指标"),
           ComplaintAbout(FormulaNamesOf(*sub_formulas_), FormulaPane::kSubChart, "副图指标"),
       }) {
    if (!complaint.isEmpty()) return complaint;
  }
  return {};
}

QGridLayout* ChartPage::MakeCommonOptions() {
  constexpr Checked kInverted = Checked::kWhenClear;
  SpinEdit* zoom =
      InstantZoom("XPEditF4", "XPUpDownF1", kPanelZoom, ApplyPanelZoom, [this] { return full_; });
  return Form({
      {Property("XPCheckBox3", u"将信息窗口置于左侧", kPanelAtLeftProperty),
       Property("XPCheckBox10", u"按下回车键时在报价、走势、K线间循环", kEnterDoesNotCycleProperty,
                kInverted)},
      {Property("XPCheckBox7", u"成交明细由下至上显示", kTicksUpwardProperty),
       Property("XPCheckBox14", u"显示持仓线和委托线", kNoTradeLinesProperty, kInverted)},
      {Property("XPCheckBox2", u"显示10档行情", kNoTenLevelsProperty, kInverted),
       Row({u"买一卖一字体放大", zoom, u"号"})},
  });
}

QGroupBox* ChartPage::MakeKLineGroup() {
  TXPCheckBox* today_only =
      Flag("XPCheckBox1", u"分钟线只显示当日数据", setting::kTodayMinutesOnly);
  TXPCheckBox* splitter = Flag("XPCheckBox_ShowSplitter", u"显示今天/昨天分割线", kDaySplitter);
  TXPComboBox* width =
      Choice("XPComboBox3", WidthNames(kKLineWidthCount, kKLineZoom.fallback), kKLineZoom);
  new_chart_defaults_ = MakeNewChartDefaults();
  return Group(u"K 线图", Column({
                              Form({
                                  {AlsoAsProperty(today_only, kTodayMinutesOnlyCopy),
                                   Property("XPCheckBox6", u"不显示坐标", kNoAxisProperty)},
                                  {AlsoAsProperty(splitter, kDaySplitterCopy),
                                   Property("XPCheckBox4", u"坐标置于右侧", kAxisAtRightProperty)},
                                  {Announced(Flag("XPCheckBox8", u"空心 K 线", kHollowCandles),
                                             ChartSetting::kHollowCandles),
                                   Announced(Flag("XPCheckBox9", u"曲线平滑", kSmoothLines),
                                             ChartSetting::kSmoothLines)},
                              }),
                              new_chart_defaults_,
                              Row({u"K 线宽窄:", Announced(width, ChartSetting::kKLineZoom)}),
                          }));
}

QGroupBox* ChartPage::MakeTrendGroup() {
  constexpr Checked kInverted = Checked::kWhenClear;
  TXPComboBox* width =
      Choice("XPComboBox6", WidthNames(kTickWidthCount, kTickZoom.fallback), kTickZoom);
  return Group(
      u"走势图",
      Column({
          Property("XPCheckBox5", u"分时图以昨收/昨结为中线", kTrendNotCentredProperty, kInverted),
          Property("XPCheckBox11", u"闪电图中显示均线", kNoTickAverageProperty, kInverted),
          Property("XPCheckBox12", u"成交量线分红绿显示", kTintedVolumeProperty),
          Property("XPCheckBox13", u"持仓量线抬高显示", kInterestNotRaisedProperty, kInverted),
          Row({u"Tick图宽窄:", Announced(width, ChartSetting::kTickZoom)}),
      }));
}

QWidget* ChartPage::MakeNewChartDefaults() {
  BindFormulas(main_formulas_, kMainFormulas);
  BindFormulas(sub_formulas_, kSubFormulas);
  return Panel(Form({
      {u"默认主图指标:", main_formulas_},
      {u"默认副图指标:", sub_formulas_},
      {u"默认周期:", MakeCycleChoice()},
  }));
}

TXPComboBox* ChartPage::MakeCycleChoice() {
  TXPComboBox* box = MakeComboBox("XPComboBox1");
  for (const auto& [name, cycle] : kDefaultCycles) box->addItem(name, static_cast<int>(cycle));
  AddField(
      box,
      [box](bool system_only) {
        box->setCurrentIndex(std::max(box->findData(kDefaultCycle.Get(system_only)), 0));
      },
      [box] { return kDefaultCycle.Set(box->currentData().toInt()); });
  return box;
}

void ChartPage::BindFormulas(TXPEdit* edit, const TextSetting& formulas) {
  AddField(
      edit,
      [=](bool system_only) {
        const Gbk list = formulas.Get(system_only);
        edit->setText(list.view() == kNoFormulas ? QString() : list.ToQString());
      },
      [=] {
        const Gbk list = FormulaListOf(*edit);
        return formulas.Set(list.view().Trimmed().empty() ? kNoFormulas : list.view());
      });
}

TXPCheckBox* ChartPage::AlsoAsProperty(TXPCheckBox* box, uint32_t bit) {
  AddField(box, {}, [=] { return SaveProperties(bit, box->isChecked() ? bit : 0); });
  return box;
}

QWidget* ChartPage::Announced(QWidget* control, ChartSetting setting) {
  AfterSaving(control, [setting] { Post(FrameHandle(), ChartSettingChanged{setting}); });
  return control;
}

}  // namespace vexa
