/*
 * Checks how login data are kept between starts: the account in plain form, the password as a
 * digest, and a fixed placeholder shown in its place. StoreCredentials and LoadCredentials work
 * with the server settings file and with a digest held in memory.
 */
#include "shell/login/credentials.h"

#include <gtest/gtest.h>

#include "core/settings/configure_mgr.h"
#include "net/login/account.h"
#include "platform/os/files/profile_files.h"
#include "support/core/core_home.h"

namespace vexa {
namespace {

constexpr GbkView kDigestOfAbc = "900150983CD24FB0D6963F7D28E17F72";

class StoredLogin : public testing::Test {
 protected:
  // The held digest outlives a single test, so it is cleared before and after each one.
  StoredLogin() { HoldPasswordDigest({}); }
  ~StoredLogin() override { HoldPasswordDigest({}); }

  void Given(const Gbk& keys) { WriteText(file_, "[Server]\r\n"_gbk + keys); }
  Gbk Stored(GbkView key) const { return GetProfileString(file_, "Server", key); }

  // The home has to be set up before the path below is resolved, so it is declared first.
  CoreHome home_{TempHome::Content::kShipped};
  const Path file_ = ConfigureMgr::GetInstance().UserFilePath(ConfigFile::kServer);
};

TEST_F(StoredLogin, OffersTheDefaultAndThenWhatWasSaved) {
  EXPECT_EQ(LoadCredentials().account, "xxx");
  EXPECT_EQ(LoadCredentials().password, "xxx");

  ASSERT_TRUE(StoreCredentials({"li", "abc"}));
  // With the memory cleared, what is loaded next can come only from the file.
  HoldPasswordDigest({});
  const Credentials shown = LoadCredentials();
  EXPECT_EQ(shown.account, "li");
  EXPECT_EQ(shown.password, kKnownPassword);
  // Saving the placeholder must keep the digest of abc and not replace it by a digest of the
  // placeholder.
  ASSERT_TRUE(StoreCredentials(shown));
  EXPECT_EQ(Stored("Md5Pwd"), kDigestOfAbc);
}

TEST_F(StoredLogin, WithSavingOffTheDigestServesButIsNotOnDisk) {
  // Both a typed password and the placeholder are tried; the latter has to take the digest from
  // the file before it is erased there.
  for (const GbkView password : {GbkView("abc"), kKnownPassword}) {
    HoldPasswordDigest({});
    Given("Md5Pwd="_gbk + kDigestOfAbc);
    ASSERT_TRUE(StoreCredentials({"li", password, false}));
    EXPECT_EQ(PasswordDigest(), kDigestOfAbc);
    EXPECT_FALSE(ReadText(file_).view().Contains(kDigestOfAbc));
  }
  const Credentials shown = LoadCredentials();
  EXPECT_FALSE(shown.save);
  EXPECT_EQ(shown.account + shown.password, "");
}

TEST_F(StoredLogin, OlderFormsBecomeADigestAndAreErased) {
  for (const char* older : {"Password=abc", "SafsBxp=5Z76T33UO1SMA3Y3Z1M775J7DY7R1193"}) {
    Given("UserName=li\r\n"_gbk + Gbk(older));
    EXPECT_EQ(LoadCredentials().password, kKnownPassword) << older;
    EXPECT_EQ(Stored("Md5Pwd"), kDigestOfAbc) << older;
    EXPECT_EQ(Stored("Password") + Stored("SafePwd"), "") << older;
  }
}

TEST_F(StoredLogin, APrefixOfAnyLengthIsStoredOnceAndNeverShown) {
  // A prefix counts up to four characters, so 123456 gives 1234li.
  for (const auto& [prefix, stored] : {std::pair("", "li"), {"88", "88li"}, {"123456", "1234li"}}) {
    WriteText("..\\cfg\\usersetting.ini", "[Parameter]\r\nPrefix="_gbk + Gbk(prefix));
    ASSERT_TRUE(StoreCredentials({"li", "abc"}));
    // Storing what was loaded would double the prefix if loading did not strip it.
    ASSERT_TRUE(StoreCredentials(LoadCredentials()));
    EXPECT_EQ(Stored("UserName"), stored);
    EXPECT_EQ(LoadCredentials().account, "li");
  }
}

}  // namespace
}  // namespace vexa
