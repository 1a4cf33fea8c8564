// How a user gets to a contract: down the lists of products and series, or by a short-cut.
#pragma once

#include <span>

#include <QStringList>

#include "tradesession/contracts/contract_table.h"
#include "tradesession/settings/shortcuts.h"

namespace vexa {

enum class ContractLevel { kContracts, kProducts, kSeries };

struct ContractList {
  ContractLevel level = ContractLevel::kContracts;
  QStringList texts;
};

ContractList ListTradableProducts(const ContractTable& table);
// What an entry of the products or of the series leads to: an option product to its series, any
// other to contracts. Empty for an entry of the contracts.
ContractList ListContracts(const ContractTable& table, ContractLevel level, GbkView entry);

enum class ShortcutRule {
  // The panels': each record in turn, on what the earlier ones have made of the text.
  kChained,
  // The trade window's own entry: the first record that fits.
  kFirst,
};

// The text itself when it is no short-cut.
Gbk ResolveShortcut(std::span<const ShortContractName> shortcuts, GbkView text, ShortcutRule rule);

// Whether the user may not have finished: "m2605" is the start of "m2605-C-3000".
bool BeginsLongerCode(const ContractTable& table, GbkView text);

// What a press that orders is told when there is no contract. A view may show a main one.
QString MissingContractText(const QString& typed, bool shows_main);

}  // namespace vexa
