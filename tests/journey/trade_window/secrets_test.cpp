#include <QDirIterator>
#include <QStringEncoder>

#include "journey/trade_window/trade_window_journey.h"
#include "support/shell/login_user.h"

namespace vexa {
namespace {

constexpr char kQuotePassword[] = "quoteWord71";
constexpr char kFirstPassword[] = "firstWord72";
constexpr char kMistypedPassword[] = "wrongWord73";
constexpr char kChangedPassword[] = "freshWord74";

bool HoldsPassword(const QByteArray& content) {
  const QByteArray lower = content.toLower();
  for (const QByteArray word :
       {kQuotePassword, kFirstPassword, kMistypedPassword, kChangedPassword}) {
    const QByteArray wide = QStringEncoder(QStringEncoder::Utf16LE)(QString(word));
    for (const QByteArray& form : {word, wide, word.toHex(), word.toBase64()}) {
      if (lower.contains(form.toLower())) return true;
    }
  }
  return false;
}

class SecretsJourney : public TradeWindowJourney {
 protected:
  void Enter(const char* password) {
    TypeText(password);
    PressKey(Qt::Key_Return);
  }

  void UseEveryPassword() {
    ASSERT_TRUE(terminal_.Start([](QDialog& window) {
      Find<QAbstractButton>(window, "CheckBox1").setChecked(true);
      TypeLogin(window, "tester", kQuotePassword);
      EXPECT_TRUE(WaitUntil([&] { return !window.isVisible(); }));
    }));
    terminal_.frame().showNormal();
    terminal_.frame().resize(1100, 780);
    ASSERT_TRUE(
        LogInThroughWindow(terminal_, TradeStage::kTrading, kTraderAccount, kFirstPassword));

    ClickOn("XPButtonCmdLock");
    Enter(kMistypedPassword);
    ASSERT_TRUE(session().locked());
    Enter(kFirstPassword);
    ASSERT_FALSE(session().locked());

    ChooseTradePage(terminal_, TradePage::kPassword);
    for (const auto& [edit, text] : {std::pair("XPEdit8", kFirstPassword),
                                     {"XPEdit9", kChangedPassword},
                                     {"XPEdit10", kChangedPassword}}) {
      ClickOn(edit);
      TypeText(text);
    }
    PressKey(Qt::Key_Return);
    ASSERT_TRUE(WaitUntil([&] { return !terminal_.prompts().shown().empty(); }));

    session().Close();
    ASSERT_TRUE(
        LogInThroughWindow(terminal_, TradeStage::kTrading, kTraderAccount, kChangedPassword));
    session().Close();
    terminal_.Quit();
  }
};

TEST_F(SecretsJourney, NoFileOfTheHomeAndNoOutputHoldsAPassword) {
  testing::internal::CaptureStdout();
  testing::internal::CaptureStderr();
  UseEveryPassword();
  const std::string output =
      testing::internal::GetCapturedStdout() + testing::internal::GetCapturedStderr();
  ASSERT_FALSE(HasFailure()) << output;
  EXPECT_FALSE(HoldsPassword(QByteArray::fromStdString(output))) << output;

  QStringList searched;
  QDirIterator files(QDir("../..").absolutePath(), QDir::Files | QDir::Hidden,
                     QDirIterator::Subdirectories);
  while (files.hasNext()) {
    QFile file(files.next());
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_FALSE(HoldsPassword(file.fileName().toUtf8() + file.readAll()))
        << file.fileName().toStdString();
    searched.append(file.fileName());
  }
  EXPECT_FALSE(searched.filter("VexaUser").filter(kTraderAccount).isEmpty());
}

}  // namespace
}  // namespace vexa
