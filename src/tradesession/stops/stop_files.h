// How stops are stored in the account's folder.
#pragma once

#include <map>

#include "platform/os/files/file.h"
#include "platform/os/files/profile.h"
#include "tradesession/book/position.h"

namespace vexa {

// Of the position's file in the folder "stoporder". The contract is named by its StoredCode.
Gbk StopFileName(GbkView stored_code, const PositionKey& key);
// Always in the newer form, "vxstop2". The stops go by so many of that trading day's fills.
Bytes EncodeStopFile(const StopOrderPointer& stops, int32_t trading_day = 0, size_t fills = 0);
// The same of a stored one, as far as it tells.
size_t FillsKnownTo(ByteView content, int32_t trading_day);
// Whether it is a whole file of a version that we know.
bool IsStopFile(ByteView content);
// The valid entries that still hold on `trading_day`; none for a foreign file.
StopOrderPointer DecodeStopFile(ByteView content, int32_t trading_day);
// The valid entries that held until an earlier one.
StopOrderPointer DecodeExpiredStops(ByteView content, int32_t trading_day);

// It held one setting for a whole position.
inline constexpr char kLegacyFile[] = "stopordr.ini";
StopOrderPointer ReadLegacyStops(const Profile& file, const InvestorPosition_Lite& position);

// What names an order before it has its number.
Gbk StoredName(const OrderName& name);

// The stops that an opening order is to arm when it fills, which may be after a restart.
struct OrderStops {
  bool IsSet() const { return IsPriceSet(stop_loss) || IsPriceSet(take_profit); }

  double stop_loss = 0;
  double trailing_distance = 0;
  double take_profit = 0;
};

// scriptorder.ini.
class OrderStopFile {
 public:
  // Starts the file afresh when it is of another trading day, whose numbers would mean other
  // orders.
  OrderStopFile(const Path& account_folder, int32_t trading_day);

  OrderStops Read(int order_number) const;
  // When this fails they still hold for as long as the session lasts.
  [[nodiscard]] bool Write(int order_number, const OrderStops& stops);
  // For an order that is about to leave. Should the program die, its first report tells its number.
  void KeepSent(const OrderName& order, const OrderStops& stops);
  // Not set if it had none.
  OrderStops TakeSent(const OrderName& order);

 private:
  bool IsOfToday(const Profile& file) const;
  bool Save(const std::function<void(Profile&)>& edit, const SaveOptions& options = {}) const;

  Path path_;
  Gbk day_;
  std::map<int, OrderStops> written_;
  std::map<Gbk, OrderStops> sent_;
};

}  // namespace vexa
