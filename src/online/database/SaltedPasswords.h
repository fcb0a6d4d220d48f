// Passwords kept so that who steals the database still has to guess each one, slowly: Argon2id with a salt of its own
// for every account. Both functions take some 50 ms and 64 MB: call them beside the frame loop; any thread may.
#pragma once

#include <string>
#include <string_view>

namespace Kalvora::MMO {

// Sets both overrides of PasswordHashing. Accounts whose password is an MD5 digest can still log in. An empty stored
// form is nobody's: no password fits it, and finding that out takes as long as for any other, so that an answer's time
// doesn't tell who has an account.
void InstallSaltedPasswords();
bool IsMd5(std::string_view hashedPassword);  // such a one is replaced when its owner logs in

// Of a token or key that nobody can guess: neither can he who has seen this. Quick.
std::string DigestOf(const std::string& secret);

}  // namespace Kalvora::MMO
