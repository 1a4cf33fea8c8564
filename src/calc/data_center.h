// The registry of data centres.
//
//   if (DataCenter::Get<OptionsDataCenter>().IsOption(stock)) ...
//
// LoadAll replaces every centre, so fetch one at each use. There is no lock: nothing else may use
// the registry while the login thread loads it.
#pragma once

#include <map>
#include <memory>
#include <optional>

#include "calc/common_data_center.h"
#include "platform/os/messages.h"

namespace vexa {

// Posted to the login window ahead of each step of the load.
struct DataCenterLoading {
  static constexpr Msg kId = Msg::kLoginDataCenter;
  // Nothing for the start of the whole load.
  std::optional<DataCenterType> center;
};

class DataCenter {
 public:
  static DataCenter& GetInstance();
  // Deletes the registry with its centres.
  static void ReleaseInstance();

  template <typename Center>
  static Center& Get() {
    return static_cast<Center&>(*GetInstance().GetCenter(Center::kType));
  }

  // Before LoadAll, an empty centre. Null for a number that is no type.
  CommonDataCenter* GetCenter(DataCenterType type);
  // Needs the markets loaded.
  void LoadAll(Handle login_window = Handle::kNone);
  void DestroyAll() { centers_.clear(); }

 private:
  DataCenter() = default;

  CommonDataCenter* CreateCenter(DataCenterType type);

  std::map<DataCenterType, std::unique_ptr<CommonDataCenter>> centers_;
};

}  // namespace vexa
