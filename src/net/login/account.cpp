#include "net/login/account.h"

#include <mutex>

#include "core/settings/configure_mgr.h"

namespace vexa {
namespace {

class HeldSetting {
 public:
  explicit HeldSetting(GbkView key) : key_(key) {}

  Gbk Get() {
    const std::scoped_lock lock(mutex_);
    if (!held_.empty()) return held_;
    return ConfigureMgr::GetInstance().GetString(ConfigFile::kServer, "Server", key_);
  }

  void Hold(GbkView value) {
    const std::scoped_lock lock(mutex_);
    held_ = value;
  }

 private:
  const GbkView key_;
  std::mutex mutex_;
  Gbk held_;
};

HeldSetting account_name("UserName");
HeldSetting password_digest("Md5Pwd");

}  // namespace

Gbk AccountName() { return account_name.Get(); }

Gbk PasswordDigest() { return password_digest.Get(); }

void HoldAccountName(GbkView name) { account_name.Hold(name); }

void HoldPasswordDigest(GbkView digest) { password_digest.Hold(digest); }

}  // namespace vexa
