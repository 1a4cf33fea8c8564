#include "tradewindow/pages/query_page.h"

#include "platform/gui/print_job.h"
#include "platform/os/format.h"
#include "tradewindow/export_file.h"
#include "tradewindow/frame/column_text.h"
#include "tradewindow/pages/text_printing.h"
#include "ui/controls/edits/xp_memo.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "ui/layout/dialog.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

// By tab.
constexpr struct {
  const char* name;
  ReplyCode reply;
} kQuerySubjects[] = {{"资金状况", ReplyCode::kFunds},
                      {"结算单", ReplyCode::kStatement},
                      {"持仓明细", ReplyCode::kPositionDetail}};

constexpr char kQueryDateHint[] = "日期格式为YYYYMMDD，如20070801。";
constexpr int kLongestQueryDate = 15;
constexpr int kQueryFormWidth = 168;
constexpr int kQueryButtonWidth = 52;
constexpr int kQueryPageMargin = 4;

}  // namespace

QueryPage::QueryPage(TradeSession& session)
    : SessionWatcher(session),
      session_(session),
      tabs_(Make<TXPTabControl>("XPTabControl2")),
      date_(MakeCodeEdit("XPEdit3", kLongestQueryDate)),
      memo_(Make<TXPMemo>("XPMemo3")) {
  for (const auto& subject : kQuerySubjects) tabs_->AddTab(subject.name);
  memo_->setReadOnly(true);
  memo_->setFont((new ColumnText(*memo_->document(), Font().CharHeight()))->font());
  memo_->setLineWrapMode(QPlainTextEdit::NoWrap);
  status_->setAlignment(Qt::AlignTop);
  status_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Expanding);
  styles_ = Panel(Row({u"格式:", by_trade_, MakeRadioButton("XPRadioButton2", u"盯市")}));

  const auto button = [this](const char* name, QStringView caption, void (QueryPage::*action)()) {
    return Sized(MakeButton(name, caption, this, action), kQueryButtonWidth);
  };
  TXPButton* ask = button("XPButton27", u"查询", &QueryPage::Ask);
  ask->setDefault(true);
  QWidget* form = Panel(Column({Row({date_label_, kind_, Grow(date_)}), styles_,
                                Row({ask, button("XPButton36", u"打印", &QueryPage::Print),
                                     button("XPButton_Export", u"导出", &QueryPage::Export)}),
                                Grow(status_)}));
  SetContent(tabs_, Named("Panel17", Panel(Row({Sized(form, kQueryFormWidth), Grow(memo_)}))),
             kQueryPageMargin);
  SetContent(this, Column({Grow(tabs_)}), kQueryPageMargin);
  setFocusProxy(ask);

  connect(tabs_, &TXPTabControl::OnChange, this, &QueryPage::PrepareTab);
  connect(kind_, &TXPComboBox::OnChange, this, [this] {
    date_->setText({});
    ShowHint();
  });
}

QueryPage::Subject QueryPage::subject() const { return static_cast<Subject>(tabs_->TabIndex()); }

void QueryPage::PrepareTab() {
  ShowResult({});
  date_label_->setVisible(subject() == kFunds);
  date_->setVisible(subject() != kPositionDetail);
  date_->setText(subject() == kFunds ? QString::number(session_.gateway().TradeGetTradingDay())
                                     : QString());
  kind_->setVisible(subject() == kStatement);
  kind_->setCurrentIndex(0);
  styles_->setVisible(subject() == kStatement);
  by_trade_->setChecked(true);
  ShowHint();
}

void QueryPage::ShowHint() {
  QString hint = subject() == kPositionDetail ? "" : kQueryDateHint;
  if (subject() == kStatement) {
    hint = AsksForMonth() ? QString("月份格式为YYYYMM，如200708。不填月份则查询当月。")
                          : hint + "不填日期则查询当日。";
  }
  ShowStatus(hint, Color::kBlue);
}

void QueryPage::ShowStatus(const QString& text, Color color) {
  SetTextColor(*status_, color);
  status_->setText(text);
}

void QueryPage::ShowResult(const Gbk& text) {
  result_ = text;
  memo_->setPlainText(text.ToQString());
}

void QueryPage::Ask() {
  if (!session_.AccountForOrders()) return;
  ShowResult({});
  const char* name = kQuerySubjects[subject()].name;
  const TradeResult result = Send();
  result == TradeResult::kOk
      ? ShowStatus(Format("正在查询%s...", name), Color::kBlue)
      : ShowStatus(Format("查询%s失败 (%i) ", name, CodeOf(result)), Color::kRed);
}

TradeResult QueryPage::Send() const {
  TradeGateway& gateway = session_.gateway();
  const Gbk date(date_->text());
  const QueryTerms terms = {.wait = false, .tag = CodeOf(QueryTag::kQueryPage)};
  if (subject() == kFunds) return gateway.TradeQueryAccount(date, terms);
  if (subject() == kPositionDetail) return gateway.TradeQueryPositionDetail();
  return gateway.TradeQuerySettlement(
      {date, AsksForMonth() ? StatementKind::kMonth : StatementKind::kDay,
       by_trade_->isChecked() ? StatementStyle::kTradeByTrade : StatementStyle::kMarkToMarket},
      terms);
}

void QueryPage::OnQueryReply(const TradeReply& reply) {
  const bool margin_centre_failed =
      reply.code == ReplyCode::kMarginCentre && reply.failed && subject() == kStatement;
  if (reply.code != kQuerySubjects[subject()].reply && !margin_centre_failed) return;
  // The session asks for the funds by itself, too; their figures come ahead of their text.
  if (reply.code == ReplyCode::kFunds && !Answers(reply, QueryTag::kQueryPage)) return;
  if (reply.failed) return ShowStatus(reply.text.ToQString(), Color::kRed);
  if (reply.As<CurrencyFunds>()) return;
  ShowResult(reply.text);
  if (subject() == kStatement) date_->setText({});
  ShowHint();
}

void QueryPage::Print() {
  const QStringList lines = memo_->toPlainText().split(u'\n');
  const ModalScope modal;
  std::unique_ptr<PrintJob> job = PrintJob::Ask(this);
  if (!job) return;
  PrintJob::Start(std::move(job), [lines](PrintJob& job) {
    if (!PrintTextLines(job, lines)) ShowError("资源不足，无法打印。  ");
  });
}

void QueryPage::Export() { ExportToChosenFile(*this, "Text Files(*.txt)", ".txt", result_); }

void QueryPage::OnSessionClosed(const QString&) {
  tabs_->SetTabIndex(kFunds);
  ShowResult({});
}

}  // namespace vexa
