// The trading hours that were in force on a past day. The market list knows only today's.
#pragma once

#include <map>

#include "calc/common_data_center.h"
#include "calc/sessions/former_hours.h"
#include "core/time/date_time_fields.h"

namespace vexa {

inline constexpr char kHisInfoPath[] = "..\\cfg\\HisInfos.xml";

class HisInfoDataCenter final : public CommonDataCenter {
 public:
  static constexpr DataCenterType kType = DataCenterType::kSessions;

  // A file that is not well formed gives nothing.
  void Load() override;

  // The former hours that cover the date, or else the instrument's stock type as it is now. Of
  // former hours only the sessions and their total are set. Null when there is no such instrument.
  const StockTypeInfo* GetSessionInfo(STKPTR stock, const DateTimeFields& date) const;
  // Of those that expire after the date, the earliest to expire, and then the first in the file.
  const HisInfoData* FindDefinition(STKPTR stock, const DateTimeFields& date) const;

 private:
  // Puts the sessions on one rising axis, on which the hours after midnight count on from 24.
  static void ShiftSessions(StockTypeInfo& day);

  // By expiry date.
  std::multimap<Gbk, HisInfoData> definitions_;
};

}  // namespace vexa
