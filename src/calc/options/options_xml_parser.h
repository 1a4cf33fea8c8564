// Reads a market's option list, option.xml: the terms of the options on each of its futures.
#pragma once

#include <map>

#include "core/xml_parser.h"

namespace vexa {

class OptionsXMLParser final : public CommonParser {
 public:
  // An attribute is named after the tag under which the real-time feed sends the same field.
  static constexpr std::string_view kExerciseStyle = "T3003";
  static constexpr std::string_view kContractUnit = "T3006";

  // `code` is the future's extended name. Empty when there is no such item or attribute.
  Gbk GetItemAttribute(GbkView code, std::string_view tag) const;

  void OnStartElement(std::string_view name, const XmlAttributes& attributes,
                      XmlPosition position) override;

 private:
  // The first item of each code.
  std::map<Gbk, XmlAttributes, std::less<>> items_;
};

}  // namespace vexa
