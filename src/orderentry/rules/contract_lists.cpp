#include "orderentry/rules/contract_lists.h"

#include <set>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"

namespace vexa {
namespace {

Gbk SeriesKeyOfContract(const CContractInfo& contract) {
  return contract.is_option ? CalcCenter::Get<OptionsCalculator>().GetSeriesKey(contract.stock)
                            : Gbk();
}

ContractList ListSeriesOfProduct(const ContractTable& table, GbkView product) {
  std::set<Gbk> keys;
  for (const CContractInfo& contract : table.all()) {
    if (contract.GetDisplayName() == product) keys.insert(SeriesKeyOfContract(contract));
  }
  keys.erase(Gbk());
  ContractList list{ContractLevel::kSeries};
  for (const Gbk& key : keys) list.texts.append(key.ToQString());
  return list;
}

bool IsOptionProduct(const ContractTable& table, GbkView product) {
  return std::ranges::any_of(table.names(), [&](const ContractNameList& name) {
    return name.is_option && name.display_name == product;
  });
}

}  // namespace

ContractList ListTradableProducts(const ContractTable& table) {
  ContractList list{ContractLevel::kProducts};
  for (const ContractNameList& name : table.names())
    list.texts.append(name.display_name.ToQString());
  return list;
}

ContractList ListContracts(const ContractTable& table, ContractLevel level, GbkView entry) {
  if (level == ContractLevel::kContracts || entry.empty()) return {};
  const bool of_product = level == ContractLevel::kProducts;
  if (of_product && IsOptionProduct(table, entry)) return ListSeriesOfProduct(table, entry);

  ContractList list;
  for (const CContractInfo& contract : table.all()) {
    const Gbk group = of_product ? contract.GetDisplayName() : SeriesKeyOfContract(contract);
    if (group == entry) list.texts.append(contract.instrument_id.ToQString());
  }
  return list;
}

Gbk ResolveShortcut(std::span<const ShortContractName> shortcuts, GbkView text, ShortcutRule rule) {
  for (const ShortContractName& record : shortcuts) {
    if (text.empty() || !EqualsIgnoringCase(record.shortcut, text)) continue;
    text = record.code;
    if (rule == ShortcutRule::kFirst) break;
  }
  return text;
}

bool BeginsLongerCode(const ContractTable& table, GbkView text) {
  return std::ranges::any_of(table.all(), [&](const CContractInfo& contract) {
    const GbkView code = contract.instrument_id;
    return code.size() > text.size() && EqualsIgnoringCase(code.Left(text.size()), text);
  });
}

QString MissingContractText(const QString& typed, bool shows_main) {
  return typed.isEmpty() && shows_main ? "主连不能交易，请选择具体月份" : "请先选择合约";
}

}  // namespace vexa
