// Proof of an identity that gives no secret away: its owner signs a question with a secret, and everybody who knows the
// public key that goes with it can check that. All of it is text.
//
//   const std::string secret = NewSecret();                                         kept, and never sent
//   IsSignedBy(PublicKeyOf(secret), question, Sign(secret, question))               holds for no other secret
#pragma once

#include <string>
#include <string_view>

namespace engine {

std::string NewSecret();                           // nobody can guess it; serves as a question too
std::string PublicKeyOf(std::string_view secret);  // nothing for what is no secret, as for Sign
// A short name that goes with this key: nobody finds another key for it.
std::string KeyFingerprint(std::string_view publicKey, size_t length, std::string_view letters);
std::string Sign(std::string_view secret, std::string_view text);
bool IsSignedBy(std::string_view publicKey, std::string_view text, std::string_view signature);

}  // namespace engine
