/*
 * Keeps the last server, security choice, save flag and account names in the shared consign
 * profile. Load reads them for the form, Remember updates them after a login has started, and
 * ForgetAccounts removes the names alone. Accounts are read through SavedAccounts, which
 * understands both the single key and the numbered list, while writing uses the numbered list.
 */
#include "tradewindow/login/saved_logins.h"

#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "tradegw/trade_gateway.h"
#include "tradewindow/frame/stored_layout.h"

namespace vexa {
namespace {

constexpr GbkView kLoginSection = TradeGetSystemTag();
constexpr GbkView kAccountCountKey = "AccountCount";
// Older files hold one account, and no count.
constexpr GbkView kOnlyAccountKey = "Account";

Gbk SavedAccountKey(int number) { return FormatGbk("Account%d", number); }

// No more than there are keys, whatever the file claims; negative without a count.
int SavedAccountCount(const Profile& file) {
  const auto keys = static_cast<int>(file.Entries(kLoginSection).size());
  // A count of 1000 in a section with 6 keys gives 6; a missing count gives min(-1, 6), which is
  // -1.
  return std::min(file.GetInt(kLoginSection, kAccountCountKey, -1), keys);
}

QStringList SavedAccounts(const Profile& file) {
  const int count = SavedAccountCount(file);
  QStringList accounts;
  if (count < 0) accounts.append(file.GetString(kLoginSection, kOnlyAccountKey).ToQString());
  for (int number = 0; number < count; ++number) {
    accounts.append(file.GetString(kLoginSection, SavedAccountKey(number)).ToQString());
  }
  // QString() equals an empty string too, so missing and blank entries both drop out.
  accounts.removeAll(QString());
  return accounts;
}

}  // namespace

SavedLogins SavedLogins::Load() {
  const auto file = LoadProfile(SharedConsignFile());
  return {.server = file->GetInt(kLoginSection, "server", 0),
          .save_account = file->GetInt(kLoginSection, "SaveAccount", 1) != 0,
          .accounts = SavedAccounts(*file)};
}

bool SavedLogins::Remember(int server, int security, bool save_account, const QString& account) {
  return EditProfile(SharedConsignFile(), [&](Profile& file) {
    file.Set(kLoginSection, "server", FormatGbk("%i", server));
    file.Set("UI", "SecType", FormatGbk("%i", security));
    file.Set(kLoginSection, "SaveAccount", FormatGbk("%i", int{save_account}));
    QStringList accounts = SavedAccounts(file);
    // The server, security choice and flag are already set, so they are kept even when the list
    // needs no change. The return leaves only the lambda, and value(0) of an empty list is an
    // empty string.
    if (!save_account || accounts.value(0) == account) return;

    // With A, B, C saved, a login as C gives C, A, B, written as Account0 to Account2 with a count
    // of 3. Removing first prevents a duplicate.
    accounts.removeAll(account);
    accounts.prepend(account);
    for (int number = 0; number < accounts.size(); ++number) {
      file.Set(kLoginSection, SavedAccountKey(number), Gbk(accounts[number]));
    }
    file.Set(kLoginSection, kAccountCountKey, FormatGbk("%d", accounts.size()));
  });
}

bool SavedLogins::ForgetAccounts() {
  return EditProfile(SharedConsignFile(), [](Profile& file) {
    // Taken before any key is removed, because the count is capped by the number of keys and would
    // shrink with them.
    const int count = SavedAccountCount(file);
    file.RemoveKey(kLoginSection, kOnlyAccountKey);
    for (int number = 0; number < count; ++number) {
      file.RemoveKey(kLoginSection, SavedAccountKey(number));
    }
    // Zero means an empty list, whereas no count would send SavedAccounts to the single key.
    file.Set(kLoginSection, kAccountCountKey, "0");
  });
}

}  // namespace vexa
