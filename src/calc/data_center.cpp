/*
 * Creates, keeps and hands out the data centres, one for each type, through a single registry
 * object. The registry is made on first use and a centre on first request, so a lookup ahead of
 * the load meets a centre that has loaded nothing. LoadAll drops what exists, creates the whole
 * set afresh and then loads it one by one, telling the login window before each step.
 */
#include "calc/data_center.h"

#include <utility>

#include "calc/bonds/bonds_data_center.h"
#include "calc/options/options_data_center.h"
#include "calc/sessions/former_hours_center.h"
#include "calc/status_bar/status_bar_indices.h"

namespace vexa {
namespace {

// Never deleted at exit, when the modules that the centres have signed up with may be gone.
DataCenter* data_center = nullptr;

// The class made for a type must be the one whose kType is that type, as DataCenter::Get casts to
// it without a check.
std::unique_ptr<CommonDataCenter> MakeCenter(DataCenterType type) {
  switch (type) {
    case DataCenterType::kOptions:
      return std::make_unique<OptionsDataCenter>();
    case DataCenterType::kStatusBar:
      return std::make_unique<SBStockDataCenter>();
    case DataCenterType::kBonds:
      return std::make_unique<BondsDataCenter>();
    case DataCenterType::kSessions:
      return std::make_unique<HisInfoDataCenter>();
  }
  return nullptr;
}

}  // namespace

DataCenter& DataCenter::GetInstance() {
  if (!data_center) data_center = new DataCenter;
  return *data_center;
}

// The pointer is cleared before the centres are destroyed, and a repeated call deletes null, which
// does nothing.
void DataCenter::ReleaseInstance() { delete std::exchange(data_center, nullptr); }

CommonDataCenter* DataCenter::GetCenter(DataCenterType type) {
  const auto known = centers_.find(type);
  return known != centers_.end() ? known->second.get() : CreateCenter(type);
}

CommonDataCenter* DataCenter::CreateCenter(DataCenterType type) {
  std::unique_ptr<CommonDataCenter> center = MakeCenter(type);
  return center ? (centers_[type] = std::move(center)).get() : nullptr;
}

void DataCenter::LoadAll(Handle login_window) {
  using enum DataCenterType;
  Post(login_window, DataCenterLoading{});
  DestroyAll();
  // The whole set exists before the first Load, so a centre that asks for another while loading
  // gets the object that stays.
  for (const DataCenterType type : {kOptions, kStatusBar, kBonds, kSessions}) CreateCenter(type);
  // The map is sorted by the enum's numbers, and these set the load order.
  for (const auto& [type, center] : centers_) {
    Post(login_window, DataCenterLoading{type});
    center->Load();
  }
}

}  // namespace vexa
