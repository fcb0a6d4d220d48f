// Salted password hashing by Argon2id. Both functions take some 50 ms and 64 MB: call them in the background; they are
// thread-safe.
#pragma once

#include <string>
#include <string_view>

namespace Kalvora::MMO {

// Sets both overrides of PasswordHashing. Accounts whose password is an MD5 digest can still log in. An empty hash
// matches no password, and checking it takes as long as any other, so that the response time doesn't reveal which
// accounts exist.
void InstallSaltedPasswords();
bool IsMd5(std::string_view hashedPassword);  // replaced when the account's owner logs in

// A fast digest, for tokens and keys, which are too long for brute force.
std::string DigestOf(const std::string& secret);

}  // namespace Kalvora::MMO
