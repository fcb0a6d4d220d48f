#include "online/database/PasswordHashing.h"

#include <gtest/gtest.h>

#include "engine/base/Text.h"
#include "online/database/SaltedPasswords.h"

using namespace Kalvora::MMO;

class Passwords : public testing::Test {
 protected:
  void SetUp() override { TearDown(); }  // removes what the services of other tests have set
  void TearDown() override { PasswordHashing::overrideHash = {}, PasswordHashing::overrideVerify = {}; }
};

TEST_F(Passwords, AreMd5DigestsUntilSomebodySaysOtherwise) {
  const std::string stored = PasswordHashing::PasswordHash("password");
  EXPECT_EQ(stored, "5f4dcc3b5aa765d61d8327deb882cf99");
  EXPECT_TRUE(PasswordHashing::PasswordVerify("password", stored));
  EXPECT_FALSE(PasswordHashing::PasswordVerify("password", "5F4DCC3B5AA765D61D8327DEB882CF99"));

  PasswordHashing::overrideHash = [](const std::string&) { return "something else"; };
  EXPECT_EQ(PasswordHashing::PasswordHash("password"), "something else");
  EXPECT_TRUE(PasswordHashing::PasswordVerify("password", stored));
  PasswordHashing::overrideVerify = [](const std::string& password, const std::string&) { return password == "x"; };
  EXPECT_FALSE(PasswordHashing::PasswordVerify("password", stored));
}

TEST_F(Passwords, AreSaltedByTheService) {
  const std::string password = "S\xC3\xA9same, 3 times", md5 = engine::Md5(password);
  InstallSaltedPasswords();
  const std::string stored = PasswordHashing::PasswordHash(password);
  EXPECT_TRUE(stored.starts_with("$argon2id$"));
  EXPECT_NE(PasswordHashing::PasswordHash(password), stored);
  EXPECT_TRUE(PasswordHashing::PasswordVerify(password, stored));
  EXPECT_TRUE(PasswordHashing::PasswordVerify(password, md5));  // a hash of an earlier version
  for (const std::string& wrong : {md5, stored, std::string(), password + " "})
    for (const std::string& form : {stored, md5, std::string(), password})
      EXPECT_FALSE(PasswordHashing::PasswordVerify(wrong, form)) << wrong << " for " << form;
}

TEST(Email, IsValidWithOneAtSignInside) {
  for (const char* email : {"a@b", "a b@c", "a.@.c", "\xC3\xA4@\xC3\xB6", "a,b@c>"}) EXPECT_TRUE(Email::IsValid(email));
  for (const char* email : {"", "a", "a@b.", "a@b@c", "@b", "a@", "@", " a@b", "a@b\n", "a\"@b", "<a@b>"})
    EXPECT_FALSE(Email::IsValid(email)) << email;
}
