// Loads the market store and its blocks with one stored file replaced: the first byte chooses the
// file, and the rest is its content.
#include "marketdata/codes/configured_instruments.h"
#include "marketdata/codes/virtual_contracts.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

constexpr const char* kFiles[] = {
    kMarketListFile,
    "..\\data\\SHFE\\nametbl.dat",
    "..\\data\\SHFE\\nametble.dat",
    "..\\data\\SHFE\\real.dat",
    "..\\data\\SHSE\\Finance.dat",
    "..\\cfg\\Block\\BlockType.idx",
    "..\\cfg\\Block\\Block1.idx",
    "..\\cfg\\Block\\7.dat",
    "..\\..\\VexaUser\\blocks.ini",
    "..\\cfg\\vmap4clnt.ini",
    "..\\cfg\\spconfig.ini",
    "..\\cfg\\Trading.ini",
};

void Require(bool holds) {
  if (!holds) std::abort();
}

// Server type 1 with block 7, so that each of the block files is reached.
void WriteBlockIndexes() {
  Bytes types = Hex("00000000 01 41");
  types.resize(4 + 37);
  WriteBytes("..\\cfg\\Block\\BlockType.idx", types);
  Bytes blocks = Hex("0000000000 01000000 07000000 42");
  blocks.resize(9 + 25);
  WriteBytes("..\\cfg\\Block\\Block1.idx", blocks);
}

void CheckMarket(const TMarketData& market) {
  for (size_t type = 0; type <= market.types().size(); ++type) {
    market.IndexToMinute(market.MinuteToIndex(market.clock_minute(), type), type);
  }
  for (const IDS& record : market.instruments()) {
    Require(GetNameRecord(STKPTR::FromNameRecord(&record)) == &record);
    Require(record.type == 0 || record.type < market.types().size());
    Require(record.code.empty() || market.FindStockByCode(record.code)->index <= record.index);
    GetRefPrice(&record);
    IsLxIndexStock(market.index(), "cu2701");
  }
}

void Load(ByteView input) {
  const auto choice = input.Read<uint8_t>();
  if (!choice) return;
  TestStore store;
  store.Unload();
  WriteBlockIndexes();
  WriteBytes(kFiles[*choice % std::size(kFiles)], input);
  store.Reload();
  BuildVirtualContractMaps();

  for (const auto& market : MarketTable()) CheckMarket(*market);
  for (const BLOCK& block : Blocks().BlockTable()) {
    for (const BLKSTKPTR& item : block.items) Require(item.ToStkPtr().IsValid());
  }
}

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  vexa::Load({data, size});
  return 0;
}
