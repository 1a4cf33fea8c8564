/*
 * Shows the text of one login stage above a confirm and a leave button. A table gives each stage
 * its captions, alignment and choice between columns and wrapped text, and ShowStage applies that
 * row. Confirming passes control to the session through ConfirmStage, while leaving runs the
 * callback given to the constructor. ShowStage takes only stages for which Shows is true.
 */
#include "tradewindow/login/notice_page.h"

#include "quote/news/link_text.h"
#include "tradewindow/frame/column_text.h"
#include "tradewindow/login/confirm_button.h"
#include "ui/layout/dialog.h"

namespace vexa {
namespace {

constexpr int kNoticeCharHeight = 15;
constexpr int kNoticeMargin = 4;
constexpr int kNoticeTextMargin = 10;

constexpr struct NoticeLook {
  TradeStage stage;
  bool has_columns;
  Qt::AlignmentFlag alignment;
  const char* confirm;
  const char* leave;
} kNoticeLooks[] = {
    {TradeStage::kInvestorText, false, Qt::AlignLeft, "确认", "退出"},
    {TradeStage::kBrokerNote, false, Qt::AlignLeft, "认可", "不认可"},
    {TradeStage::kNotices, false, Qt::AlignHCenter, "确认", "退出"},
    {TradeStage::kStatement, true, Qt::AlignLeft, "确认", "退出"},
};

// A stage that is not in the table yields the end pointer, not null, which is why Shows compares
// with std::end.
const NoticeLook* NoticeLookOf(TradeStage stage) {
  return std::ranges::find(kNoticeLooks, stage, &NoticeLook::stage);
}

}  // namespace

NoticePage::NoticePage(TradeSession& session, std::function<void()> leave)
    : SessionWatcher(session),
      text_(Make<LinkText>("XPRichEdit1")),
      columns_(new ColumnText(*text_->document(), kNoticeCharHeight)),
      confirm_(new ConfirmButton("XPButton19", [&session] { session.ConfirmStage(); })),
      leave_(MakeButton("XPButton18", u"退出", this, std::move(leave))) {
  setObjectName("Panel13");
  text_->document()->setDocumentMargin(kNoticeTextMargin);
  SetBackground(*this, Color::kButtonFace);
  SetContent(this, Column({Grow(text_), Row({Stretch(), confirm_, leave_, Stretch()})}),
             kNoticeMargin);
  setFocusProxy(text_);
}

bool NoticePage::Shows(TradeStage stage) { return NoticeLookOf(stage) != std::end(kNoticeLooks); }

void NoticePage::ShowStage(TradeStage stage, const QString& text) {
  // The lookup is dereferenced unchecked, so the stage must be one from the table.
  const NoticeLook& look = *NoticeLookOf(stage);
  text_->clear();
  columns_->setDocument(look.has_columns ? text_->document() : nullptr);
  text_->setFont(look.has_columns ? columns_->font() : Font(u"宋体", -kNoticeCharHeight).ToQFont());
  // Wrapped lines would break up the rows that columns depend on, so only plain texts wrap.
  text_->setLineWrapMode(look.has_columns ? QTextEdit::NoWrap : QTextEdit::WidgetWidth);
  // This is a copy of the document's option, so the new alignment takes effect only when it is set
  // back.
  QTextOption option = text_->document()->defaultTextOption();
  option.setAlignment(look.alignment);
  text_->document()->setDefaultTextOption(option);
  // The text goes in last, when columns, font, wrapping and alignment are already those of its
  // stage.
  text_->SetText(text);
  confirm_->setText(look.confirm);
  confirm_->BeginPage();
  leave_->setText(look.leave);
}

void NoticePage::OnSessionClosed(const QString&) { text_->clear(); }

}  // namespace vexa
