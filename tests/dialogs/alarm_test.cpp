/*
 * Feeds quotes straight into TAlarm and checks which alarms fire, what they play and what
 * ALARM.SET keeps of them. A test arms an alarm with Alarm, sends a quote with Trade and reads the
 * result from alarms(), the Fired signal or the list of played sounds. Sounds end later than the
 * trade that starts them, so the tests wait for them and share the list under a mutex. Tests that
 * change the name table go through StartWith and then have the engine look its instruments up
 * again.
 */
#include "dialogs/alarms/alarm.h"

#include <gmock/gmock.h>

#include "core/no_value.h"
#include "core/process_values.h"
#include "platform/os/files/file.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"
#include "support/platform/allocations.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

class Alarms : public testing::Test {
 protected:
  static AlarmData Alarm(GbkView code, AlarmCondition condition, float limit) {
    AlarmData alarm = AlarmData::On(TestStore::Stock(code));
    alarm.limits[condition] = limit;
    return alarm;
  }

  // Limits on volume, amount and open interest are measured against the fixed figures here. The
  // price is rounded, because a product such as 3500.1 times the divisor may land just below the
  // whole number and truncation would lose a step.
  void Trade(GbkView code, double price) {
    QuoteRecord quote;
    quote.last = std::lround(price * TestStore::Record(code).divisor);
    quote.last_volume = 10;
    quote.volume = 500;
    quote.open_interest = 9000;
    quote.amount = 1e6;
    engine_.CheckQuote(TestStore::Stock(code), quote);
  }

  // The engine is not told of the new tables. Its alarms keep their old positions until the test
  // calls FindStocksAgain or LoadAlarms.
  void StartWith(const std::vector<TestMarket>& markets) {
    store_.Unload();
    WriteMarkets(markets);
    store_.Reload();
  }

  QStringList Played() {
    const std::scoped_lock lock(mutex_);
    return played_;
  }

  TestStore store_;
  std::mutex mutex_;
  QStringList played_;
  // Declared last so that it is destroyed first: its callback uses the mutex and the list above.
  TAlarm engine_{[this](const Path& sound, std::stop_token) {
    const std::scoped_lock lock(mutex_);
    played_ << sound.FileName();
  }};
};

TEST_F(Alarms, EachLimitIsReachedByItsOwnFigure) {
  // The value fired is a bit mask with one bit for each condition. A price equal to its limit
  // counts, although the limit is a float: 3500.1f is about 3500.100098, above the price 3500.1,
  // and 3500.2f is about 3500.199951, below 3500.2, so a bare comparison would miss both. A price
  // of 0 does not reach a lower limit of 1.
  const struct {
    GbkView code;
    AlarmCondition condition;
    float limit;
    double price;
    uint32_t fired;
  } kCases[] = {
      {"600000", kUpperPrice, 3500.1f, 3500.1, 0x01},
      {"600000", kUpperPrice, 3500.1f, 3500.09, 0},
      {"600000", kLowerPrice, 3500.2f, 3500.2, 0x02},
      {"600000", kLowerPrice, 3500.2f, 3500.21, 0},
      {"600000", kLowerPrice, 1, 0, 0},
      {"010101", kTickVolume, 10, 1, 0x10},
      {"600000", kTickVolume, 0.1f, 1, 0x10},
      {"600000", kTickVolume, 0.2f, 1, 0},
      {"600000", kDayVolume, 5, 1, 0x20},
      {"010101", kDayVolume, 500, 1, 0x20},
      {"010101", kDayVolume, 501, 1, 0},
      {"010101", kAmountOrInterest, 9001, 1, 0},
      {"600000", kAmountOrInterest, 9001, 1, 0x40},
  };
  // With this unit the trade's volume of 10 counts as 0.1 and the day's 500 as 5, while 010101 is
  // still compared with 10 and 500.
  const_cast<IDS&>(TestStore::Record("600000")).volume_unit = 100;
  for (const auto& [code, condition, limit, price, fired] : kCases) {
    engine_.Clear();
    engine_.AddAlarm(Alarm(code, condition, limit));
    Trade(code, price);
    EXPECT_EQ(engine_.alarms()[0].fired, fired) << condition << ' ' << limit << ' ' << price;
  }
  // Without a price there is none to have fallen.
  engine_.AddAlarm(Alarm("010101", kLowerPrice, 3000));
  engine_.CheckQuote(TestStore::Stock("010101"), {.last = kNoValue});
  // The last case's alarm is still first in the list, hence back().
  EXPECT_EQ(engine_.alarms().back().fired, 0u);
}

TEST_F(Alarms, FireOnceUntilArmedAgain) {
  int hits = 0;
  QObject::connect(&engine_, &TAlarm::Fired, [&] { ++hits; });
  engine_.AddAlarm(Alarm("010101", kUpperPrice, 100));
  Trade("010102", 200);
  // A quote that fires nothing must not touch the heap.
  EXPECT_EQ(CountAllocations([this] { Trade("010101", 99); }), 0u);
  Trade("010101", 100);
  Trade("010101", 101);
  EXPECT_EQ(hits, 1);
  engine_.FindStocksAgain();
  Trade("010101", 101);
  EXPECT_EQ(hits, 1) << "new names are no new day";

  engine_.RearmAll();
  Trade("010101", 101);
  EXPECT_EQ(hits, 2);
}

TEST_F(Alarms, LookOnlyAtWhatIsTraded) {
  // Hours run on past 24 within a trading day: 33:00 on the 13th is 9:00 on the 14th. The night
  // session of 030101 thus ends at 23:00 inclusive, is shut at 24:00 and open again at 33:00.
  const struct {
    GbkView code;
    DateTimeFields clock;
    bool fires;
  } kCases[] = {
      {"030101", {2026, 10, 13, 22, 59}, true},
      {"030101", {2026, 10, 13, 23, 0}, true},  // The last trade.
      {"030101", {2026, 10, 13, 24, 0}, false},
      {"030101", {2026, 10, 13, 33, 0}, true},
      {"600000", {2026, 10, 14, 0, 0}, false},
      {"600000", {2026, 10, 14, 10, 0}, true},
      {"600000", {2026, 10, 14, 15, 0}, true},
      {"600000", {2026, 10, 14, 18, 0}, false},
  };
  for (const auto& [code, clock, fires] : kCases) {
    engine_.Clear();
    engine_.AddAlarm(Alarm(code, kUpperPrice, 100));
    SetMarketClock(TestStore::Stock(code), clock);
    Trade(code, 200);
    EXPECT_EQ(engine_.alarms()[0].IsArmed(), !fires)
        << code.bytes() << " at " << clock.MinuteOfDay();
  }
}

TEST_F(Alarms, SoundsTakeTurnsThreeTimesAndTheBeepIsNeverOff) {
  // An empty file will do, since the callback just notes the name.
  WriteText("own.wav", "");
  AlarmData with_sound = Alarm("010101", kUpperPrice, 1);
  with_sound.sound = "own.wav";
  for (const AlarmData& alarm :
       {Alarm("010101", kUpperPrice, 1), with_sound, Alarm("010101", kUpperPrice, 2)}) {
    engine_.AddAlarm(alarm);
  }
  // One trade fires all three alarms. The two without a sound of their own share a single
  // alarm.wav, so a pass has three sounds and three passes make nine.
  Trade("010101", 5);
  const QStringList pass = {"own.wav", "BEP", "alarm.wav"};
  // All nine must be over before the sound is switched off, or the switch could cut into these
  // passes.
  ASSERT_TRUE(WaitUntil([&] { return Played().size() == 9; }));

  engine_.set_sound_on(false);
  engine_.RearmAll();
  Trade("010101", 5);
  ASSERT_TRUE(WaitUntil([&] { return Played().size() == 12; }));
  EXPECT_EQ(Played(), pass + pass + pass + QStringList(3, "BEP"));
}

TEST_F(Alarms, AFileOfALaterVersionIsKept) {
  ScriptedPrompts prompts;
  WriteText(UserFolder() + "ALARM.SET", "VXAS05 and more");
  engine_.LoadAlarms();
  DrainEvents();
  EXPECT_EQ(prompts.TakeTexts().size(), 1);
  engine_.AddAlarm(Alarm("010101", kLowerPrice, 100));
  ASSERT_TRUE(engine_.SaveAlarms());
  EXPECT_EQ(ReadText(UserFolder() + "ALARM.SET.bad1"), "VXAS05 and more");
}

TEST_F(Alarms, TheFileHoldsFolderCodeLimitsAndSound) {
  Bytes file =
      Hex("56 58 41 53 30 34 02000000"
          "53 48 46 45 0000000000 30 31 30 31 30 31 0000000000000000000000000000000000"
          "0000c07f 0000c842 0000c07f 0000c07f 0000c07f");
  // Copied before the resize, so the old entry ends after its limits. Decoding it and encoding it
  // again must give the new, padded form.
  const Bytes old_file = [old = file]() mutable { return old[5] = '3', old; }();
  file.resize(10 + 312);
  engine_.set_sound_on(false);
  engine_.AddAlarm(Alarm("010101", kLowerPrice, 100));
  ASSERT_TRUE(engine_.SaveAlarms());
  EXPECT_EQ(ReadBytes(UserFolder() + "ALARM.SET"), file);
  EXPECT_EQ(EncodeAlarms(DecodeAlarms(old_file).value()), file);

  // The lengths run from the bare head of 10 bytes to 321, one short of a whole entry. The sound
  // switch is still read from the head, and the incomplete alarm is dropped.
  for (size_t size = 10; size < file.size(); ++size) {
    const AlarmSettings cut = DecodeAlarms({file.data(), size}).value();
    EXPECT_TRUE(!cut.sound_on && cut.alarms.empty()) << size;
  }
}

TEST_F(Alarms, AreFoundAgainByCodeInAChangedNameTable) {
  engine_.AddAlarm(Alarm("010101", kUpperPrice, 1));
  engine_.AddAlarm(Alarm("010902", kUpperPrice, 2));
  std::vector<TestMarket> markets = SampleMarkets();
  // This takes 010101 out of the table and shifts the instruments behind it, so a stored position
  // would now point at the wrong one.
  markets[0].instruments.erase(markets[0].instruments.begin());
  StartWith(markets);

  engine_.FindStocksAgain();
  ASSERT_EQ(engine_.alarms().size(), 1u);
  EXPECT_EQ(engine_.alarms()[0].stock, TestStore::Stock("010902"));

  ASSERT_TRUE(engine_.SaveAlarms());
  // Loading and saving once more without the instrument shows that its alarm survives the round
  // trip. It is written behind the listed ones, which is why it comes back second.
  engine_.LoadAlarms();
  ASSERT_TRUE(engine_.SaveAlarms());
  StartWith(SampleMarkets());
  engine_.LoadAlarms();
  ASSERT_EQ(engine_.alarms().size(), 2u) << "one table has lacked the other's instrument";
  EXPECT_EQ(engine_.alarms()[1].stock, TestStore::Stock("010101"));
}

TEST_F(Alarms, ANewDayAlsoArmsThoseWithoutTheirInstrument) {
  engine_.AddAlarm(Alarm("010101", kUpperPrice, 1));
  Trade("010101", 5);
  std::vector<TestMarket> markets = SampleMarkets();
  markets[kSampleShfe].instruments.erase(markets[kSampleShfe].instruments.begin());
  StartWith(markets);
  engine_.FindStocksAgain();
  ASSERT_TRUE(engine_.alarms().empty());
  // Called while the fired alarm is out of the list; it must still come back armed.
  engine_.RearmAll();

  StartWith(SampleMarkets());
  engine_.FindStocksAgain();
  ASSERT_EQ(engine_.alarms().size(), 1u);
  EXPECT_TRUE(engine_.alarms()[0].IsArmed());
}

TEST_F(Alarms, ThatFindTheListFullAreKeptUntilItHasRoom) {
  for (size_t i = 0; i < kMaxAlarms; ++i) engine_.AddAlarm(Alarm("010101", kUpperPrice, i));
  EXPECT_FALSE(engine_.AddAlarm(Alarm("010102", kUpperPrice, 1)));
  AlarmSettings more;
  more.alarms = engine_.alarms();
  more.alarms.push_back(Alarm("010102", kUpperPrice, 1));
  // The file holds one alarm more than the list can take. Loading keeps the extra one waiting, and
  // the deletion below moves it into the free place at the end, so the size does not change.
  ASSERT_TRUE(SaveFile(UserFolder() + "ALARM.SET", EncodeAlarms(more)));
  engine_.LoadAlarms();
  EXPECT_EQ(engine_.alarms().size(), kMaxAlarms);
  EXPECT_EQ(engine_.alarms().back().stock, TestStore::Stock("010101"));

  engine_.DeleteAlarm(0);
  EXPECT_EQ(engine_.alarms().size(), kMaxAlarms);
  EXPECT_EQ(engine_.alarms().back().stock, TestStore::Stock("010102"));
}

TEST_F(Alarms, OutlastASittingWithoutTheirNameTable) {
  engine_.AddAlarm(Alarm("010101", kUpperPrice, 1));
  engine_.AddAlarm(Alarm("EURUSD", kUpperPrice, 1));
  ASSERT_TRUE(engine_.SaveAlarms());
  std::vector<TestMarket> withheld = SampleMarkets();
  // Two kinds of loss: one market stays but has no instruments, the other is missing altogether.
  withheld[kSampleShfe].instruments.clear();
  withheld.pop_back();
  StartWith(withheld);
  engine_.LoadAlarms();
  EXPECT_TRUE(engine_.alarms().empty());
  while (!engine_.IsFull()) ASSERT_TRUE(engine_.AddAlarm(Alarm("600000", kUpperPrice, 1)));
  EXPECT_EQ(engine_.alarms().size(), kMaxAlarms) << "those that are not listed do not count";
  while (!engine_.alarms().empty()) engine_.DeleteAlarm(0);
  ASSERT_TRUE(engine_.SaveAlarms());
  engine_.LoadAlarms();

  StartWith(SampleMarkets());
  engine_.FindStocksAgain();
  ASSERT_EQ(engine_.alarms().size(), 2u);
  EXPECT_EQ(engine_.alarms()[0].stock, TestStore::Stock("010101"));
  EXPECT_EQ(engine_.alarms()[1].stock, TestStore::Stock("EURUSD"));
}

}  // namespace
}  // namespace vexa
