/*
 * Runs a document held in memory through expat and passes its events on to the virtual handlers of
 * a BaseParser. ParseBytes sets up the parser, and the free Expat functions find the receiver
 * through the user data. CommonParser's own handlers keep the path of the open element, which
 * holds only if overrides call them for both start and end. The last functions turn expat's UTF-8
 * into UTF-16 or GBK.
 */
#include "core/xml_parser.h"

#include <expat.h>

#include <climits>
#include <memory>

#include "platform/os/files/file.h"

namespace vexa {
namespace {

constexpr char16_t kLastAscii = 0x7F;
// From here on UTF-8 needs three bytes.
constexpr char16_t kFirstOfThreeBytes = 0x800;

// Far more than any file of ours has. What is read into a tree is later walked by recursion.
constexpr int kMaxDepth = 100;

// Lives on ParseBytes's stack, for one parse.
struct Document {
  BaseParser& receiver;
  int depth = 0;
};

// Expat hands every handler the parser itself, whose user data is the document.
Document& DocumentOf(void* parser) {
  return *static_cast<Document*>(XML_GetUserData(static_cast<XML_Parser>(parser)));
}

XmlPosition PositionOf(void* parser) {
  return {static_cast<int>(XML_GetCurrentLineNumber(static_cast<XML_Parser>(parser))),
          static_cast<int>(XML_GetCurrentColumnNumber(static_cast<XML_Parser>(parser)))};
}

void ExpatStartElement(void* parser, const char* name, const char** pairs) {
  XmlAttributes attributes;
  // Expat's list alternates names and values and ends with a null pointer.
  for (; *pairs; pairs += 2) attributes.emplace(pairs[0], pairs[1]);
  Document& document = DocumentOf(parser);
  document.receiver.OnStartElement(name, attributes, PositionOf(parser));
  // The element at depth 101 is still reported; then the stop makes XML_Parse fail, and ParseBytes
  // calls OnError.
  if (++document.depth > kMaxDepth) XML_StopParser(static_cast<XML_Parser>(parser), XML_FALSE);
}

void ExpatEndElement(void* parser, const char* name) {
  Document& document = DocumentOf(parser);
  --document.depth;
  document.receiver.OnEndElement(name, PositionOf(parser));
}

void ExpatCharacterData(void* parser, const char* text, int size) {
  // Expat's text has no terminating zero, so the size must go along.
  DocumentOf(parser).receiver.OnText({text, static_cast<size_t>(size)}, PositionOf(parser));
}

// A character that GBK lacks does not survive the round trip.
bool IsInGbk(QChar character) { return Gbk(QStringView(&character, 1)).ToQString() == character; }

}  // namespace

bool CommonParser::Parse(const Path& file) {
  const std::optional<Bytes> document = ReadWholeFile(file);
  return document && ParseBytes(*document);
}

bool CommonParser::ParseBytes(ByteView document) {
  element_path_.clear();
  error_ = false;
  const std::unique_ptr<XML_ParserStruct, void (*)(XML_Parser)> parser(XML_ParserCreate(nullptr),
                                                                       XML_ParserFree);
  // XML_Parse takes the length as an int. This refusal, like that of an unreadable file, comes
  // without OnError.
  if (!parser || document.size() > INT_MAX) return false;
  Document state{*this};
  XML_SetUserData(parser.get(), &state);
  // Handlers then receive the parser instead of the user data, which lets them ask for the
  // position.
  XML_UseParserAsHandlerArg(parser.get());
  XML_SetElementHandler(parser.get(), ExpatStartElement, ExpatEndElement);
  XML_SetCharacterDataHandler(parser.get(), ExpatCharacterData);
  const std::string_view text = document.AsText().bytes();
  // XML_TRUE marks the end of the input, so an element still open counts as an error.
  const bool parsed = XML_Parse(parser.get(), text.data(), static_cast<int>(text.size()),
                                XML_TRUE) == XML_STATUS_OK;
  if (!parsed) OnError(PositionOf(parser.get()));
  return parsed;
}

void CommonParser::OnStartElement(std::string_view name, const XmlAttributes&, XmlPosition) {
  element_path_.append("/").append(name);
}

void CommonParser::OnEndElement(std::string_view, XmlPosition) {
  // XML names hold no slash, so the last one starts the innermost element: "/a/b" becomes "/a",
  // then empty.
  const size_t slash = element_path_.rfind('/');
  if (slash != std::string::npos) element_path_.resize(slash);
}

void CommonParser::OnError(XmlPosition) { error_ = true; }

std::string_view CommonParser::CurrentElementName() const {
  const size_t slash = element_path_.rfind('/');
  return slash == std::string::npos ? "" : std::string_view(element_path_).substr(slash + 1);
}

Gbk CommonParser::GetAttribute(const XmlAttributes& attributes, std::string_view name) {
  const auto found = attributes.find(name);
  return found == attributes.end() ? Gbk() : Utf8ToAnsi(found->second);
}

QString Utf8ToWide(std::string_view utf8) {
  QString text = QString::fromUtf8(utf8.data(), static_cast<qsizetype>(utf8.size()));
  // Qt puts the replacement character where bytes are broken, so a genuine one in the text is
  // dropped too.
  return text.removeIf(
      [](QChar unit) { return unit.isSurrogate() || unit == QChar::ReplacementCharacter; });
}

Gbk Utf8ToAnsi(std::string_view utf8) {
  QString text = Utf8ToWide(utf8);
  text.removeIf([](QChar unit) {
    return unit > QChar(kLastAscii) && unit < QChar(kFirstOfThreeBytes) && !IsInGbk(unit);
  });
  return Gbk(text);
}

}  // namespace vexa
