#include "shell/login/credentials.h"

#include "calc/common_calculator.h"
#include "core/settings/configure_mgr.h"
#include "net/login/password_digest.h"
#include "platform/os/files/profile_files.h"

namespace vexa {
namespace {

constexpr GbkView kSection = "Server";
constexpr size_t kMaxPrefixSize = 4;
constexpr size_t kMaxAccountSize = 31;

Gbk Setting(GbkView key) {
  return ConfigureMgr::GetInstance().GetString(ConfigFile::kServer, kSection, key);
}

bool SetSetting(GbkView key, GbkView value) {
  return ConfigureMgr::GetInstance().SetString(ConfigFile::kServer, kSection, key, value);
}

Gbk AccountPrefix() {
  const Gbk prefix = GetProfileString("..\\cfg\\usersetting.ini", "Parameter", "Prefix");
  return prefix.view().Left(kMaxPrefixSize);
}

Gbk StoredAccount() {
  return WithoutAccountPrefix(Setting("UserName").view().Left(kMaxAccountSize));
}

Gbk DigestOf(GbkView password) { return CommonCalculator::Md5Hex(ByteView(password)); }

// The digest, or that of a password in one of the older forms.
Gbk StoredDigest() {
  if (Gbk digest = Setting("Md5Pwd"); !digest.empty()) return digest;
  const Gbk encrypted = Setting("SafePwd");
  const Gbk password = encrypted.empty()
                           ? Setting("Password")
                           : CommonCalculator::AesDecryptHex(encrypted, Setting("SafePwdKey"));
  return password.empty() ? Gbk() : DigestOf(password);
}

// The older forms go only once nothing depends on them.
void StoreDigest(GbkView digest) {
  if (!SetSetting("Md5Pwd", digest)) return;
  SetSetting("SafePwd", {});
  SetSetting("Password", {});
}

}  // namespace

Gbk WithoutAccountPrefix(GbkView account) {
  const Gbk prefix = AccountPrefix();
  return account.StartsWith(prefix) ? account.Mid(prefix.size()) : account;
}

Credentials LoadCredentials() {
  if (!ConfigureMgr::GetInstance().GetBool(ConfigFile::kServer, kSection, "SavePass", true)) {
    StoreDigest({});
    return {.save = false};
  }
  const Gbk digest = StoredDigest();
  if (!digest.empty()) StoreDigest(digest);

  const Gbk account = StoredAccount();
  if (account.empty()) return {Setting("DefaultLogin"), Setting("DefaultLogin")};
  return {account, digest.empty() ? GbkView() : kKnownPassword};
}

void StoreCredentials(const Credentials& credentials) {
  ConfigureMgr::GetInstance().SetInt(ConfigFile::kServer, kSection, "SavePass", credentials.save);
  const Gbk account = AccountPrefix() + credentials.account;
  SetSetting("UserName", account.view().Left(kMaxAccountSize));

  const bool known = credentials.password == kKnownPassword;
  const Gbk digest = known ? PasswordDigest() : DigestOf(credentials.password);
  HoldPasswordDigest(digest);
  StoreDigest(credentials.save ? digest : Gbk());
}

}  // namespace vexa
