#include "net/login/password_digest.h"

#include <mutex>

#include "core/settings/configure_mgr.h"

namespace vexa {
namespace {

std::mutex digest_mutex;
Gbk held_digest;

}  // namespace

Gbk PasswordDigest() {
  const std::scoped_lock lock(digest_mutex);
  if (!held_digest.empty()) return held_digest;
  return ConfigureMgr::GetInstance().GetString(ConfigFile::kServer, "Server", "Md5Pwd");
}

void HoldPasswordDigest(GbkView digest) {
  const std::scoped_lock lock(digest_mutex);
  held_digest = digest;
}

}  // namespace vexa
