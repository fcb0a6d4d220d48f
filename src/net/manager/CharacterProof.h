// How two programs prove to each other whose characters they play on a local network, where anybody may hear what they
// say, and pass it on. Whom they let in, or play with, is up to DadEzuNetworkManager_Guests.cpp.
//
//   host -> guest   ProveCharacterMessage, a question: half of a secret, made for him alone, and signed for the host's
//                   own character. So a friend sees whether it is the game he has chosen: any host can call himself
//                   like another one
//   guest -> host   CharacterProof: his character's id and its public key, the other half, and both halves signed for
//                   that character
//
// All that either says from then on is sealed with the whole secret, which nobody gets by passing on what others ask
// and sign.
#pragma once

#include "core/Names.h"
#include "engine/net/PacketSeal.h"
#include "net/messages/GameMessages.h"

namespace Kalvora {

struct CharacterProof {
  std::string characterId, publicKey, half, signature;
  auto WireFields() { return std::tie(characterId, publicKey, half, signature); }
};

// charactersSecret: that of the character's file (inventory/CharacterSaveFiles.h).
ProveCharacterMessage AskAsHost(const std::string& hostId, const std::string& question,
                                const std::string& charactersSecret);
bool IsSigned(const ProveCharacterMessage& asked);

// Answers the secret that both now have.
std::string WriteProof(ByteWriter& writer, const std::string& characterId, const std::string& question,
                       const std::string& charactersSecret);
bool IsSigned(const CharacterProof& proof, const std::string& question);  // never for none

// Each has a seal of his own: nobody can send back to somebody what he has said himself.
std::unique_ptr<engine::PacketSeal> SealOfHost(const std::string& secret);
std::unique_ptr<engine::PacketSeal> SealOfGuest(const std::string& secret);

}  // namespace Kalvora
