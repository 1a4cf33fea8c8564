#include "shell/login/credentials.h"

#include "calc/common_calculator.h"
#include "core/settings/setting_changes.h"
#include "net/login/account.h"
#include "platform/os/files/profile_files.h"

namespace vexa {
namespace {

constexpr GbkView kLoginSection = "Server";
constexpr size_t kMaxPrefixSize = 4;
constexpr size_t kMaxAccountSize = 31;

Gbk Setting(GbkView key) {
  return ConfigureMgr::GetInstance().GetString(ConfigFile::kServer, kLoginSection, key);
}

Gbk AccountPrefix() {
  const Gbk prefix = GetProfileString("..\\cfg\\usersetting.ini", "Parameter", "Prefix");
  return prefix.view().Left(kMaxPrefixSize);
}

Gbk StoredAccount() { return WithoutAccountPrefix(AccountName().view().Left(kMaxAccountSize)); }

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

Gbk KnownDigest() {
  const Gbk digest = PasswordDigest();
  return digest.empty() ? StoredDigest() : digest;
}

// The older forms go in the same write, as the login may depend on them until then.
SettingChanges DigestChanges(GbkView digest) {
  return SettingChanges(ConfigFile::kServer, kLoginSection)
      .SetString("Md5Pwd", digest)
      .SetString("SafePwd", {})
      .SetString("Password", {});
}

// What fails here is tried again, and reported, when the user logs in.
void TidyStoredPassword(GbkView digest) { std::ignore = DigestChanges(digest).Save(); }

}  // namespace

Gbk WithoutAccountPrefix(GbkView account) {
  const Gbk prefix = AccountPrefix();
  return account.StartsWith(prefix) ? account.Mid(prefix.size()) : account;
}

Credentials LoadCredentials() {
  if (!ConfigureMgr::GetInstance().GetBool(ConfigFile::kServer, kLoginSection, "SavePass", true)) {
    TidyStoredPassword({});
    return {.save = false};
  }
  const Gbk digest = StoredDigest();
  if (!digest.empty()) TidyStoredPassword(digest);

  const Gbk account = StoredAccount();
  if (account.empty()) return {Setting("DefaultLogin"), Setting("DefaultLogin")};
  return {account, digest.empty() ? GbkView() : kKnownPassword};
}

bool StoreCredentials(const Credentials& credentials) {
  const Gbk account = (AccountPrefix() + credentials.account).view().Left(kMaxAccountSize);
  const bool known = credentials.password == kKnownPassword;
  const Gbk digest = known ? KnownDigest() : DigestOf(credentials.password);
  HoldPasswordDigest(digest);

  const bool saved = DigestChanges(credentials.save ? digest : Gbk())
                         .SetInt("SavePass", credentials.save)
                         .SetString("UserName", account)
                         .Save();
  HoldAccountName(saved ? Gbk() : account);
  return saved;
}

}  // namespace vexa
