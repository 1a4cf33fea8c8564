#include "net/login/data_links.h"

#include "net/info/info_client.h"
#include "net/realtime/realtime_client.h"

namespace vexa {

bool DataLinks::ConnectRealTime(GbkView user_name) {
  if (!real_time) real_time.Create();
  if (real_time->ConnectAndLogin(user_name)) return true;
  real_time.Reset();
  return false;
}

void DataLinks::PublishInformation() {
  NormalClient.TakeFrom(information);
  std::ignore = NormalClient->ArmAsyncSelect();
}

void DataLinks::PublishRealTime() {
  RealDataClient.TakeFrom(real_time);
  std::ignore = RealDataClient->ArmAsyncSelect();
}

void DataLinks::Abort() {
  information.Abort();
  real_time.Abort();
}

void DataLinks::Reset() {
  information.Reset();
  real_time.Reset();
}

}  // namespace vexa
