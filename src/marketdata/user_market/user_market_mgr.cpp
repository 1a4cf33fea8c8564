#include "marketdata/user_market/user_market_mgr.h"

#include "marketdata/user_market/user_market_parser.h"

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

}  // namespace vexa
