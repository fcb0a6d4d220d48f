// Text and numbers in the one invariant culture: "." for decimals, "," between thousands, whatever the locale.
// Texts are UTF-8; where a rule counts or hashes characters it means UTF-16 units, as the helpers below do.
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace engine {

// Joins texts and numbers: Str("slot ", 3, " is taken"). Floats take the fewest digits that read back the same.
template <class... Parts>
std::string Str(const Parts&... parts);

// A number as text. "N0".."N9": thousands grouped, that many decimals, halves away from zero, never "-0". "F0".."F9":
// the same, ungrouped. "D1".."D9": a whole number with at least that many digits. "" and unknown formats: the shortest.
// Floats are rounded as they are written: 0.125 becomes 0.13, and a float's 2.675 becomes 2.68.
std::string FormatNumber(int64_t value, std::string_view format = {});
std::string FormatNumber(uint64_t value, std::string_view format = {});
std::string FormatNumber(float value, std::string_view format = {});
std::string FormatNumber(double value, std::string_view format = {});
template <std::integral T>
std::string FormatNumber(T value, std::string_view format = {}) {
  return FormatNumber(static_cast<std::conditional_t<std::signed_integral<T>, int64_t, uint64_t>>(value), format);
}

// One argument of Format.
class FormatArg {
 public:
  template <std::signed_integral T>
  FormatArg(T value) : kind_(Kind::Signed), signed_(value) {}  // NOLINT
  template <std::unsigned_integral T>
  FormatArg(T value) : kind_(Kind::Unsigned), unsigned_(value) {}                   // NOLINT
  FormatArg(float value) : kind_(Kind::Float), float_(value) {}                     // NOLINT
  FormatArg(double value) : kind_(Kind::Double), double_(value) {}                  // NOLINT
  FormatArg(std::string_view value) : kind_(Kind::Text), text_(value) {}            // NOLINT
  FormatArg(const std::string& value) : FormatArg(std::string_view(value)) {}       // NOLINT
  FormatArg(const char* value) : FormatArg(std::string_view(value)) {}              // NOLINT
  FormatArg(bool value) : FormatArg(std::string_view(value ? "true" : "false")) {}  // NOLINT
  FormatArg(char) = delete;                                                         // would read as a number
  void AppendTo(std::string& out, std::string_view format) const;

 private:
  enum class Kind : uint8_t { Signed, Unsigned, Float, Double, Text } kind_;
  union {
    int64_t signed_;
    uint64_t unsigned_;
    float float_;
    double double_;
    std::string_view text_;
  };
};

// Fills {0}, {1:N0}, {2:D2} in any order and number. "{{" and "}}" give single braces; a placeholder that can't be
// filled stays as it stands.
std::string Format(std::string_view pattern, std::initializer_list<FormatArg> args);
std::string Format(std::string_view pattern, const std::vector<FormatArg>& args);
template <class... Args>
std::string Format(std::string_view pattern, const Args&... args) {
  return Format(pattern, std::initializer_list<FormatArg>{FormatArg(args)...});
}

// Reads a whole text as a number: surrounding white space, a sign and grouping are accepted, anything else or a value
// outside the type gives nothing. For int8..int64, their unsigned kinds, float and double.
template <class Number>
std::optional<Number> ParseNumber(std::string_view text);

// ---------------------------------------------------------------- UTF-16

std::u16string ToUtf16(std::string_view text);     // malformed bytes become U+FFFD
std::string FromUtf16(std::u16string_view units);  // unpaired surrogates become U+FFFD
size_t Utf16Length(std::string_view text);
std::string TruncateUtf16(std::string_view text, size_t maxUnits);  // never cuts a character in two

// ---------------------------------------------------------------- odds and ends

std::string Md5(std::string_view text);      // 32 lower-case hexadecimal digits
std::string ToLower(std::string_view text);  // ASCII letters only
std::string_view Trim(std::string_view text);
std::vector<std::string> Split(std::string_view text, char separator);
std::string Replace(std::string_view text, std::string_view from, std::string_view to);

// The stable 32-bit number of a name (FNV-1a): names on the wire, template ids, animation parameters.
constexpr uint32_t NameHash(std::string_view name) {
  uint32_t hash = 2166136261u;
  for (char c : name) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
  return hash;
}

// ---------------------------------------------------------------- Str, in detail

namespace detail {
void Append(std::string& out, std::string_view part);
void Append(std::string& out, char part);
void Append(std::string& out, bool part);
void Append(std::string& out, int64_t part);
void Append(std::string& out, uint64_t part);
void Append(std::string& out, float part);
void Append(std::string& out, double part);
template <class T>
void AppendAny(std::string& out, const T& part) {
  if constexpr (std::same_as<T, char> || std::same_as<T, bool> || std::floating_point<T>) Append(out, part);
  else if constexpr (std::signed_integral<T>) Append(out, static_cast<int64_t>(part));
  else if constexpr (std::unsigned_integral<T>) Append(out, static_cast<uint64_t>(part));
  else Append(out, std::string_view(part));
}
}  // namespace detail

template <class... Parts>
std::string Str(const Parts&... parts) {
  std::string out;
  (detail::AppendAny(out, parts), ...);
  return out;
}

}  // namespace engine
