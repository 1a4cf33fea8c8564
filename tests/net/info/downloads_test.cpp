/*
 * Checks the client's downloads: the market list, market states, configuration files, name tables,
 * finance figures, bond values and the version check. Replies are queued first, with Answer or as
 * raw frames, and the client call then sends its request and reads them; TakeRequest afterwards
 * shows what was asked. Requests and answers share one link, so the tests of unsound lists and
 * name tables also check LinkIsInStep, which fails if a frame of the failed exchange is still
 * waiting.
 */
#include <QFile>

#include "core/settings/configure_mgr.h"
#include "marketdata/market/data_limits.h"
#include "net/info/local_files.h"
#include "net/login/login_events.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "scripted_link.h"
#include "support/marketdata/served_names.h"

namespace vexa {
namespace {

using enum FrameType;

class Downloads : public ScriptedLink {
 protected:
  // The market's entry is followed by one of the same size for each type. The counter is a
  // uint8_t, so type_count must not exceed 255.
  static Bytes WireMarket(GbkView folder, uint16_t type_count) {
    const MarketInfo market{.code = 7, .folder = folder, .type_count = type_count};
    Bytes wire = Padded(Join(market), kMarketListEntrySize);
    for (uint8_t i = 0; i < type_count; ++i) {
      const StockTypeInfo type{.kind = StockKind{i}, .total_minutes = 99};
      Append(wire, Padded(Join(type), kMarketListEntrySize));
    }
    return wire;
  }

  static Bytes Names(uint16_t first, uint16_t total, const std::vector<Gbk>& codes) {
    const auto count = static_cast<uint16_t>(codes.size());
    Bytes body = Join(ReplyHeadNameTable{{5, 6}, market_code::kShfe, first, count, total});
    for (const Gbk& code : codes) Append(body, WireName(code));
    return body;
  }

  // size is what the head claims for the whole file; data may be only a part of it, or empty.
  void AnswerFile(const Gbk& data, size_t size) {
    const CfgFileHead head{.size = static_cast<uint32_t>(size), .date = 20260102, .time = 1530};
    Answer(kCfgFile, Join(head, data));
  }
  void AnswerFile(const Gbk& data) { AnswerFile(data, data.size()); }

  VersionCheck CheckAgainst(int32_t newest, GbkView command) {
    ConfigureMgr::GetInstance().SetString(ConfigFile::kSetting, "LiveUpdate", "SilentUpdateCmd",
                                          command, {.flush = false});
    Answer(kClientVersion, Join(newest));
    return client_.CheckClientVersion();
  }

  // Whether the next exchange gets its own answer, and nothing left from an earlier one.
  bool LinkIsInStep() { return CheckAgainst(INT32_MAX, "missing") == VersionCheck::kUpdaterFailed; }
};

TEST_F(Downloads, TheMarketListBecomesItsFile) {
  // Five markets arrive and three are kept, A, B and C: a folder that leads elsewhere and an empty
  // one are dropped. Of the 40 types of B, number 31 keeps its kind, but its minutes come back as
  // 0 instead of 99.
  const Bytes list = Join(MarketListHead{{1, 2}, 5}, WireMarket("A", 2), WireMarket("..\\bin", 1),
                          WireMarket("", 1), WireMarket("B", 40), WireMarket("C", 0));
  Answer(kMarketList, {list.begin(), list.begin() + 77}, 0, 2);
  Answer(kMarketList, {list.begin() + 77, list.end()}, 1, 2);
  ASSERT_EQ(client_.DownloadMarketInfo(), MarketListUpdate::kSaved);

  EXPECT_EQ(ReadBytes(kMarketListFile).size(), 446218u);
  const auto markets = LoadMarketInfoFile().value();
  ASSERT_EQ(markets.size(), 3u);
  EXPECT_EQ(markets[1].types[31].kind, StockKind{31});
  EXPECT_EQ(markets[1].types[31].total_minutes, 0);
  EXPECT_EQ(markets[2].folder.view(), "C");
  EXPECT_EQ(markets[2].extension.view(), "vx");

  // Drops the request of the first download, so that the next one is seen below. That one has to
  // repeat the version {1, 2} of the saved list.
  TakeRequest(kMarketList);
  Answer(kMarketList, Join(MarketListHead{{1, 2}, 0}));
  EXPECT_EQ(client_.DownloadMarketInfo(), MarketListUpdate::kCurrent);
  EXPECT_EQ(TakeRequest(kMarketList), Hex("01000000 02000000"));
}

TEST_F(Downloads, AnUnsoundMarketListLeavesTheFileAndTheLinkInStep) {
  const Bytes before = ReadBytes(kMarketListFile);
  const Bytes first = Join(MarketListHead{{1, 2}, 2}, WireMarket("A", 1));
  // The head announces two markets. The first case ends after one, the second begins with fragment
  // 1 instead of 0, and the third has a foreign frame between its fragments.
  const Bytes cases[] = {
      Fragment(kMarketList, first),
      Fragment(kMarketList, Join(first, WireMarket("B", 1)), 1, 2),
      Join(Fragment(kMarketList, first, 0, 2), Fragment(kFinance, first),
           Fragment(kMarketList, WireMarket("B", 1), 1, 2)),
  };
  for (const Bytes& frames : cases) {
    SCOPED_TRACE(&frames - cases);
    peer_.Write(frames);
    EXPECT_EQ(client_.DownloadMarketInfo(), MarketListUpdate::kNotReceived);
    EXPECT_EQ(ReadBytes(kMarketListFile), before);
    EXPECT_TRUE(LinkIsInStep());
  }
}

TEST_F(Downloads, MarketStatesSetClocksAndFindStaleNamesWhateverTheTimeSays) {
  const Bytes head = Join(ReplyHeadNameTable{{5, 6}, 0, 0, 4, 4});
  const TMarketData& czce = *GetMarket(kSampleCzce);
  WriteBytes(shfe_.FilePath(MarketFile::kNameHead), head);
  WriteBytes(czce.FilePath(MarketFile::kNameHead), head);
  // Date 20261012 and time 250212 in the first record make 25:02:12, past midnight but still
  // counted to the 12th. The 20261399 of CZCE is no date, so that market does not run, yet its
  // names are compared. The unknown market 9999 still counts among the 4 records.
  Answer(kMarketStates, Hex("d007 02 94283501 64d10300 05000000 0600 0400"), 0, 2);
  Answer(kMarketStates,
         Join(MarketStateRecord{market_code::kCzce, 2, 20261399, 0, {5, 6}, 4},
              MarketStateRecord{market_code::kShse, 2, 20261013, 100000, {1, 0}, 4},
              MarketStateRecord{9999, 2, 20261013, 0}),
         1, 2);
  EXPECT_EQ(client_.QueryMarketStates(true), 4);
  EXPECT_EQ(shfe_.clock(), DateTimeFields(2026, 10, 12, 25, 2, 12));
  EXPECT_TRUE(shfe_.IsRunning());
  EXPECT_FALSE(shfe_.NeedNameDownload());
  EXPECT_TRUE(GetMarket(kSampleShse)->NeedNameDownload());
  EXPECT_FALSE(czce.IsRunning() || czce.NeedNameDownload());
}

TEST_F(Downloads, AFileIsResumedAndKeepsTheServersTime) {
  // Both heads claim 5 bytes and the first answer brings 3, so the client asks again. Its second
  // request repeats the size, 5, the date and the time, followed by the 3 bytes already held.
  AnswerFile("abc", 5);
  AnswerFile("de", 5);
  ASSERT_TRUE(client_.DownloadCfgFile("a.ini", true));
  EXPECT_EQ(ReadText("..\\cfg\\a.ini"), "abcde");
  EXPECT_EQ(StatusOf("..\\cfg\\a.ini")->modified, FromCalendar({2026, 1, 2, 15, 30}));
  TakeRequest(kCfgFile);
  EXPECT_EQ(TakeRequest(kCfgFile),
            Join(Padded(Join("a.ini"_gbk), 32),
                 Hex("05000000 06253501 fa050000 03000000 00800000 ffffffff 00000000")));

  // An answer of size 0 means that the local file is current: it is kept and the call succeeds.
  // The request has told the server the local size, date and time.
  AnswerFile("", 0);
  EXPECT_TRUE(client_.DownloadCfgFile("a.ini", false));
  EXPECT_EQ(ReadText("..\\cfg\\a.ini"), "abcde");
  const auto local = ByteView(TakeRequest(kCfgFile)).Read<CfgFileHead>().value();
  EXPECT_THAT((std::vector{local.size, local.date, local.time, local.broker_id}),
              testing::ElementsAre(5, 20260102, 1530, 0));
}

TEST_F(Downloads, OnlyListedFilesThatHoldFactsAreAskedFor) {
  // The name that ends in xml1 has 32 characters, as many as the name field of a request has
  // bytes; cut to 31 it would pass for an option file.
  const char* const refused[] = {"VXMsgBoxEx.xml",
                                 "Setting.ini",
                                 "UserPath.ini",
                                 "seats\\SimConsign.ini",
                                 "sysdnlst.ini",
                                 "x\\holiday.ini",
                                 "..\\data\\SHFE_option.xml",
                                 "_option.xml",
                                 ".._option.xml",
                                 "SHFE_ntblhead.vx_option.xml",
                                 "a-name-that-fills-it_option.xml1",
                                 "Block\\blocks.ini",
                                 "Block\\Block.idx",
                                 "Block\\Blocks1.idx",
                                 "Block\\1.idx",
                                 "Block\\-1.dat",
                                 "Block\\x\\1.dat",
                                 "Block1.idx",
                                 "holiday.ini "};
  const char* const blocks[] = {"BlockType.idx", "Block7.idx", "7001.dat"};
  Gbk list = "[SYSCFG]\n1=HOLIDAY.ini\n2=NEW_Option.XML\n";
  for (const char* name : blocks) list += FormatGbk("n=Block\\%s\n", name);
  for (const char* name : refused) list += FormatGbk("n=\"%s\"\n", name);
  WriteText("list.ini", list);
  // Answers are used in the order of the requests, so they are queued in the order of the list.
  // Each block file holds its own name, which shows a mix-up.
  AnswerFile("one");
  AnswerFile("<Root/>");
  for (const char* name : blocks) AnswerFile(name);
  const auto& steps = Collect<LoginDownloadStep>(links_.frame());
  // Steps are counted on from 14, one for each of the 5 files taken, up to 19. Case does not
  // matter: HOLIDAY.ini is stored as holiday.ini, and NEW_Option.XML as option.xml in the folder
  // NEW.
  EXPECT_EQ(client_.DownloadListedFiles(FrameHandle(), "list.ini", 14, true), 5);
  DrainEvents();
  EXPECT_EQ(steps.back().code, 19);
  EXPECT_EQ(ReadText("..\\cfg\\holiday.ini"), "one");
  EXPECT_EQ(ReadText("..\\data\\NEW\\option.xml"), "<Root/>");
  for (const char* name : blocks) EXPECT_EQ(ReadText(Path("..\\cfg\\Block") / name), name);
}

TEST_F(Downloads, ADamagedListDoesNotReplaceAWholeOne) {
  const Path list = "..\\cfg\\UserMarket.xml";
  WriteText(list, "<old/>");
  Gbk deep = "<Root>";
  for (int depth = 0; depth < 1000; ++depth) deep += "<a>";
  // One is cut off, one is whole but has the wrong root, and one is nested 1000 deep without an
  // end.
  for (const Gbk& damaged : {"<Root><Leaf"_gbk, "<html>404</html>"_gbk, deep}) {
    AnswerFile(damaged);
    EXPECT_FALSE(client_.DownloadCfgFile("UserMarket.xml", true));
    EXPECT_EQ(ReadText(list), "<old/>");
  }
  AnswerFile("<Root/>");
  EXPECT_TRUE(client_.DownloadCfgFile("UserMarket.xml", true));
  EXPECT_EQ(ReadText(list), "<Root/>");
}

TEST_F(Downloads, AFileThatIsTooLargeIsNotTaken) {
  AnswerFile("start", 17 << 20);
  EXPECT_FALSE(client_.DownloadCfgFile("endless.ini", true));
  EXPECT_FALSE(PathExists("..\\cfg\\endless.ini"));

  // The blocks share a limit, but each can be replaced.
  WriteText("..\\cfg\\Block\\1.dat", "");
  ASSERT_TRUE(File::Open("..\\cfg\\Block\\1.dat", File::Access::kWrite)->Resize(kMostBlockData));
  // 1.dat alone uses up the limit, so 2.dat is refused at first. Replacing 1.dat, here with its
  // name in capitals, frees the space that the second try at 2.dat needs, so the order of the
  // cases matters.
  for (const auto& [name, is_taken] :
       {std::pair("2.dat", false), {"1.DAT", true}, {"2.dat", true}}) {
    AnswerFile("new");
    EXPECT_EQ(client_.DownloadCfgFile(FormatGbk("Block\\%s", name), true), is_taken) << name;
  }
}

TEST_F(Downloads, ANameTableIsAskedForUntilItIsWhole) {
  // The first reply brings names 0 and 1 of 3 in two fragments, so the client has to ask again
  // from position 2, now with the version {5, 6} it has been given. The blanks after A are not
  // part of its code.
  Answer(kNameTable, Names(0, 3, {"A  "}), 0, 2);
  Answer(kNameTable, Names(1, 3, {"B"}), 1, 2);
  Answer(kNameTable, Names(2, 3, {"C"}));
  Answer(kExtendedNames, Join(Bytes(6), Padded(Hex("42"), 21), Padded(Hex("62 31"), 21)));
  ServedTables tables;
  ASSERT_TRUE(client_.DownloadNameTable(kSampleShfe, tables));
  EXPECT_EQ(TakeRequest(kNameTable), Hex("00000000 0000 d007 0000 0c00 0000"));
  EXPECT_EQ(TakeRequest(kNameTable), Hex("05000000 0600 d007 0200 0c00 0000"));

  AdoptTables(shfe_, tables);
  store_.Reload();
  EXPECT_EQ(GetMarket(kSampleShfe)->stock_count(), 3);
  EXPECT_EQ(store_.Stock("A").index, 0);
  EXPECT_EQ(GetExtNameRecord(store_.Stock("B"))->view(), "b1");
  EXPECT_EQ(ReadBytes(GetMarket(kSampleShfe)->FilePath(MarketFile::kNameHead)),
            Join(ReplyHeadNameTable{{5, 6}, market_code::kShfe, 2, 1, 3}));
}

TEST_F(Downloads, AnUnsoundNameTableIsNoneAndLeavesTheLinkInStep) {
  ServedTables tables;
  const Bytes start = Fragment(kNameTable, Names(0, 3, {"A"}));
  // In order: only foreign frames; a foreign frame after a sound start; the same start twice; a
  // body too short for its head; a reply without names, after which asking on would get nowhere;
  // and three names promised where one follows. The call still returns true, as the link holds,
  // and the empty table tells of the failure.
  const Bytes cases[] = {
      Join(Fragment(kFinance, {1}, 0, 2), Fragment(kFinance, {1}, 1, 2)),
      Join(start, Fragment(kFinance, {1})),
      Join(start, start),
      Fragment(kNameTable, {1}),
      Join(start, Fragment(kNameTable, Names(1, 3, {}))),
      Fragment(kNameTable, Join(ReplyHeadNameTable{{5, 6}, 0, 0, 3, 3}, WireName("A"))),
  };
  for (const Bytes& frames : cases) {
    SCOPED_TRACE(&frames - cases);
    peer_.Write(frames);
    EXPECT_TRUE(client_.DownloadNameTable(kSampleShfe, tables));
    EXPECT_TRUE(tables.names.empty());
    EXPECT_TRUE(LinkIsInStep());
  }

  Answer(kServerText, Join(ServerTextHead{}, "没有权限"_gbk));
  EXPECT_TRUE(client_.DownloadNameTable(kSampleShfe, tables));
  EXPECT_EQ(client_.error_text(), "没有权限");
  EXPECT_TRUE(tables.names.empty());
}

TEST_F(Downloads, FinanceGoesByIndexAndKeepsTheWeight) {
  TMarketData& shse = *GetMarket(kSampleShse);
  const FinanceRecord& record = *GetFinanceRecord(store_.Stock("600519"));
  shse.finance()[3].index_weight = 0.5F;
  ServedTables tables = TablesOf(shse);
  // Entry 60000 lies far beyond the stocks here and is passed over. The second fragment starts
  // with an entry, without a head: index 3, with 0000e040, the float 7, as net profit.
  Answer(kFinance, Join(FinanceHead{}, FinanceEntry{60000, {.net_profit = 1}}), 0, 2);
  Answer(kFinance, Padded(Hex("0300 00000000 00000000 00000000 0000e040"), 34), 1, 2);
  ASSERT_TRUE(client_.DownloadFinanceData(kSampleShse, tables));
  AdoptTables(shse, tables);
  EXPECT_EQ(record.figures.net_profit, 7);
  EXPECT_EQ(record.index_weight, 0.5F);
}

TEST_F(Downloads, BondValuesReplaceByKeyOrAreAdded) {
  const auto bond = [](uint16_t market, char value) {
    return Padded(Join(BondKey{market, GbkView("X")}, value), kBondValueRecordSize);
  };
  WriteBytes(kBondValuePath, Join(bond(1, 'a'), bond(2, 'a')));
  // The file keeps its order: bond 1 is replaced where it stands, although it comes second in the
  // reply, 2 is left alone and 3 goes to the end.
  Answer(kBondValues, Join(BondValuesHead{}, bond(3, 'b'), bond(1, 'b')));
  client_.DownloadBondValues(market_code::kCffex);
  EXPECT_EQ(ReadBytes(kBondValuePath), Join(bond(1, 'b'), bond(2, 'a'), bond(3, 'b')));
}

TEST_F(Downloads, OnlyANewerVersionStartsTheUpdaterAndOnlyOneOfOurs) {
  WriteText("version.txt", "105");
  for (const char* program : {"updater", "../cfg/planted"}) {
    WriteText(program, "#!/bin/sh\necho \"$@\" > started\n");
    ASSERT_TRUE(QFile::setPermissions(program, QFile::ReadOwner | QFile::ExeOwner));
  }
  EXPECT_EQ(CheckAgainst(105, ".\\updater"), VersionCheck::kCurrent);
  // These commands name programs that can be run, so they are refused for where the program lies.
  for (const GbkView command :
       {GbkView("..\\cfg\\planted"), GbkView("/bin/true"), GbkView("true")}) {
    EXPECT_EQ(CheckAgainst(106, command), VersionCheck::kUpdaterFailed) << command.bytes();
  }
  // The arguments reach the program as they are, with no shell to end the command at the
  // semicolon.
  EXPECT_EQ(CheckAgainst(106, ".\\updater -a ;b"), VersionCheck::kUpdaterStarted);
  EXPECT_TRUE(WaitUntil([] { return ReadText("started") == "-a ;b\n"; }));
}

}  // namespace
}  // namespace vexa
