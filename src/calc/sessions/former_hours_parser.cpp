#include "calc/sessions/former_hours_parser.h"

#include "core/text.h"

namespace vexa {

uint16_t HisInfoXMLParser::ParseTime(GbkView text) {
  const std::vector<Gbk> fields = SplitQuoted(text, ":");
  if (fields.size() < 2) return 0;
  const int64_t hours = fields[0].view().ToInt();
  return static_cast<uint16_t>(hours * kMinutesPerHour + fields[1].view().ToInt());
}

void HisInfoXMLParser::OnStartElement(std::string_view name, const XmlAttributes& attributes,
                                      XmlPosition position) {
  if (name == "HisInfo" && element_path() == "/Root") {
    OpenDefinition(attributes);
  } else if (definition_) {
    OpenInDefinition(name, attributes);
  }
  CommonParser::OnStartElement(name, attributes, position);
}

void HisInfoXMLParser::OnEndElement(std::string_view name, XmlPosition position) {
  CommonParser::OnEndElement(name, position);
  if (definition_) CloseInDefinition(name);
}

void HisInfoXMLParser::OpenDefinition(const XmlAttributes& attributes) {
  const Gbk expire_date = GetAttribute(attributes, "ExpireDate");
  if (!expire_date.empty()) definition_ = HisInfoData{expire_date};
}

void HisInfoXMLParser::OpenInDefinition(std::string_view name, const XmlAttributes& attributes) {
  const std::string_view parent = CurrentElementName();
  if (name == "TradeFields" && parent == "HisInfo") {
    session_count_ = 0;
  } else if (name == "TradeField") {
    AddSession(attributes);
  } else if (name == "Rule" && parent == "Rules") {
    rule_ = CUserMarketRule::FromAttributes(attributes);
  } else if (name == "Code" && parent == "Rule" && rule_) {
    text_.clear();
    rule_->SetKindFromCode(attributes);
  }
}

void HisInfoXMLParser::CloseInDefinition(std::string_view name) {
  if (name == "TradeFields") {
    definition_->sessions.session_count = session_count_;
  } else if (name == "HisInfo") {
    definitions_.push_back(std::move(*definition_));
    definition_.reset();
  } else if (name == "Code" && CurrentElementName() == "Rule" && rule_) {
    rule_->pattern = Utf8ToAnsi(text_);
  } else if (name == "Rule" && rule_) {
    definition_->rules.push_back(std::move(*rule_));
    rule_.reset();
  }
}

// A session that lacks a time still takes its place.
void HisInfoXMLParser::AddSession(const XmlAttributes& attributes) {
  if (session_count_ == kMaxSessions) return;
  const int session = session_count_++;
  const Gbk start = GetAttribute(attributes, "Start");
  const Gbk end = GetAttribute(attributes, "End");
  if (start.empty() || end.empty()) return;
  definition_->sessions.opens[session] = ParseTime(start);
  definition_->sessions.closes[session] = ParseTime(end);
}

}  // namespace vexa
