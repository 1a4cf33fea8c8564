/*
 * Holds the one tree of user markets and replaces it from a file.
 */
#include "marketdata/user_market/user_market_mgr.h"

#include "core/saving.h"
#include "marketdata/user_market/user_market_parser.h"
#include "platform/os/files/file.h"

namespace vexa {

CUserMarketMgr& CUserMarketMgr::GetInstance() {
  static CUserMarketMgr markets;
  return markets;
}

bool CUserMarketMgr::Load(const Path& file) {
  Clear();
  UserMarketXMLParser parser;
  if (!parser.Parse(file)) return false;
  root_.children = parser.GetRootNodes();
  return true;
}

bool CUserMarketMgr::LoadDefault() {
  const Path file = "..\\cfg\\UserMarket.xml";
  if (Load(file)) return true;
  // Load fails alike for a missing file and a malformed one. Only a file that can be read is set
  // aside.
  if (ReadWholeFile(file)) SetAside(file);
  return false;
}

}  // namespace vexa
