// Challenge-response authentication with access tokens. A token is valid for its account until the next login, and is
// only sent over TLS. Connections to map servers aren't encrypted: there a client answers a challenge (a nonce) with a
// proof that it has the token. The database stores the token's verification key: it can't be used to make tokens or
// proofs.
#pragma once

#include "engine/base/Signatures.h"
#include "online/database/SaltedPasswords.h"

namespace Kalvora::MMO {

inline std::string KeyOfToken(const std::string& token) { return engine::PublicKeyOf(DigestOf(token)); }
inline std::string ProveToken(const std::string& token, const std::string& challenge) {
  return engine::Sign(DigestOf(token), challenge);
}
// As the database service checks it. Without a challenge, `shown` is the token itself.
inline bool FitsKeyOfToken(const std::string& key, const std::string& shown, const std::string& challenge) {
  if (key.empty() || shown.empty()) return false;
  return challenge.empty() ? KeyOfToken(shown) == key : engine::IsSignedBy(key, challenge, shown);
}

}  // namespace Kalvora::MMO
