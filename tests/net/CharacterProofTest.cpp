#include "net/manager/CharacterProof.h"

#include <gtest/gtest.h>

#include "engine/base/Signatures.h"

using namespace Kalvora;

// Whoever stands between two may pass on what they say, with a word of his own in it.
TEST(CharacterProof, SaysNothingElseThanItsCharacterHasSigned) {
  const std::string hosts = engine::NewSecret(), mauds = engine::NewSecret(), own = engine::NewSecret();
  const ProveCharacterMessage asked = AskAsHost("Rowan", engine::HalfOf(own), hosts);
  EXPECT_TRUE(IsSigned(asked));
  const std::string others = engine::HalfOf(engine::NewSecret());
  for (std::string ProveCharacterMessage::* field :
       {&ProveCharacterMessage::question, &ProveCharacterMessage::hostId, &ProveCharacterMessage::publicKey}) {
    ProveCharacterMessage changed = asked;
    changed.*field = others;
    EXPECT_FALSE(IsSigned(changed));
  }

  ByteWriter writer;
  const std::string secret = WriteProof(writer, "Maud", asked.question, mauds);
  ByteReader reader(writer.Bytes());
  CharacterProof proof;
  engine::ReadWire(reader, proof);
  EXPECT_TRUE(IsSigned(proof, asked.question));
  EXPECT_FALSE(IsSigned(proof, others)) << "an answer to somebody else";
  for (std::string CharacterProof::* field :
       {&CharacterProof::characterId, &CharacterProof::publicKey, &CharacterProof::half}) {
    CharacterProof changed = proof;
    changed.*field = others;
    EXPECT_FALSE(IsSigned(changed, asked.question));
  }

  EXPECT_EQ(secret, engine::SharedSecret(own, proof.half));
  const std::vector<uint8_t> word{1, 2, 3};
  EXPECT_TRUE(SealOfGuest(secret)->Open(SealOfGuest(secret)->Close(word)));
  EXPECT_FALSE(SealOfHost(secret)->Open(SealOfGuest(secret)->Close(word))) << "she would hear herself as the host";
}

// Any host whom she visits chooses what she signs. Where many come at once, some aren't asked at once.
TEST(CharacterProof, AnswersNoQuestionThatWasntAsked) {
  ByteWriter writer;
  WriteProof(writer, "Maud", " and so on", engine::NewSecret());
  ByteReader reader(writer.Bytes());
  CharacterProof proof;
  engine::ReadWire(reader, proof);
  proof.half = "so on and " + proof.half;
  EXPECT_FALSE(IsSigned(proof, ""));
}
