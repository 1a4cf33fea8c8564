/*
 * Builds the node tree while the XML is being read. A stack of raw pointers follows the open
 * <Node> elements, with the root at its bottom, while the tree itself owns the nodes. Attributes
 * are taken when an element opens and its text when it closes; a rule is collected in rule_ and
 * moves to its leaf at the end. Elements in an unsuitable place find no node of the right class
 * and change nothing.
 */
#include "marketdata/user_market/user_market_parser.h"

namespace vexa {
namespace {

std::unique_ptr<CUserMarketBaseNode> MakeNode(GbkView category) {
  if (category == "Branch") return std::make_unique<CUserMarketBranchNode>();
  if (category == "Splitter") return std::make_unique<CUserMarketSplitterNode>();
  if (category == "Leaf") return std::make_unique<CUserMarketLeafNode>();
  if (category == "Hidden") return std::make_unique<CUserMarketHiddenNode>();
  if (category == "BlockRef") return std::make_unique<CUserMarketBlockRefNode>();
  return nullptr;
}

}  // namespace

void UserMarketXMLParser::OnStartElement(std::string_view name, const XmlAttributes& attributes,
                                         XmlPosition position) {
  // Read before the base class is told of the new element, so this is still the parent.
  const std::string_view parent = CurrentElementName();
  // Text is gathered from all elements alike, so it is emptied wherever a text that will be used
  // begins.
  if (name == "MenuName" || name == "Name" || name == "Code") text_.clear();

  if (name == "Node" && parent == "Nodes") {
    OpenNode(GetAttribute(attributes, "Category"));
  } else if (name == "Block" && parent == "Node") {
    ReadBlock(attributes);
  } else if (name == "Rule" && parent == "Rules") {
    // An unknown category leaves rule_ empty, and its <Code> and closing tag are then passed over.
    rule_ = CUserMarketRule::FromAttributes(attributes);
  } else if (name == "Code" && parent == "Rule" && rule_) {
    rule_->SetKindFromCode(attributes);
  }
  CommonParser::OnStartElement(name, attributes, position);
}

void UserMarketXMLParser::OnEndElement(std::string_view name, XmlPosition position) {
  // The base class goes first here, so that the current element is the parent again.
  CommonParser::OnEndElement(name, position);
  const std::string_view parent = CurrentElementName();

  if (name == "Node" && parent == "Nodes") {
    // OpenNode pushes for each such element, even a null, so the pops stay in balance and the root
    // remains.
    open_nodes_.pop_back();
  } else if (name == "MenuName") {
    if (auto* node = Current<CUserMarketBaseNode>()) node->menu_name = GetText();
  } else if (name == "Name") {
    CloseName(parent);
  } else if (name == "Code" && parent == "Rule" && rule_) {
    rule_->pattern = GetText();
  } else if (name == "Rule") {
    CloseRule();
  } else if (name == "Rules") {
    // Waits until all rules are in. A <Block> opened later would set the type anew.
    if (auto* leaf = Current<CUserMarketLeafNode>()) leaf->DeriveTypeFromRules();
  }
}

void UserMarketXMLParser::OpenNode(GbkView category) {
  // Only a branch takes children. Below a leaf or an unknown node, null is pushed, which shuts out
  // the whole subtree.
  auto* branch = Current<CUserMarketBranchNode>();
  std::unique_ptr<CUserMarketBaseNode> node = branch ? MakeNode(category) : nullptr;
  // The pointer is taken before ownership moves to the branch. It stays valid while the list of
  // children grows, as the nodes themselves do not move.
  open_nodes_.push_back(node.get());
  if (node) branch->children.push_back(std::move(node));
}

void UserMarketXMLParser::ReadBlock(const XmlAttributes& attributes) {
  if (auto* node = Current<CUserMarketBlockNode>()) {
    node->identity = GetAttribute(attributes, "Identity").view();
  }
  if (auto* leaf = Current<CUserMarketLeafNode>()) {
    leaf->title = static_cast<uint8_t>(GetAttribute(attributes, "Title").view().ToInt());
    leaf->SetTypeFromText(GetAttribute(attributes, "Type"));
  }
}

void UserMarketXMLParser::CloseName(std::string_view parent) {
  if (parent == "Block") {
    if (auto* node = Current<CUserMarketBlockNode>()) node->name = GetText();
  } else if (parent == "Alias") {
    if (auto* leaf = Current<CUserMarketLeafNode>()) leaf->aliases.push_back(GetText());
  }
}

void UserMarketXMLParser::CloseRule() {
  auto* leaf = Current<CUserMarketLeafNode>();
  if (leaf && rule_) leaf->rules.push_back(std::move(*rule_));
  // Emptied so that a <Rule> outside <Rules>, which starts no rule, cannot add the moved-from one
  // again.
  rule_.reset();
}

}  // namespace vexa
