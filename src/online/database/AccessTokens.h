// An access token opens its account until the player logs in again. It travels on encrypted lines only. Lines to map
// servers aren't: there a player's program shows a proof that it has the token, which answers one question (a nonce)
// and no other. The database keeps the key that belongs to the token: nobody who reads it can make tokens or proofs.
#pragma once

#include "engine/base/Signatures.h"
#include "online/database/SaltedPasswords.h"

namespace Kalvora::MMO {

inline std::string KeyOfToken(const std::string& token) { return engine::PublicKeyOf(DigestOf(token)); }
inline std::string ProveToken(const std::string& token, const std::string& question) {
  return engine::Sign(DigestOf(token), question);
}
// As the database service is asked. Without a question, `shown` is the token itself.
inline bool FitsKeyOfToken(const std::string& key, const std::string& shown, const std::string& question) {
  if (key.empty() || shown.empty()) return false;
  return question.empty() ? KeyOfToken(shown) == key : engine::IsSignedBy(key, question, shown);
}

}  // namespace Kalvora::MMO
