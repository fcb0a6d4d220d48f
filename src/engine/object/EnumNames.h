// The names of an enum's values, taken from the enum itself: no table to keep beside it.
//
//   EnumName(ItemType::Armor)  "Armor"        EnumFromName<ItemType>("Armor")
//
// Values from 0 to 255 are known; an enum with others says so: template <> inline constexpr int ENUM_MAX<Big> = 1000;
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/Text.h"

namespace engine {

template <class E>
inline constexpr int ENUM_MAX = 255;

namespace detail {
template <class E, E... Values>
constexpr std::string_view ValueNames() {
  return __PRETTY_FUNCTION__;  // "... [E = Kalvora::Kind, Values = <Kalvora::Kind::A, (Kalvora::Kind)1, ...>]"
}
template <class E, int... Numbers>
constexpr std::string_view AllValueNames(std::integer_sequence<int, Numbers...>) {
  return ValueNames<E, static_cast<E>(Numbers)...>();
}
constexpr bool HasNames(std::string_view signature) {
  for (size_t at = signature.find('<'); at != std::string_view::npos; at = signature.find(' ', at + 1))
    if (signature[at + 1] != '(') return true;
  return false;
}
std::vector<std::string_view> SplitValueNames(std::string_view signature);  // empty for numbers without a name
}  // namespace detail

// By number; unnamed numbers have an empty name.
template <class E>
const std::vector<std::string_view>& EnumNames() {
  constexpr int most = sizeof(E) == 1 && std::is_signed_v<std::underlying_type_t<E>> ? 127 : ENUM_MAX<E>;
  constexpr std::string_view all = detail::AllValueNames<E>(std::make_integer_sequence<int, most + 1>());
  static_assert(detail::HasNames(all), "include the header that names the values, not only the type");
  static const std::vector<std::string_view> names = detail::SplitValueNames(all);
  return names;
}

template <class E>
std::string_view EnumName(E value) {
  const auto number = static_cast<int64_t>(value);
  const auto& names = EnumNames<E>();
  return number >= 0 && number < static_cast<int64_t>(names.size()) ? names[static_cast<size_t>(number)]
                                                                    : std::string_view{};
}

template <class E>
std::optional<E> EnumFromName(std::string_view name) {
  const auto& names = EnumNames<E>();
  for (size_t i = 0; i < names.size(); ++i)
    if (!name.empty() && names[i] == name) return static_cast<E>(i);
  return std::nullopt;
}

template <class E>
std::string EnumNameList() {
  std::string list;
  for (std::string_view name : EnumNames<E>())
    if (!name.empty()) list += (list.empty() ? "" : ", ") + std::string(name);
  return list;
}

}  // namespace engine
