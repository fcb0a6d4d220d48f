// Passwords kept so that a thief of the database still has to guess each one, slowly: Argon2id with a salt of its own
// for every account. Both functions take some 50 ms and 64 MB: call them beside the frame loop; any thread may.
#pragma once

#include <string>
#include <string_view>

namespace Kalvora::MMO {

// Sets both overrides of PasswordHashing. Accounts whose password is an MD5 digest can still log in. No password fits
// an empty stored form, and finding that out takes as long as for any other, so that an answer's time doesn't tell
// which accounts exist.
void InstallSaltedPasswords();
bool IsMd5(std::string_view hashedPassword);  // replaced when the account's owner logs in

// For tokens and keys, which are too long to guess: who reads the digest can't find them either. Quick.
std::string DigestOf(const std::string& secret);

}  // namespace Kalvora::MMO
