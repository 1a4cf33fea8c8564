#include "sim/info/served_files.h"

#include "platform/os/files/profile.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

// Empty where the market does not list the issue.
GbkView CodeIn(const SimBondIssue& issue, uint16_t market_code) {
  const auto listing = std::ranges::find(issue.listings, market_code, &SimListing::market_code);
  return listing == issue.listings.end() ? GbkView() : listing->code.view();
}

Bytes ConversionFactors(const SimBonds& bonds) {
  using namespace market_code;
  Gbk table = "合约代码,银行间,上海,深圳,转换因子\r\n";
  for (const SimBondIssue& issue : bonds.issues) {
    for (const auto& [future, factor] : issue.conversion_factors) {
      table += FormatGbk("%s,%s,%s,%s,%.4f\r\n", future, CodeIn(issue, kInterbank),
                         CodeIn(issue, kShse), CodeIn(issue, kSzse), factor);
    }
  }
  return ByteView(table).ToBytes();
}

// One item for each future that has options; empty for a market without any.
Bytes OptionList(const SimMarket& market) {
  std::map<Gbk, const SimListing*> first_options;
  for (const SimInstrument* instrument : market.instruments()) {
    const SimListing& listing = instrument->listing();
    if (!listing.written_on.empty()) first_options.emplace(listing.written_on, &listing);
  }
  if (first_options.empty()) return {};
  Gbk list = FormatGbk("<Root>\n  <Class Market=\"%s\"/>\n  <List>\n", market.exchange().folder);
  for (const auto& [future, option] : first_options) {
    list += FormatGbk("    <Item Code=\"%s\" T3003=\"%.0f\" T3006=\"%.0f\"/>\n", future,
                      option->tagged_values.at(RtTag::kExerciseStyle),
                      option->tagged_values.at(RtTag::kContractUnit));
  }
  return ByteView(list += "  </List>\n</Root>\n").ToBytes();
}

}  // namespace

std::map<Gbk, ServedFile> StandardFiles(const SimWorld& world) {
  std::map<Gbk, ServedFile> files = {
      {"BondsInfo.dat", {ByteView::OfAll(world.bonds().terms).ToBytes()}},
      {"ChangeFactor.csv", {ConversionFactors(world.bonds())}},
      {kVirtualContractsFile, VirtualContractsFile(world)},
  };
  for (const SimMarket& market : world.markets()) {
    Bytes list = OptionList(market);
    if (!list.empty()) files[Gbk(market.exchange().folder) + "_option.xml"] = {std::move(list)};
  }
  return files;
}

// "0" stands for the section's own market.
ServedFile VirtualContractsFile(const SimWorld& world) {
  Profile file;
  for (const SimMarket& market : world.markets()) {
    const Gbk folder = market.exchange().folder;
    for (const SimInstrument* instrument : market.instruments()) {
      const SimListing& listing = instrument->listing();
      if (!listing.mirrors.empty()) file.Set(folder, listing.code, "0," + listing.mirrors);
    }
  }
  return {file.ToBytes()};
}

}  // namespace vexa
