// Loads the market store and its blocks with one stored file replaced: the first byte chooses the
// file, and the rest is its content.
#include "marketdata/calendar/display_zone.h"
#include "marketdata/codes/configured_instruments.h"
#include "marketdata/codes/virtual_contracts.h"
#include "support/home_image.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

// The first byte, modulo the length of the list, is the index here, so a change of order changes
// what saved inputs do.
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
    "..\\cfg\\UserMarket.xml",
    "..\\cfg\\holiday.ini",
    "..\\cfg\\exwkday.ini",
    "..\\cfg\\FridayEx.ini",
    "..\\cfg\\daylight.ini",
    "..\\cfg\\TimeZone.ini",
    "..\\cfg\\ShortName.ini",
    "..\\cfg\\mktcfgEx.ini",
};

void Require(bool holds) {
  if (!holds) std::abort();
}

// Server type 1 with block 7, so that each of the block files is reached.
void WriteBlockIndexes() {
  // A head of 4 bytes, then one record of 37 that begins with the server type. Only 6 bytes are
  // spelled out, and resize adds the other 35.
  Bytes types = Hex("00000000 01 41");
  types.resize(4 + 37);
  WriteBytes("..\\cfg\\Block\\BlockType.idx", types);
  // A head of 9 bytes and one record of 25. The record begins with 07000000, which is 7 in
  // little-endian order and leads to 7.dat.
  Bytes blocks = Hex("0000000000 01000000 07000000 42");
  blocks.resize(9 + 25);
  WriteBytes("..\\cfg\\Block\\Block1.idx", blocks);
}

void CheckCalendar(const TMarketData& market) {
  // A night session on a Friday counts towards the next trading day, so the conversion has to get
  // past the weekend and any holidays in the replaced files. The results are dropped, as the calls
  // only have to return.
  const DateTimeFields friday_night(2026, 10, 16, 21, 30);
  market.FromTradingDate(market.ToTradingDate(friday_night));
  market.IsOpenNow();
  const CReferMgr& zones = CReferMgr::GetInstance();
  zones.DisplayToExchange(market.index(),
                          zones.ExchangeToDisplayFields(market.index(), friday_night));
  zones.ExchangeToUtc(market.index(), friday_night.ToPacked());
}

void CheckMarket(const TMarketData& market) {
  CheckCalendar(market);
  // Runs one past the last type: with 3 types it tries 0 to 3, and the conversions must cope with
  // the index that has no type.
  for (size_t type = 0; type <= market.types().size(); ++type) {
    market.IndexToMinute(market.MinuteToIndex(market.clock_minute(), type), type);
  }
  for (const IDS& record : market.instruments()) {
    Require(GetNameRecord(STKPTR::FromNameRecord(&record)) == &record);
    // Type 0 is allowed even in a market that has no types at all.
    Require(record.type == 0 || record.type < market.types().size());
    // Codes may occur twice, and a search must then find the first or an earlier one. If records 4
    // and 9 share a code, finding 9 would fail the check for record 4.
    Require(record.code.empty() || market.FindStockByCode(record.code)->index <= record.index);
    GetRefPrice(&record);
    IsLxIndexStock(market.index(), "cu2701");
  }
}

HomeImage Prepare(TestStore& store) {
  store.Unload();
  WriteBlockIndexes();
  WriteText("..\\cfg\\Setting.ini", "[Parameter]\nShowShortStockName=1\nTimeZone=1\n");
  return HomeImage(store.root());
}

void Load(ByteView input) {
  static TestStore store;
  static const HomeImage home = Prepare(store);
  const auto choice = input.Read<uint8_t>();
  if (!choice) return;
  // The store is already unloaded here, by Prepare on the first run and by the end of this
  // function on later ones. An input without a first byte returns before anything is loaded.
  home.Restore();
  Overwrite(kFiles[*choice % std::size(kFiles)], input);
  store.Reload();
  BuildVirtualContractMaps();

  for (const auto& market : MarketTable()) CheckMarket(*market);
  for (const BLOCK& block : Blocks().BlockTable()) {
    // A block file may name instruments that do not exist, but none of them may get into a loaded
    // block.
    for (const BLKSTKPTR& item : block.items) Require(item.ToStkPtr().IsValid());
  }
  store.Unload();
}

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  vexa::Load({data, size});
  return 0;
}
