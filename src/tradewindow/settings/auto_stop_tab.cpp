#include "tradewindow/settings/auto_stop_tab.h"

#include "orderentry/panel_look.h"
#include "platform/os/format.h"
#include "ui/controls/edits/field_keyboard.h"
#include "ui/controls/edits/number_spin.h"

namespace vexa {
namespace {

// The long side, the short side, and room before the next product.
constexpr int kRowsOfProduct = 4;
constexpr int kProductColumnWidth = 110;
constexpr Color kArmedRowColor = Rgb(185, 218, 255);

const char* AutoStopSideName(size_t side) { return side == ProductDefaults::kLong ? "买" : "卖"; }

QString AutoStopRowText(GbkView code, const TradeProduct& product, size_t side) {
  const AutoStop& stop = product.defaults.auto_stops.at(side);
  if (product.is_option) {
    return Format(" %2s  %s  : 损% .2f%%    盈% .2f%%    浮%4u", code, AutoStopSideName(side),
                  stop.stop_loss_percent, stop.take_profit_percent, stop.trailing_ticks);
  }
  return Format(" %2s      %s  : 损%4u     盈%4u     浮%4u", code, AutoStopSideName(side),
                stop.stop_loss_ticks, stop.take_profit_ticks, stop.trailing_ticks);
}

bool TrailsWithoutStopLoss(const AutoStop& stop) {
  return stop.trailing_ticks != 0 && stop.stop_loss_ticks == 0 && stop.stop_loss_percent == 0;
}

SpinEdit* MakeDistanceSpin(const char* edit_name, const char* up_down_name) {
  return MakeNumberSpin(edit_name, up_down_name, 0, kLargestProductDefault);
}

void ShowDistance(SpinEdit& spin, double distance) {
  constexpr int kDigits = 10;
  spin.SetValue(static_cast<int>(std::min<double>(distance, kLargestProductDefault)));
  WriteInField(*spin.edit(), QString::number(distance, 'g', kDigits));
}

double TypedDistance(const SpinEdit& spin) { return Gbk(spin.edit()->text()).view().ToDouble(); }

}  // namespace

AutoStopTab::AutoStopTab(const AccountDialog& dialog)
    : TradeSettingsTab(dialog, "Panel20"),
      stop_loss_(MakeDistanceSpin("XPEdit20", "XPUpDown10")),
      take_profit_(MakeDistanceSpin("XPEdit22", "XPUpDown11")),
      trailing_(MakeDistanceSpin("XPEdit23", "XPUpDown12")) {
  for (QLabel* label : {product_, side_}) label->setFont(BoldPanelFont(Font().CharHeight()));
  SetContent(
      this,
      Column({Row({product_, side_}),
              Row({Named("Label17", MakeLabel(u"开仓后，以成交价调整")), stop_loss_, after_loss_,
                   take_profit_, after_profit_, trailing_, u"价位。"}),
              Row({MakeLabel(u"请先选择合约。数值填写完毕请按“修改”按钮。填 0 表示不使用此功能。",
                             kPanelInk),
                   Stretch(), MakeButton("XPButton37", u"修改", this, &AutoStopTab::Apply)}),
              Grow(list_)}));
  connect(list_, &TXPListBox::OnDrawItem2, this, &AutoStopTab::DrawRow);
  connect(list_, &QListWidget::itemSelectionChanged, this, &AutoStopTab::EditChosen);
  ShowChosen();
}

bool AutoStopTab::AcceptsTyped() const {
  if (!TradeSettingsTab::AcceptsTyped()) return false;
  const std::optional<AutoStop> stop = ChangedStop();
  if (!stop || !TrailsWithoutStopLoss(*stop)) return true;
  ShowError("浮动止损必须与止损配合使用，请填写止损数值。  ");
  return false;
}

bool AutoStopTab::StoreTyped() {
  KeepTyped();
  bool saved = true;
  for (const auto& [place, stop] : std::exchange(typed_, {})) {
    saved &= ChangeProduct(account()->contracts(), place.first, [&](ProductDefaults& defaults) {
      defaults.auto_stops.at(place.second) = stop;
    });
  }
  return saved;
}

void AutoStopTab::Apply() {
  if (!Chosen()) return ShowInformation("请先选择合约。  ");
  if (!AcceptsTyped()) return;
  const bool saved = StoreTyped();
  ShowRows();
  ShowChosen();
  ReportSave(saved);
}

void AutoStopTab::ResetAll() {
  if (!Agrees("删除所有品种的自动止损止盈设置，是否确认？  ", PromptIcon::kWarning)) return;
  const bool saved = ChangeAllProducts(account()->contracts(),
                                       [](ProductDefaults& defaults) { defaults.auto_stops = {}; });
  list_->clearSelection();
  ShowChosen();
  typed_.clear();
  ShowProducts();
  ReportSave(saved);
}

std::optional<AutoStopTab::Side> AutoStopTab::SideAt(int row) const {
  const size_t side = row % kRowsOfProduct;
  if (row < 0 || side > ProductDefaults::kShort || !account()) return std::nullopt;
  const Gbk& code = codes_.at(row / kRowsOfProduct);
  const TradeProduct* product = FindProduct(account()->contracts(), code);
  if (!product) return std::nullopt;
  Side found{code, *product, side};
  if (const auto typed = typed_.find({code, side}); typed != typed_.end()) {
    found.product.defaults.auto_stops.at(side) = typed->second;
  }
  return found;
}

AutoStopNumbers AutoStopTab::TypedNumbers() const {
  return {TypedDistance(*stop_loss_), TypedDistance(*take_profit_), TypedDistance(*trailing_)};
}

std::optional<AutoStop> AutoStopTab::ChangedStop() const {
  const std::optional<Side> edited = SideAt(edited_row_);
  if (!edited) return std::nullopt;
  const AutoStop typed = TypedNumbers().Limited(edited->product.is_option, edited->side);
  return typed == offered_ ? std::nullopt : std::optional(typed);
}

void AutoStopTab::KeepTyped() {
  const std::optional<AutoStop> stop = ChangedStop();
  if (!stop) return;
  const Side edited = *SideAt(edited_row_);
  offered_ = typed_[{edited.code, edited.side}] = *stop;
  ShowRows();
}

void AutoStopTab::ShowProducts() {
  if (!account()) return;
  std::vector<Gbk> codes = ListProductCodes(account()->contracts());
  if (codes != codes_) {
    KeepTyped();
    codes_ = std::move(codes);
    list_->clear();
    ShowChosen();
  }
  ShowRows();
}

void AutoStopTab::ShowRows() {
  QStringList texts;
  for (int row = 0; row < std::ssize(codes_) * kRowsOfProduct; ++row) {
    const std::optional<Side> side = SideAt(row);
    texts.append(side ? AutoStopRowText(side->code, side->product, side->side) : QString());
  }
  ShowSettingsRows(*list_, texts);
}

// Letters differ in width, so what follows the code has a column of its own.
void AutoStopTab::DrawRow(Canvas& canvas, int row, const Rect& rect, ItemState state) const {
  const std::optional<Side> side = SideAt(row);
  if (!side) return;
  const AutoStopNumbers stop = AutoStopNumbers::Of(side->product, side->side);
  const bool is_marked = state.selected && list_->hasFocus();
  if (state.selected && !is_marked) canvas.Fill(rect, Color::kButtonFace);
  if (!state.selected && (stop.stop_loss != 0 || stop.take_profit != 0)) {
    canvas.Fill(rect, kArmedRowColor);
  }
  const Color ink = is_marked ? Color::kHighlightText : Color::kBlack;
  const QString text = list_->Text(row);
  const qsizetype cut = text.indexOf(AutoStopSideName(side->side));
  const int column = rect.left + kProductColumnWidth;
  canvas.Text({rect.left, rect.top, column, rect.bottom}, ' ' + side->code.ToQString(), ink,
              kTextVCenter | kTextEllipsis);
  canvas.Text({column, rect.top, rect.right, rect.bottom}, text.mid(cut), ink,
              kTextVCenter | kTextEllipsis);
  if (is_marked) canvas.FocusFrame(rect);
}

void AutoStopTab::EditChosen() {
  if (!Chosen() || !LetsGoOfRow(*list_, edited_row_)) return;
  KeepTyped();
  // What was typed before any was chosen is for the first that is.
  const AutoStopNumbers unplaced = edited_row_ < 0 ? TypedNumbers() : AutoStopNumbers();
  ShowChosen();
  if (unplaced != AutoStopNumbers()) ShowNumbers(unplaced);
}

void AutoStopTab::ShowChosen() {
  const std::optional<Side> chosen = Chosen();
  edited_row_ = chosen ? ChosenSettingsRow(*list_) : -1;
  product_->setText(chosen ? chosen->code.ToQString() : "------");
  side_->setText(chosen ? AutoStopSideName(chosen->side) : "--");
  const bool is_long = chosen && chosen->side == ProductDefaults::kLong;
  SetTextColor(*side_, !chosen ? Color::kBlack : is_long ? Color::kRed : Color::kGreen);

  const bool by_percent = chosen && chosen->product.is_option;
  const char* unit = by_percent ? "％" : "价位";
  after_loss_->setText(Format("%s止损，调整", unit));
  after_profit_->setText(Format("%s止盈。浮动止损为", unit));
  for (const SpinEdit* distance : {stop_loss_, take_profit_}) {
    distance->edit()->SetNumberKind(by_percent ? NumberKind::kPercentage : NumberKind::kCount);
  }
  ShowNumbers(chosen ? AutoStopNumbers::Of(chosen->product, chosen->side) : AutoStopNumbers());
  offered_ = TypedNumbers().Limited(by_percent, chosen ? chosen->side : 0);
}

void AutoStopTab::ShowNumbers(const AutoStopNumbers& stop) {
  ShowDistance(*stop_loss_, stop.stop_loss);
  ShowDistance(*take_profit_, stop.take_profit);
  ShowDistance(*trailing_, stop.trailing);
}

}  // namespace vexa
