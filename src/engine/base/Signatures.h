// Digital signatures (Ed25519), for challenge-response authentication: the owner of a private key signs a challenge,
// which can be verified with the public key. All of it is text.
//
//   const std::string secret = NewSecret();                                         kept, and never sent
//   IsSignedBy(PublicKeyOf(secret), question, Sign(secret, question))               holds for no other secret
#pragma once

#include <string>
#include <string_view>

namespace engine {

std::string NewSecret();                           // unguessable; also used as a challenge
std::string PublicKeyOf(std::string_view secret);  // nothing for what is no secret, as for Sign
// A short fingerprint of this key, which no other key can be made for.
std::string KeyFingerprint(std::string_view publicKey, size_t length, std::string_view letters);
std::string Sign(std::string_view secret, std::string_view text);
bool IsSignedBy(std::string_view publicKey, std::string_view text, std::string_view signature);

}  // namespace engine
