// Reads the file of former trading hours:
//
//   <Root>
//     <HisInfo ExpireDate="2020-07-20">
//       <TradeFields><TradeField Start="9:15" End="11:30"/>...</TradeFields>
//       <Rules><Rule Category="MarketAndGroup" MarketID="2300" GroupCode="BOND"/>...</Rules>
#pragma once

#include <optional>
#include <vector>

#include "calc/sessions/former_hours.h"
#include "core/xml_parser.h"

namespace vexa {

class HisInfoXMLParser final : public CommonParser {
 public:
  // The minutes of "9:15"; 0 for a text without a colon.
  static uint16_t ParseTime(GbkView text);

  void OnStartElement(std::string_view name, const XmlAttributes& attributes,
                      XmlPosition position) override;
  void OnEndElement(std::string_view name, XmlPosition position) override;
  void OnText(std::string_view text, XmlPosition) override { text_ += text; }

  // In file order, with their times as written.
  const std::vector<HisInfoData>& GetDefinitions() const { return definitions_; }

 private:
  void OpenDefinition(const XmlAttributes& attributes);
  void OpenInDefinition(std::string_view name, const XmlAttributes& attributes);
  void CloseInDefinition(std::string_view name);
  void AddSession(const XmlAttributes& attributes);

  std::vector<HisInfoData> definitions_;
  std::optional<HisInfoData> definition_;
  std::optional<CUserMarketRule> rule_;
  uint8_t session_count_ = 0;
  std::string text_;
};

}  // namespace vexa
