#include "calc/options/options_xml_parser.h"

namespace vexa {

Gbk OptionsXMLParser::GetItemAttribute(GbkView code, std::string_view tag) const {
  const auto item = items_.find(code);
  return item == items_.end() ? Gbk() : GetAttribute(item->second, tag);
}

void OptionsXMLParser::OnStartElement(std::string_view name, const XmlAttributes& attributes,
                                      XmlPosition position) {
  if (name == "Item" && element_path() == "/Root/List") {
    items_.try_emplace(GetAttribute(attributes, "Code"), attributes);
  }
  CommonParser::OnStartElement(name, attributes, position);
}

}  // namespace vexa
