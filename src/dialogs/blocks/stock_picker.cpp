#include "dialogs/blocks/stock_picker.h"

#include <QKeyEvent>

#include "dialogs/blocks/block_tree.h"
#include "dialogs/blocks/stock_list_box.h"
#include "dialogs/search/smart_keyboard.h"
#include "marketdata/market/lookups.h"
#include "platform/gui/modal.h"

namespace vexa {
namespace {

constexpr QSize kPickerSize{574, 426};
constexpr int kPickerTreeWidth = 180;
constexpr int kPickerColumns = 4;

struct Option {
  const char* name;
  const char16_t* caption;
};

// A row of radio buttons that keeps `choice` at the position of the checked one.
template <typename Choice>
QWidget* OptionRow(const char* name, const char16_t* title, std::initializer_list<Option> options,
                   Choice& choice) {
  QBoxLayout* row = Row({title});
  for (int position = 0; const Option& option : options) {
    const auto value = static_cast<Choice>(position++);
    TXPRadioButton* button = MakeRadioButton(option.name, option.caption, value == choice);
    QObject::connect(button, &TXPRadioButton::toggled, [&choice, value](bool checked) {
      if (checked) choice = value;
    });
    row->insertWidget(position, button);
  }
  return Named(name, Panel(row));
}

}  // namespace

std::optional<PickedStock> TSelStockDlg::Pick(QWidget& owner, const PickerSetup& setup) {
  const ModalScope modal;
  PickedStock picked;
  if (RunModal(new TSelStockDlg(owner, setup, picked)) != Accepted) return std::nullopt;
  return picked;
}

TSelStockDlg::TSelStockDlg(QWidget& owner, const PickerSetup& setup, PickedStock& picked)
    : Dialog(&owner, "SelStockDlg", u"选择商品"),
      picked_(picked),
      tree_(new BlockTree(BlockTree::Purpose::kPicker)),
      list_(new StockListBox("ListBox1", kPickerColumns)) {
  SetLayout(Column({
                Grow(Row({Sized(tree_, kPickerTreeWidth), list_})),
                MakeOptions(setup.mode),
                OkCancelRow("Button1", "Button2", u"提示: 可以使用智能键盘"),
            }),
            kPickerSize);
  connect(tree_, &BlockTree::OnChange, this, &TSelStockDlg::FillList);
  connect(list_, &StockListBox::OnDblClick, this, &TSelStockDlg::accept);
  // The tree and the list would keep typed characters; the buttons pass them up.
  for (QWidget* typed_into : std::initializer_list<QWidget*>{tree_, list_, this}) {
    typed_into->installEventFilter(this);
  }
  tree_->SelectBlock(setup.block);
  if (setup.stock.IsValid()) tree_->SelectContractNode(setup.stock);
}

bool TSelStockDlg::eventFilter(QObject* watched, QEvent* event) {
  const auto* key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event) : nullptr;
  if (!key || !TSmartKB::StartsSearch(*key)) return Dialog::eventFilter(watched, event);
  StartSearch(key->text());
  return true;
}

QWidget* TSelStockDlg::MakeOptions(PickerMode mode) {
  if (mode == PickerMode::kKLineOverlay) {
    return OptionRow("Panel3", u"坐标:",
                     {{"RadioButton1", u"绝对坐标"}, {"RadioButton2", u"相对坐标"}},
                     picked_.relative_axis);
  }
  if (mode != PickerMode::kArbitrage) return nullptr;
  return Panel(Column({
      OptionRow("Panel2", u"数据项:",
                {{"RadioButton8", u"开盘价"},
                 {"RadioButton9", u"最高价"},
                 {"RadioButton10", u"最低价"},
                 {"RadioButton7", u"收盘价"}},
                picked_.price),
      OptionRow("Panel1", u"类型:",
                {{"RadioButton3", u"差价（D1 - D2）"},
                 {"RadioButton4", u"比价（D1 / D2）"},
                 {"XPRadioButton1", u"差价及比价"}},
                picked_.comparison),
  }));
}

void TSelStockDlg::FillList() {
  list_->SetStocks(StocksOf(tree_->SelectedBlock()));
  list_->setCurrentRow(0);
}

// Looked up only now, as a name table may have been replaced since the row was selected.
bool TSelStockDlg::Commit() {
  const std::vector<STKPTR> selected = list_->SelectedStocks();
  if (!selected.empty()) picked_.stock = selected.front();
  return !selected.empty();
}

void TSelStockDlg::StartSearch(const QString& typed) {
  connect(&TSmartKB::Open(*this, typed), &TSmartKB::Chosen, this, [this](const SmartHit& hit) {
    const IDS* record = std::get_if<IDS>(&hit);
    if (!record) return;
    picked_.stock = STKPTR::FromNameRecord(FindStockByCode(record->code, record->market));
    if (picked_.stock.IsValid()) QDialog::accept();
  });
}

}  // namespace vexa
