// A user at all the panels, from a seed, while the world goes on under every box.
#include <random>

#include <QRegularExpression>

#include "panel_fixture.h"

namespace vexa {
namespace {

class RandomPanels : public PanelRig {
 public:
  explicit RandomPanels(uint64_t seed)
      : PanelRig(TempHome::Content::kShipped, seed), random_(seed) {}

  void Run(int steps) {
    ASSERT_TRUE(LogIn());
    for (const auto& [code, price] : kMarkets) Market(code, price);
    for (const PanelKind kind :
         {PanelKind::kClassic, PanelKind::kVexa, PanelKind::kTriple, PanelKind::kLong}) {
      Dock(kind, kRebar);
    }
    ladder_ = &Float(PanelKind::kMouse, kRebar);
    OnBox([this](const Prompt& prompt) { return AnswerBox(prompt); });
    for (int step = 0; step < steps && !testing::Test::HasFailure(); ++step) {
      SCOPED_TRACE(testing::Message() << "step " << step);
      Step();
    }
    EXPECT_GT(orders_checked_, steps / 30);
  }

 private:
  static constexpr std::pair<const char*, double> kMarkets[] = {{kRebar, 3200}, {kMeal, 3000}};

  int Below(size_t count) { return static_cast<int>(random_() % count); }
  template <typename Items>
  auto OneOf(const Items& items) {
    return items[Below(std::size(items))];
  }

  void Step() {
    std::ignore = session().Unlock(kTraderPassword);
    Happen();
    clock().Advance(TimeToSee::kLength);
    TOrderPanel& panel = *OneOf(manager().panels());
    Edit(panel);
    EXPECT_THAT(TakeOrders(), testing::IsEmpty());
    if (Below(6) == 0) return MoveAnOrder();
    confirmed_.clear();
    PressAButton(panel);
    CheckOrders();
  }

  void Happen() {
    const auto [code, price] = OneOf(kMarkets);
    switch (Below(8)) {
      case 0:
        return Choose(code);
      case 1:
        return Book(code, price, Below(2) * price, 0);
      case 2:
        if (Below(3) == 0) session().Lock();
        return;
      case 3:
      case 4:
        if (!book().orders().empty()) broker().desk().Fill(OneOf(book().orders()).order_number, 1);
        return Settle();
      default:
        return Market(code, price + Below(9) - 4);
    }
  }

  void Edit(TOrderPanel& panel) {
    Find<QLineEdit>(panel, "XPEditVol").setText(QString::number(Below(6)));
    const QList<QAbstractButton*> choices =
        panel.findChildren<QAbstractButton*>(QRegularExpression("^XP(Radio|CheckBox3)"));
    if (!choices.isEmpty()) OneOf(choices)->click();
    if (auto* price = panel.findChild<QLineEdit*>("XPEditPrice")) {
      price->setText(OneOf(QStringList{"对手价", "挂单价", "市价", "最新价", "0", "3100"}));
    }
  }

  void PressAButton(TOrderPanel& panel) {
    if (&panel != ladder_) {
      return OneOf(panel.findChildren<QAbstractButton*>(
                       QRegularExpression("^XPButton(2|6|Buy|Sell|Close)$")))
          ->click();
    }
    LadderGrid& grid = LadderOf(panel);
    const LadderColumn columns[] = {kLadderBids, kLadderAsks, kLadderLongs, kLadderShorts};
    const double price = grid.model().current_price() + Below(9) - 4;
    DoubleClick(grid, LadderSpot(grid, OneOf(columns), price));
  }

  Answer AnswerBox(const Prompt& prompt) {
    for (int count = Below(4); count > 0; --count) Happen();
    if (Below(4) == 0) {
      confirmed_.clear();
      return Answer::kCancel;
    }
    // A warning may stand above it.
    if (prompt.caption == "下单提示") confirmed_ = prompt.text.split("\r\n").filter("价格: ")[0];
    if (session().locked()) confirmed_.clear();
    return prompt.buttons == PromptButtons::kYesNoCancel && Below(2) ? Answer::kNo
                                                                     : AgreeTo(prompt);
  }

  void CheckOrders() {
    const QStringList orders = TakeOrders();
    if (orders.isEmpty()) return;
    ++orders_checked_;
    // Code, direction, each leg's offset and volume, "价格:" and price.
    const QStringList words = confirmed_.split(QRegularExpression("[ ,，手\r]+"));
    const qsizetype price_at = words.indexOf("价格:") + 1;
    ASSERT_GT(price_at, 0) << "unconfirmed: " << orders[0].toStdString();
    const QString price = words[price_at] == "市价"
                              ? words[price_at]
                              : "@" + QString::number(words[price_at].toDouble());
    for (qsizetype i = 0; i < orders.size(); ++i) {
      const QStringList sent = orders[i].split(' ');
      const qsizetype leg = 2 + 2 * i;
      ASSERT_LT(leg, price_at - 1)
          << confirmed_.toStdString() << " became " << orders.join(", ").toStdString();
      EXPECT_EQ((QStringList{sent[0], sent[1], sent[2], sent[4]}),
                (QStringList{words[0], words[1], words[leg], price}));
      EXPECT_LE(sent[3].toInt(), words[leg + 1].toInt());
    }
  }

  void MoveAnOrder() {
    LadderGrid& grid = LadderOf(*ladder_);
    const int pending = grid.model().side(kBuy).pending_volume;
    const QPoint target = LadderSpot(grid, kLadderBuyOrders, grid.model().current_price() - 5);
    PressMouse(grid, grid.CellRect(kLadderBuyOrders, kLadderSummaryRow).Center());
    Happen();
    if (Below(2))
      broker().faults().Add<gateway::CancelOrder>({.mishap = BrokerMishap::kFillFirst, .lots = 1});
    ReleaseMouse(grid, target);
    int volume = 0;
    for (const QString& order : TakeOrders()) volume += order.section(' ', 3, 3).toInt();
    EXPECT_LE(volume, pending);
    broker().faults().Clear();
  }

  std::mt19937_64 random_;
  TOrderPanel* ladder_ = nullptr;
  // The question that the user has agreed to during this press.
  QString confirmed_;
  int orders_checked_ = 0;
};

TEST(RandomPanelUser, SendsOnlyWhatWasConfirmedAndEachLegOnce) {
  const QStringList ends = qEnvironmentVariable("VEXA_SEEDS", "1-2").split('-');
  for (int seed = ends.front().toInt(); seed <= ends.back().toInt() && !HasFailure(); ++seed) {
    SCOPED_TRACE(testing::Message() << "seed " << seed);
    RandomPanels(seed).Run(150);
  }
}

}  // namespace
}  // namespace vexa
