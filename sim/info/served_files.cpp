/*
 * Makes the files that the server offers for download, keyed by the path under which they are
 * asked for. Bond terms, conversion factors, virtual contracts and option lists are drawn from the
 * simulated world, while the industry blocks come from a fixed table here. StandardFiles gathers
 * them into one map, and the builders only return bytes or add entries to it.
 */
#include "sim/info/served_files.h"

#include "marketdata/block/server_blocks.h"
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
  // The columns of this heading and the arguments of the row below must keep the same order.
  Gbk table = "合约代码,银行间,上海,深圳,转换因子\r\n";
  for (const SimBondIssue& issue : bonds.issues) {
    // Each pair of an issue and a future gets a row. An issue that a market does not list leaves
    // that column empty, so the later columns keep their places.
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
    // Only the first option met for a future is kept, since emplace leaves an existing key alone.
    // Its exercise style and contract unit then speak for the whole series, and it must have both
    // tags, as at() throws without them.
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

// Of each industry its shares.
constexpr std::pair<const char*, const char*> kIndustries[] = {
    {"银行", "600000 600036 601398 000001"}, {"有色金属", "600362 600547 601600 601899 000630"},
    {"石油煤炭", "600028 601088 601857"},    {"食品饮料", "600519 600887 000858"},
    {"家用电器", "000333 000651"},
};
// This number ties two files together: it stands in the list of groups and in the name of the
// group's own index, Block7.idx.
constexpr uint8_t kIndustryGroup = 7;
// The terminal is shipped with the block of this one.
constexpr uint8_t kMainContractsGroup = 1;
constexpr uint32_t kFirstIndustry = 7001;

// The terminal skips some bytes at the head of each.
template <Record... T>
Bytes BlockFile(size_t skipped, const T&... records) {
  Bytes file(skipped);
  (AppendRecord(file, records), ...);
  return file;
}

// The files form three levels. BlockType.idx names the groups, Block7.idx names the industries
// with their numbers, and 7001.dat to 7005.dat hold the shares of one industry each.
void AddBlockFiles(std::map<Gbk, ServedFile>& files) {
  constexpr size_t kGroupsHead = 4;
  constexpr size_t kListHead = 5;
  files["Block\\BlockType.idx"] = {
      BlockFile(kGroupsHead, ServerBlockType{kMainContractsGroup, Gbk("主力").view()},
                ServerBlockType{kIndustryGroup, Gbk("行业").view()})};
  // The count is written ahead of the entries, so the loop must add exactly one entry for each
  // industry.
  Bytes industries = BlockFile(kListHead, static_cast<uint32_t>(std::size(kIndustries)));
  uint32_t number = kFirstIndustry;
  for (const auto& [name, codes] : kIndustries) {
    const Gbk listed(codes);
    const std::vector<GbkView> shares = listed.view().Split(' ');
    Bytes items = BlockFile(kListHead, static_cast<uint16_t>(shares.size()));
    for (const GbkView code : shares) {
      // The first digit decides the market: 600000 goes to Shanghai and 000001 to Shenzhen. This
      // holds for the codes in the table above.
      const bool in_shanghai = code.StartsWith("6");
      AppendRecord(items,
                   ServerBlockItem{in_shanghai ? market_code::kShse : market_code::kSzse, code});
    }
    // The file takes its name before the entry below raises the number, so both carry the same
    // one.
    files[FormatGbk("Block\\%u.dat", number)] = {std::move(items)};
    AppendRecord(industries, ServerBlockEntry{number++, Gbk(name).view()});
  }
  files[FormatGbk("Block\\Block%u.idx", unsigned{kIndustryGroup})] = {std::move(industries)};
}

}  // namespace

std::map<Gbk, ServedFile> StandardFiles(const SimWorld& world) {
  std::map<Gbk, ServedFile> files = {
      {"BondsInfo.dat", {ByteView::OfAll(world.bonds().terms).ToBytes()}},
      {"ChangeFactor.csv", {ConversionFactors(world.bonds())}},
      {kVirtualContractsFile, VirtualContractsFile(world)},
  };
  AddBlockFiles(files);
  for (const SimMarket& market : world.markets()) {
    Bytes list = OptionList(market);
    // A market without options gets no file at all, rather than an empty one.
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
      // The folder is the section and the listing's code the key. The leading "0," puts the market
      // before the mirrored contract, so mirrors of "X" are stored as "0,X".
      if (!listing.mirrors.empty()) file.Set(folder, listing.code, "0," + listing.mirrors);
    }
  }
  return {file.ToBytes()};
}

}  // namespace vexa
