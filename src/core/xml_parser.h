// The event-style base of the XML readers. Names, values and text arrive as UTF-8.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "platform/os/bytes.h"
#include "platform/os/files/path.h"

namespace vexa {

using XmlAttributes = std::map<std::string, std::string, std::less<>>;

struct XmlPosition {
  int line = 1;    // From 1.
  int column = 0;  // From 0.
};

class BaseParser {
 public:
  virtual ~BaseParser() = default;

  virtual void OnStartElement(std::string_view name, const XmlAttributes& attributes,
                              XmlPosition position) = 0;
  virtual void OnEndElement(std::string_view name, XmlPosition position) = 0;
  // One run of text may come in several calls.
  virtual void OnText(std::string_view text, XmlPosition position) = 0;
  virtual void OnError(XmlPosition position) = 0;
};

// Keeps the path of the open element, for overrides that call these versions too.
class CommonParser : public BaseParser {
 public:
  // False for a file that cannot be read, and, after one OnError, for a malformed one. The calls
  // for what came before the error have been made by then.
  [[nodiscard]] bool Parse(const Path& file);
  [[nodiscard]] bool ParseBytes(ByteView document);

  void OnStartElement(std::string_view name, const XmlAttributes& attributes,
                      XmlPosition position) override;
  void OnEndElement(std::string_view name, XmlPosition position) override;
  // Most files hold everything in attributes.
  void OnText(std::string_view, XmlPosition) override {}
  void OnError(XmlPosition position) override;

  // Such as "/a/b/c"; empty outside the document element.
  const std::string& element_path() const { return element_path_; }
  std::string_view CurrentElementName() const;
  bool error() const { return error_; }

  // Empty when there is no such attribute.
  static Gbk GetAttribute(const XmlAttributes& attributes, std::string_view name);

 private:
  std::string element_path_;
  bool error_ = false;
};

// Drops broken sequences, and characters that need more than one UTF-16 unit.
QString Utf8ToWide(std::string_view utf8);
// Of the characters that GBK lacks, it also drops those below U+0800; the others become '?'.
Gbk Utf8ToAnsi(std::string_view utf8);

}  // namespace vexa
