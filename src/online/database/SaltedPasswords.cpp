#include "online/database/SaltedPasswords.h"

#include <sodium.h>

#include <stdexcept>

#include "core/GenericUtils.h"
#include "engine/base/Signatures.h"
#include "online/database/PasswordHashing.h"

namespace Kalvora::MMO {

static std::string SaltedHash(const std::string& password) {
  char hash[crypto_pwhash_STRBYTES];
  if (crypto_pwhash_str(hash, password.data(), password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE,
                        crypto_pwhash_MEMLIMIT_INTERACTIVE) != 0)
    throw std::runtime_error("there is no memory left to hash a password");
  return hash;
}

std::string DigestOf(const std::string& secret) {
  uint8_t digest[crypto_generichash_BYTES];
  crypto_generichash(digest, sizeof digest, reinterpret_cast<const uint8_t*>(secret.data()), secret.size(), nullptr, 0);
  char digits[2 * sizeof digest + 1];
  return sodium_bin2hex(digits, sizeof digits, digest, sizeof digest);
}

// The hash of a random password.
static const std::string& DummyHash() {
  static const std::string hash = SaltedHash(engine::NewSecret());
  return hash;
}

static constexpr size_t MD5_DIGITS = 32;
bool IsMd5(std::string_view hashedPassword) { return hashedPassword.size() == MD5_DIGITS; }

static bool VerifySalted(const std::string& password, const std::string& hashedPassword) {
  const bool isMd5 = IsMd5(hashedPassword);
  const std::string& hash = isMd5 || hashedPassword.empty() ? DummyHash() : hashedPassword;
  const bool fits = crypto_pwhash_str_verify(hash.c_str(), password.data(), password.size()) == 0;
  return isMd5 ? sodium_memcmp(GenericUtils::GetMD5(password).data(), hashedPassword.data(), MD5_DIGITS) == 0 : fits;
}

void InstallSaltedPasswords() {
  if (sodium_init() < 0) throw std::runtime_error("passwords can't be hashed here");
  DummyHash();
  PasswordHashing::overrideHash = SaltedHash;
  PasswordHashing::overrideVerify = VerifySalted;
}

}  // namespace Kalvora::MMO
