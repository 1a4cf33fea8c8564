#include "sim/info/served_files.h"

#include "platform/os/format.h"
#include "platform/os/profile.h"

namespace vexa {
namespace {

// "0" stands for the section's own market.
Bytes VirtualContracts(const SimWorld& world) {
  Profile file;
  for (const SimMarket& market : world.markets()) {
    const Gbk folder = market.exchange().folder;
    for (const SimInstrument* instrument : market.instruments()) {
      const SimListing& listing = instrument->listing();
      if (!listing.mirrors.empty()) file.Set(folder, listing.code, "0," + listing.mirrors);
    }
  }
  return file.ToBytes();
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
      {"vmap4clnt.ini", {VirtualContracts(world)}},
  };
  for (const SimMarket& market : world.markets()) {
    Bytes list = OptionList(market);
    if (!list.empty()) files[Gbk(market.exchange().folder) + "_option.xml"] = {std::move(list)};
  }
  return files;
}

}  // namespace vexa
