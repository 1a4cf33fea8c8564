/*
 * Checks the data side of the news: lookups in the shared index and the file it is saved to, the
 * kinds and branches read from an ini file, the remembered searches and the addresses of web
 * pages. The index and the settings are singletons, so the tests fill or set them first and then
 * read back the result. File tests hold a CoreHome while relative paths are in use.
 */
#include <gmock/gmock.h>

#include "core/settings/configure_mgr.h"
#include "quote/news/list/news_lines.h"
#include "quote/news/news_addresses.h"
#include "quote/news/news_types.h"
#include "support/core/core_home.h"
#include "support/quote/filled_news_index.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::Field;
using testing::MatchesRegex;

auto HasId(int32_t id) { return Field(&NewsIndexRecord::id, id); }

TEST(NewsIndex, FindsTheNewestOfAKindOrATitle) {
  const FilledNewsIndex filled({{3, 915, 100, "PMI"},
                                {5, 915, 200, "乙"},
                                {3, 915, 300, "丙", true},
                                {7, 915, 400, "pmi"},
                                {3, 915, 500, "戊"}});
  const TNewsIndex& index = TNewsIndex::GetInstance();
  // The two newest of kind 3 come oldest first. Ids count from 1 in the order of the headlines, so
  // these are the third and fifth.
  EXPECT_THAT(index.GetLatest(3, 2), ElementsAre(HasId(3), HasId(5)));
  EXPECT_THAT(index.GetLatest(kAllNewsKinds, 2), ElementsAre(HasId(4), HasId(5)));
  EXPECT_THAT(index.FindByTitle(kAllNewsKinds, "Pmi"), testing::Optional(HasId(4)));
  // Case is ignored and the newest match wins: over all kinds that is record 4, but within kind 3
  // it is record 1.
  EXPECT_THAT(index.FindByTitle(3, "Pmi"), testing::Optional(HasId(1)));
  EXPECT_FALSE(index.FindByTitle(5, "Pmi"));
}

TEST(NewsIndex, SavesItsNewestRecordsOnce) {
  const CoreHome home;
  TNewsIndex& index = TNewsIndex::GetInstance();
  EXPECT_FALSE(index.Save());

  // One record more than the file keeps: 5000 records of 92 bytes after a head of 6 bytes make
  // 460006.
  const FilledNewsIndex filled(std::vector<Headline>(5001, {3, 915, 930, "A", true}));
  ASSERT_TRUE(index.Save());
  EXPECT_FALSE(index.Save());
  Bytes saved = ReadBytes("..\\data\\info\\news.ntl");
  EXPECT_EQ(saved.size(), 6U + 5000 * 92);
  saved.resize(20);
  EXPECT_EQ(saved, Hex("76 78 6e 69 30 31  07 00 00 00  33 fb 23 3a  02 00 00 00  41 00"));
}

TEST(NewsTypes, HoldTheEnabledKindsWithTheirBranches) {
  const CoreHome home;
  EXPECT_TRUE(LoadNewsTypes().empty());
  // Bit n of the four 32-bit words enables kind n + 1. 13 sets bits 0, 2 and 3, so ID2 is off and
  // kind 4 has no name. The last word enables 128, which is still left out.
  WriteText("..\\cfg\\NewsType.ini",
            "[NEWSTYPE]\nFilter=13,-2147483648,0,-2147483648\n"
            "ID1=一二三四五六\nID1_BRANCH1=空,,词\n"
            "ID2=未选\n"
            "ID3=金属\nID3_BRANCH1=有色金属板,铜,一二三四五六七八,,铝\nID3_BRANCH3=跳过,金\n"
            "ID64=末位\nID128=最后\n");
  const NewsTypes types = LoadNewsTypes();
  ASSERT_THAT(types, ElementsAre(Field(&NewsTypeRecord::Id, 1), Field(&NewsTypeRecord::Id, 3),
                                 Field(&NewsTypeRecord::Id, 64)));
  EXPECT_EQ(types[0].Name, "一二三四五");
  // An empty keyword ends the list, and a branch left without keywords is dropped. A gap in the
  // branch numbers ends the branches, so ID3_BRANCH3 is not reached.
  EXPECT_TRUE(types[0].Branches.empty());
  ASSERT_EQ(types[1].Branches.size(), 1U);
  EXPECT_EQ(types[1].Branches[0].Title, " 有色金属 ");
  EXPECT_THAT(types[1].Branches[0].Keywords, ElementsAre("铜"_gbk, "一二三四五六七"_gbk));

  NewsFilter filter;
  // Kind 97 is bit 0 of the fourth word, and 1 and 3 give 1 + 4 = 5 in the first.
  for (const int kind : {1, 3, 64, 97}) filter.Add(kind);
  ASSERT_TRUE(filter.Save());
  EXPECT_TRUE(ReadText("..\\cfg\\NewsType.ini").view().Contains("Filter=5,-2147483648,0,1"));
}

TEST(NewsSearches, KeepTheLatestFiveOnceEach) {
  const CoreHome home;
  for (const char* text : {"一", "二", "三", "四", "五", "二"}) {
    ASSERT_TRUE(RememberNewsSearch(text));
  }
  // The repeated 二 moves to the front instead of appearing twice.
  EXPECT_EQ(LoadNewsSearches(), QStringList({"二", "五", "四", "三", "一"}));
  ASSERT_TRUE(RememberNewsSearch("六"));
  EXPECT_EQ(LoadNewsSearches(), QStringList({"六", "二", "五", "四", "三"}));
}

TEST(NewsAddresses, AreBuiltFromTheSettings) {
  const CoreHome home;
  ConfigureMgr& config = ConfigureMgr::GetInstance();
  EXPECT_EQ(WebNewsAddress(), "");
  config.SetString(ConfigFile::kSetting, "News", "URL", "n.example/a?b");
  EXPECT_THAT(WebNewsAddress().toStdString(), MatchesRegex("n.example/a\\?b&[0-9]+"));
  config.SetString(ConfigFile::kSetting, "News", "URL", "n.example");
  config.SetString(ConfigFile::kUserSetting, "News", "OEM", "zq");
  EXPECT_THAT(WebNewsAddress().toStdString(),
              MatchesRegex("n.example/Index/zqIndex.html\\?[0-9]+"));

  config.SetString(ConfigFile::kSetting, "News", "F10Host", "h");
  // The last two bytes must be a number from 01 to 12 and are cut off; what remains is
  // percent-encoded as GBK bytes and must not be empty.
  const std::pair<Gbk, const char*> pages[] = {
      {"010105", "h/f10/0101.html"},
      {"600012", "h/f10/6000.html"},
      {"../?铜01", "h/f10/..%2F%3F%CD%AD.html"},
      {"010100", ""},
      {"010113", ""},
      {"01", ""},
      {"EURUSD", ""},
  };
  for (const auto& [code, address] : pages) EXPECT_EQ(BackgroundPageAddress(code), address);
}

}  // namespace
}  // namespace vexa
