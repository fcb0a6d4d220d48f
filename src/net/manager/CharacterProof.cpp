#include "net/manager/CharacterProof.h"

#include "engine/base/Signatures.h"

namespace Kalvora {

static std::string ToBeSigned(const ProveCharacterMessage& asked) {
  return engine::Str(asked.hostId, " lets in: ", asked.question);
}
ProveCharacterMessage AskAsHost(const std::string& hostId, const std::string& question,
                                const std::string& charactersSecret) {
  ProveCharacterMessage asked{question, hostId, engine::PublicKeyOf(charactersSecret), ""};
  asked.signature = engine::Sign(charactersSecret, ToBeSigned(asked));
  return asked;
}
bool IsSigned(const ProveCharacterMessage& asked) {
  return engine::IsSignedBy(asked.publicKey, ToBeSigned(asked), asked.signature);
}

static std::string ToBeSigned(const CharacterProof& proof, const std::string& question) {
  return engine::Str(proof.characterId, " comes in: ", question, " and ", proof.half);
}
std::string WriteProof(ByteWriter& writer, const std::string& characterId, const std::string& question,
                       const std::string& charactersSecret) {
  const std::string own = engine::NewSecret();
  CharacterProof proof{characterId, engine::PublicKeyOf(charactersSecret), engine::HalfOf(own), ""};
  proof.signature = engine::Sign(charactersSecret, ToBeSigned(proof, question));
  engine::WriteWire(writer, proof);
  return engine::SharedSecret(own, question);
}
bool IsSigned(const CharacterProof& proof, const std::string& question) {
  return !question.empty() && engine::IsSignedBy(proof.publicKey, ToBeSigned(proof, question), proof.signature);
}

std::unique_ptr<engine::PacketSeal> SealOfHost(const std::string& secret) {
  // A guest on a slow line may wait long for what he has to get, while what counts at once overtakes it.
  constexpr uint32_t OVERTAKING = 1 << 16;
  return std::make_unique<engine::PacketSeal>("the host's " + secret, OVERTAKING);
}
std::unique_ptr<engine::PacketSeal> SealOfGuest(const std::string& secret) {
  return std::make_unique<engine::PacketSeal>(secret);
}

}  // namespace Kalvora
