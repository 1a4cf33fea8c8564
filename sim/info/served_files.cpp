#include "sim/info/served_files.h"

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

}  // namespace

std::map<Gbk, ServedFile> StandardFiles(const SimWorld& world) {
  return {
      {"vmap4clnt.ini", {VirtualContracts(world)}},
  };
}

}  // namespace vexa
