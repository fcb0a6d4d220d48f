#include "engine/base/Signatures.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Signatures, OnlyWhoHasTheSecretCanSign) {
  const std::string secret = NewSecret(), other = NewSecret(), question = NewSecret(), key = PublicKeyOf(secret);
  const std::string signature = Sign(secret, question);
  EXPECT_NE(secret, other);
  EXPECT_TRUE(IsSignedBy(key, question, signature));
  const struct {
    std::string key, text, signature;
  } forged[] = {{key, question, Sign(other, question)},
                {PublicKeyOf(other), question, signature},
                {key, question + ".", signature},
                {key, question, ""},
                {key, question, signature + "00"},
                {key, question, std::string(signature.size(), 'z')},
                {"", question, signature}};
  for (const auto& each : forged) EXPECT_FALSE(IsSignedBy(each.key, each.text, each.signature)) << each.signature;
  EXPECT_EQ(PublicKeyOf("no secret") + Sign("no secret", question), "");
}
