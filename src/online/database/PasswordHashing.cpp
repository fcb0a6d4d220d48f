#include "online/database/PasswordHashing.h"

#include <algorithm>

#include "core/GenericUtils.h"
#include "engine/base/Text.h"

namespace Kalvora::MMO {

std::string PasswordHashing::PasswordHash(const std::string& password) {
  return overrideHash ? overrideHash(password) : GenericUtils::GetMD5(password);
}

bool PasswordHashing::PasswordVerify(const std::string& password, const std::string& hashedPassword) {
  return overrideVerify ? overrideVerify(password, hashedPassword) : GenericUtils::GetMD5(password) == hashedPassword;
}

bool Email::IsValid(std::string_view email) {
  return !email.empty() && engine::Trim(email) == email && !email.ends_with('.') &&
         email.find_first_of("\"<") == std::string_view::npos && std::ranges::count(email, '@') == 1 &&
         !email.starts_with('@') && !email.ends_with('@');
}

}  // namespace Kalvora::MMO
