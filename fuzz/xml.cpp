// Parses the input as an XML file, converting every attribute as the readers do.
#include <cstdlib>

#include "core/xml_parser.h"

namespace vexa {
namespace {

class Reader : public CommonParser {
  void OnStartElement(std::string_view name, const XmlAttributes& attributes,
                      XmlPosition position) override {
    CommonParser::OnStartElement(name, attributes, position);
    if (CurrentElementName() != name) std::abort();
    for (const auto& attribute : attributes) GetAttribute(attributes, attribute.first);
  }
};

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace vexa;
  const ByteView input(data, size);
  Reader reader;
  const bool parsed = reader.ParseBytes(input);
  if (parsed == reader.error() || (parsed && !reader.element_path().empty())) std::abort();
  Utf8ToAnsi(input.AsText().bytes());
  return 0;
}
