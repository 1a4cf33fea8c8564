// Reads UserMarket.xml into a tree of nodes.
//
// An element is known by its own name and its parent's, and acts on the innermost open <Node>.
// Whatever else the file holds is passed over.
#pragma once

#include <optional>

#include "core/xml_parser.h"
#include "marketdata/user_market/user_market_nodes.h"

namespace vexa {

class UserMarketXMLParser : public CommonParser {
 public:
  void OnStartElement(std::string_view name, const XmlAttributes& attributes,
                      XmlPosition position) override;
  void OnEndElement(std::string_view name, XmlPosition position) override;
  void OnText(std::string_view text, XmlPosition) override { text_ += text; }

  // Hands the top-level nodes over.
  UserMarketNodes GetRootNodes() { return std::move(root_.children); }

 private:
  // The innermost open node if it is of that class, else null.
  template <typename Node>
  Node* Current() {
    return dynamic_cast<Node*>(open_nodes_.back());
  }
  Gbk GetText() const { return Utf8ToAnsi(text_); }

  void OpenNode(GbkView category);
  void ReadBlock(const XmlAttributes& attributes);
  void CloseName(std::string_view parent);
  void CloseRule();

  CUserMarketBranchNode root_;
  // Null stands for a node that is no part of the tree.
  std::vector<CUserMarketBaseNode*> open_nodes_{&root_};
  std::optional<CUserMarketRule> rule_;
  std::string text_;
};

}  // namespace vexa
