/*
 * Lets the user edit the stops of one position in a table and saves them on OK. The sheet holds
 * the values and the view edits them, so an open editor has to be taken over before the sheet is
 * changed or saved. The sheet reports back through Follow, also when the position has gone.
 * Refused input is warned of from a posted task, and Commit waits until no such warning is due.
 * Prompts run an event loop in which the dialog may die, hence the QPointer checks after them.
 */
#include "orderentry/dialogs/stop_order_dialog.h"

#include "orderentry/dialogs/stop_sheet_view.h"
#include "orderentry/panel_look.h"
#include "platform/os/format.h"
#include "platform/os/unasked.h"
#include "tradesession/book/trade_texts.h"

namespace vexa {
namespace {

constexpr QSize kStopDialogSize(434, 373);
constexpr Color kStopNoteInk = Rgb(92, 92, 92);

constexpr const char16_t* kStopNotes[] = {
    u"直接点击“数量”、“止损价”、“浮动止损”、“止盈价”及“有效期”进行修改。"
    u"如不填价格则表示不使用该功能；",
    u"本窗口打开期间，该持仓的止损止盈暂停监控，不会触发；",
    u"“止损止盈”由本软件在用户本机实现，如遇网络断线或软件被关闭则失效；"
    u"开盘前请确认止损设置，以免跳空开盘导致损失；",
    u"“止损止盈”不保证能以指定价成交；",
    u"在“参数设置”界面中可设置该合约的“自动止损止盈”。",
};

QWidget* MakeStopNotes() {
  QGridLayout* grid = Grid({{Column({u"说明:"}), {}, Stretch()}});
  grid->setVerticalSpacing(kLabelSpacing);
  // The number and its note share a row, so the counter moves on only with the second widget: row
  // 0 shows "1.".
  for (int row = 0; const char16_t* note : kStopNotes) {
    grid->addWidget(MakeLabel(Format("%i.", row + 1)), row, 1, Qt::AlignTop);
    grid->addWidget(MakeNote(note), row++, 2);
  }
  QWidget* notes = Panel(grid);
  SetTextColor(*notes, kStopNoteInk);
  return notes;
}

// A click on it must not first ask for the value of an open editor, which may be refused.
TXPButton* KeepingTheEditor(TXPButton* button) {
  // With Qt::TabFocus a click leaves the focus where it is, while the Tab key still reaches the
  // button.
  button->setFocusPolicy(Qt::TabFocus);
  return button;
}

QLabel* MakePositionCaption(const PositionKey& key) {
  QLabel* caption = MakeLabel(Format("为 %s （%s,%s）设置止损止盈。", key.instrument_id,
                                     TradeDirectionName(OpeningDirection(key.direction)),
                                     HedgeFlagName(key.hedge)));
  caption->setFont(BoldPanelFont(Font().CharHeight()));
  return Named("Label1", caption);
}

}  // namespace

// The account is dereferenced at once, so there must be one when the dialog is made.
TSetStopOrderDlg::TSetStopOrderDlg(QWidget* owner, TradeSession& session,
                                   const PositionKey& position)
    : AccountDialog(owner, session, "SetStopOrderDlg", u"止损止盈设置"),
      sheet_(*account(), position, std::bind_front(&TSetStopOrderDlg::Follow, this)),
      view_(new StopSheetView(sheet_)),
      stops_(Panel(Column({
          Grow(view_),
          Row({u"单位数量:", MakeUnitButton("XPRadioButton1", u"自动", StopUnit::kAutomatic),
               MakeUnitButton("XPRadioButton2", u"1 手", StopUnit::kOneLot),
               MakeUnitButton("XPRadioButton3", u"默认手数", StopUnit::kDefaultLots), Stretch(),
               KeepingTheEditor(
                   MakeButton("XPButton1", u"全部删除", this, &TSetStopOrderDlg::DeleteAll))}),
      }))) {
  setWindowFlag(Qt::WindowStaysOnTopHint);
  QWidget* help = MakeHelpLink("Label9", "StopOrderHelpURL", u"使用此功能前，请先");
  SetContent(this,
             Column({
                 MakePositionCaption(position),
                 Grow(stops_),
                 Separator(),
                 MakeStopNotes(),
                 Row({help, Stretch(), save_, KeepingTheEditor(MakeCancelButton("XPButton2"))}),
             }));
  setFixedSize(kStopDialogSize);
  // A press may take the value over twice before the user has heard of it.
  connect(view_, &StopSheetView::Refused, this, [this](const QString& reason) {
    // Further refusals are dropped while one warning is queued.
    if (warnings_due_ == 0) WarnLater(reason);
  });
}

// The view must not hand an edit to a sheet that has gone.
TSetStopOrderDlg::~TSetStopOrderDlg() { view_->CloseEditor(); }

// Runs for OK and Cancel alike. The warnings and the sheet are closed down before the base class
// finishes the dialog.
void TSetStopOrderDlg::done(int result) {
  warnings_.Close();
  sheet_.End();
  AccountDialog::done(result);
}

void TSetStopOrderDlg::showEvent(QShowEvent* event) {
  AccountDialog::showEvent(event);
  // A spontaneous event comes from the window system, as when the window is restored, and leaves
  // the editor alone. Otherwise a suspended editor is resumed, and only if there is none does the
  // first row's stop-loss open.
  if (event->spontaneous() || view_->ResumeEditor()) return;
  view_->OpenEditor(0, StopColumn::kStopLoss);
}

TXPRadioButton* TSetStopOrderDlg::MakeUnitButton(const char* name, QStringView caption,
                                                 StopUnit unit) {
  TXPRadioButton* button = MakeRadioButton(name, caption, unit == StopUnit::kAutomatic);
  connect(button, &TXPRadioButton::OnClick, this, [this, unit] { ChooseUnit(unit); });
  // Kept by unit, so that ChooseUnit can put the mark back.
  units_[CodeOf(unit)] = button;
  return button;
}

// New rows would take the editor away in which a refused price is still to be mended.
void TSetStopOrderDlg::ChooseUnit(StopUnit unit) {
  if (unit == sheet_.unit()) return;
  // The click has already moved the mark, so a refusal returns it to the unit that the sheet still
  // has.
  if (!view_->TakeOverEdit()) return units_[CodeOf(sheet_.unit())]->setChecked(true);
  sheet_.SetUnit(unit);
  view_->ShowRows();
}

// Once the position has gone the dialog stays all the same, for the keys that are still meant for
// it.
void TSetStopOrderDlg::Follow(const QString& remark) {
  if (sheet_.HasPosition()) {
    view_->FollowRows();
  } else {
    view_->LeaveEditor();
    stops_->setEnabled(false);
    save_->setEnabled(false);
  }
  if (remark.isEmpty()) return;
  // The task captures the text alone and not the dialog, so it can run after the dialog has
  // closed.
  PostTask([remark] { ShowUnasked(remark, "警告", PromptIcon::kWarning); });
}

// No is the default button, so a stray Enter deletes nothing.
void TSetStopOrderDlg::DeleteAll() {
  const QPointer<QWidget> alive(this);
  constexpr int kNoButton = 1;
  const Prompt question{"删除所有的止损止盈设置？  ", "确认", PromptIcon::kQuestion,
                        PromptButtons::kYesNo, kNoButton};
  if (ShowPrompt(question) != Answer::kYes || !alive) return;
  sheet_.Clear();
  view_->ShowRows();
}

// A change of focus may not run the event loop.
void TSetStopOrderDlg::WarnLater(const QString& text) {
  // Counted from the moment of posting, so that Commit can tell that the user has yet to hear of
  // it.
  ++warnings_due_;
  PostTask(warnings_.handle(), [this, text] {
    // Lowered before the prompt, since the dialog may be gone after it, and a refusal that comes
    // while the prompt is open can then queue its own warning.
    --warnings_due_;
    const QPointer<QWidget> alive(this);
    ShowWarning(text);
    if (alive && isVisible()) view_->ReturnToEditor();
  });
}

// True only if the user accepts a stop that will not fire today. Cancel is the default and opens
// the row's validity for a change. The account may go while the prompt is open, and then nothing
// more is done.
bool TSetStopOrderDlg::ConfirmStopThatCannotFire(size_t row) {
  const QPointer<QWidget> alive(this);
  constexpr int kCancelButton = 1;
  const Answer answer =
      ShowPrompt({"该合约在本交易日内不再交易，当日有效的止损止盈不会触发。  \r\n"
                  "如需修改有效期，请点击“取消”。  ",
                  "提示", PromptIcon::kWarning, PromptButtons::kOkCancel, kCancelButton});
  if (!alive || !account()) return false;
  if (answer != Answer::kOk) view_->OpenEditor(static_cast<int>(row), StopColumn::kValidity);
  return answer == Answer::kOk;
}

// The editor is suspended, not closed, so that showEvent can resume it when the dialog returns.
void TSetStopOrderDlg::PutAside() {
  view_->SuspendEditor();
  sheet_.Pause();
}

bool TSetStopOrderDlg::MayGoOn() {
  // Undoes the Pause of PutAside. Without a position there is nothing left to set stops for, and
  // the answer is false.
  sheet_.Resume();
  return sheet_.HasPosition();
}

// Nothing is saved before the user has heard of what was refused.
bool TSetStopOrderDlg::Commit() {
  // The open cell is taken over first, as the checks and Save look only at the sheet. This may
  // itself queue a warning, so the count is read after it.
  if (!view_->TakeOverEdit() || !account() || warnings_due_ > 0) return false;
  const std::optional<size_t> row = sheet_.RowThatCannotFire();
  if (row && !ConfirmStopThatCannotFire(*row)) return false;
  const std::optional<QString> refusal = sheet_.Save();
  // No text means that the sheet was saved. With one the dialog stays open, and if a row lacks its
  // stop-loss the editor opens there after the warning.
  if (!refusal) return true;
  const QPointer<QWidget> alive(this);
  ShowWarning(*refusal);
  const std::optional<size_t> lacking = alive ? sheet_.RowWithoutStopLoss() : std::nullopt;
  if (lacking) view_->OpenEditor(static_cast<int>(*lacking), StopColumn::kStopLoss);
  return false;
}

}  // namespace vexa
