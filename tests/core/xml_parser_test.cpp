/*
 * Checks the XML parser through Recorder, which turns the callbacks into a list of events that can
 * be compared. CommonParser keeps the path of open elements and the error flag, and the tests feed
 * it whole files, cut documents, endless nesting and characters that GBK lacks.
 */
#include "core/xml_parser.h"

#include <fmt/printf.h>
#include <gmock/gmock.h>

#include "support/platform/temp_home.h"

namespace vexa {
namespace {

using testing::ElementsAre;

class Recorder : public CommonParser {
 public:
  void OnStartElement(std::string_view name, const XmlAttributes& attributes,
                      XmlPosition position) override {
    // The base class has to go first: it adds the element to the path that the next line reads.
    CommonParser::OnStartElement(name, attributes, position);
    events.push_back(fmt::sprintf("%s %d:%d", element_path(), position.line, position.column));
    names.push_back(GetAttribute(attributes, "name"));
  }

  void OnText(std::string_view text, XmlPosition) override {
    events.push_back(fmt::sprintf("%s=%s", CurrentElementName(), text));
  }

  void OnError(XmlPosition position) override {
    CommonParser::OnError(position);
    events.push_back(fmt::sprintf("error in line %d", position.line));
  }

  std::vector<std::string> events;
  std::vector<Gbk> names;
};

ByteView BytesOf(std::string_view text) { return {text.data(), text.size()}; }

constexpr std::string_view kDocument = "<a name='中文'\n><b>x<c name='1&amp;2'/>y</b></a>";

TEST(XmlParser, FollowsThePathThroughAFile) {
  const TempHome home;
  WriteBytes("..\\cfg\\a.xml", BytesOf(kDocument));
  Recorder parser;
  EXPECT_FALSE(parser.Parse("..\\cfg\\missing.xml"));
  // The path differs in case from the file that was written and must still find it.
  ASSERT_TRUE(parser.Parse("..\\CFG\\A.xml"));
  EXPECT_THAT(parser.events, ElementsAre("/a 1:0", "/a/b 2:1", "b=x", "/a/b/c 2:5", "b=y"));
  EXPECT_THAT(parser.names, ElementsAre("中文"_gbk, Gbk(), "1&2"_gbk));
  EXPECT_EQ(parser.element_path(), "");
}

TEST(XmlParser, ACutDocumentGivesOneErrorAndLeavesTheParserUsable) {
  Recorder parser;
  // Each size stops short of the whole document, so each prefix is an error, the empty one
  // included. The last lacks just the final bracket and therefore gives all events before the
  // error.
  for (size_t size = 0; size < kDocument.size(); ++size) {
    parser.events.clear();
    ASSERT_FALSE(parser.ParseBytes(BytesOf(kDocument.substr(0, size))));
    ASSERT_TRUE(parser.error());
    ASSERT_THAT(parser.events, testing::Contains(testing::StartsWith("error")).Times(1));
  }
  EXPECT_THAT(parser.events,
              ElementsAre("/a 1:0", "/a/b 2:1", "b=x", "/a/b/c 2:5", "b=y", "error in line 2"));
  EXPECT_TRUE(parser.ParseBytes(BytesOf("<d/>")));
  EXPECT_EQ(parser.events.back(), "/d 1:0");
  EXPECT_FALSE(parser.error());
}

TEST(XmlParser, NestedWithoutEndIsAnErrorBeforeItIsTooDeepToWalk) {
  std::string document;
  for (int depth = 0; depth < 10'000; ++depth) document += "<a>";
  Recorder parser;
  EXPECT_FALSE(parser.ParseBytes(BytesOf(document)));
  // The parser has to give up at a limited depth, long before the 10,000 elements are open.
  EXPECT_LT(parser.events.size(), 200u);
  EXPECT_EQ(parser.events.back(), "error in line 1");
}

TEST(XmlParser, KeepsEveryCharacterThatGbkHas) {
  // What GBK cannot hold is dropped or becomes a question mark, as the Korean syllable does.
  // Broken UTF-8 disappears without taking the z behind it along.
  const std::pair<const char*, const char*> cases[] = {
      {"é·×α", "é·×α"}, {"aßb", "ab"}, {"a😀b", "ab"}, {"a한b", "a?b"}, {"a\xE4\xB8z\x80", "az"}};
  for (const auto& [utf8, kept] : cases) EXPECT_EQ(Utf8ToAnsi(utf8).ToQString(), kept);
}

}  // namespace
}  // namespace vexa
