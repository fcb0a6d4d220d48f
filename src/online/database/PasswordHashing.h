// Password hashing for accounts: an MD5 digest unless overridden; the database service does (SaltedPasswords.h). Only
// PasswordHash's result may be stored.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace Kalvora::MMO {

class PasswordHashing {
 public:
  using HashDelegate = std::function<std::string(const std::string& password)>;
  using VerifyDelegate = std::function<bool(const std::string& password, const std::string& hashedPassword)>;
  static inline HashDelegate overrideHash;
  static inline VerifyDelegate overrideVerify;

  static std::string PasswordHash(const std::string& password);
  static bool PasswordVerify(const std::string& password, const std::string& hashedPassword);
};

class Email {
 public:
  // One "@" with something on both sides, no white space around it all, no full stop at the end, no '"' or '<'.
  static bool IsValid(std::string_view email);
};

}  // namespace Kalvora::MMO
