/*
 * Signs and checks texts with libsodium, keeping keys and signatures as hexadecimal text. A secret
 * is the hex of a seed, and KeyPairOf derives the key pair from it anew for each call. Keys and
 * signatures pass through FromText into arrays of fixed size and come back through ToText, while
 * the signed text itself is used as raw bytes. Hex of the wrong length or with other characters
 * ends in an empty string or false.
 */
#include "engine/base/Signatures.h"

#include <sodium.h>

#include <algorithm>
#include <array>
#include <optional>
#include <span>

#include "engine/base/Random.h"

namespace engine {

namespace {

using Seed = std::array<uint8_t, crypto_sign_SEEDBYTES>;
using PublicKey = std::array<uint8_t, crypto_sign_PUBLICKEYBYTES>;
using Signature = std::array<uint8_t, crypto_sign_BYTES>;

template <class Bytes>
std::string ToText(const Bytes& bytes) {
  // The extra char is for the terminating zero that sodium_bin2hex writes: 65 chars for a 32-byte
  // key.
  std::array<char, 2 * sizeof(Bytes) + 1> text;
  return sodium_bin2hex(text.data(), text.size(), bytes.data(), bytes.size());
}
template <class Bytes>
std::optional<Bytes> FromText(std::string_view text) {
  Bytes bytes;
  size_t length = 0;
  // A decode that stops early at a character that is no hex digit fills fewer bytes, which the
  // length comparison below refuses.
  const bool isRead = text.size() == 2 * bytes.size() && sodium_hex2bin(bytes.data(), bytes.size(), text.data(),
                                                                        text.size(), nullptr, &length, nullptr) == 0;
  return isRead && length == bytes.size() ? std::optional(bytes) : std::nullopt;
}

struct Keys {
  PublicKey publicKey;
  std::array<uint8_t, crypto_sign_SECRETKEYBYTES> secretKey;
};
std::optional<Keys> KeyPairOf(std::string_view secret) {
  const auto seed = FromText<Seed>(secret);
  if (!seed) return {};
  Keys keys;
  crypto_sign_seed_keypair(keys.publicKey.data(), keys.secretKey.data(), seed->data());
  return keys;
}

const uint8_t* Data(std::string_view text) { return reinterpret_cast<const uint8_t*>(text.data()); }

}  // namespace

std::string NewSecret() { return SecureText(2 * crypto_sign_SEEDBYTES, "0123456789abcdef"); }

std::string PublicKeyOf(std::string_view secret) {
  const auto keys = KeyPairOf(secret);
  return keys ? ToText(keys->publicKey) : std::string();
}

// Hashes the key's text undecoded, so the same key in upper-case hex gives another result. Each
// digest byte picks a letter by remainder: byte 200 with 32 letters picks letters[8]. A length
// above the digest's 32 bytes gives 32 letters; letters must not be empty, since its size is the
// divisor.
std::string KeyFingerprint(std::string_view publicKey, size_t length, std::string_view letters) {
  std::array<uint8_t, crypto_generichash_BYTES> digest;
  crypto_generichash(digest.data(), digest.size(), Data(publicKey), publicKey.size(), nullptr, 0);
  std::string name;
  for (const uint8_t byte : std::span(digest).first(std::min(length, digest.size())))
    name += letters[byte % letters.size()];
  return name;
}

std::string Sign(std::string_view secret, std::string_view text) {
  const auto keys = KeyPairOf(secret);
  if (!keys) return {};
  Signature signature;
  crypto_sign_detached(signature.data(), nullptr, Data(text), text.size(), keys->secretKey.data());
  return ToText(signature);
}

bool IsSignedBy(std::string_view publicKey, std::string_view text, std::string_view signature) {
  const auto key = FromText<PublicKey>(publicKey);
  const auto bytes = FromText<Signature>(signature);
  // The order matters: both optionals must hold a value before they are dereferenced.
  return key && bytes && crypto_sign_verify_detached(bytes->data(), Data(text), text.size(), key->data()) == 0;
}

}  // namespace engine
