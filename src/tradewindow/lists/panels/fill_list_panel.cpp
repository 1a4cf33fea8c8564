#include "tradewindow/lists/panels/fill_list_panel.h"

namespace vexa {

FillListPanel::FillListPanel(ListContext& context)
    : ListPanel("Panel14", context, TradeListId::kFills,
                new TradeListView("XPListView2", new FillRows(context.desk.session()))) {
  constexpr int kGap = 4;
  status_->setIndent(2 * kGap);
  status_->setFixedHeight(TradeListView::kRowHeight);
  status_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
  SetContent(
      this,
      BarAndList({Gap(kGap), single_, Gap(kGap),
                  MakeModeButton("XPRadioButton4", u"按委托汇总", FillMode::kByOrder), Gap(kGap),
                  MakeModeButton("XPRadioButton5", u"按合约汇总", FillMode::kByContract)},
                 "XPButton49", status_),
      0);
  single_->setChecked(true);
  status_->hide();
  connect(&list(), &TradeListView::RowChosen, this,
          [this](int row) { ChooseContract(rows().ContractAt(row)); });
}

TXPRadioButton* FillListPanel::MakeModeButton(const char* name, QStringView caption,
                                              FillMode mode) {
  TXPRadioButton* button = MakeRadioButton(name, caption);
  connect(button, &TXPRadioButton::OnClick, this, [this, mode] { rows().SetMode(mode); });
  return button;
}

void FillListPanel::ShowStatus(const QString& text, Color color) {
  status_->setText(text);
  SetTextColor(*status_, color);
  status_->setVisible(!text.isEmpty());
}

void FillListPanel::OnAccountOpened() {
  single_->setChecked(true);
  ShowStatus({});
}

void FillListPanel::OnListAsked(TradeList list) {
  if (list == TradeList::kFills) ShowStatus("正在查询当日成交...");
}

void FillListPanel::OnListReplaced(TradeList list) {
  if (list == TradeList::kFills) ShowStatus({});
}

void FillListPanel::OnListFailed(TradeList list, const QString& text, bool) {
  if (list == TradeList::kFills) ShowStatus(text, Color::kRed);
}

}  // namespace vexa
