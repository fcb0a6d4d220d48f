// JSON as the game's files use it: members keep their order, every value knows its line, so that a mistake in a file
// can be named where it stands. Comments (// ...) and a comma after the last element are accepted when reading, never
// written.
#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace engine {

class Json {
 public:
  using Array = std::vector<Json>;
  using Member = std::pair<std::string, Json>;
  using Object = std::vector<Member>;  // in file order; a name that comes twice is a parse error

  // In Json.cpp, so that not every file that hears of JSON has to compile it.
  Json();  // null
  Json(const Json& other);
  Json(Json&& other) noexcept;
  Json& operator=(const Json& other);
  Json& operator=(Json&& other) noexcept;
  ~Json();
  template <std::integral T>
  Json(T value)  // NOLINT
      : Json(Whole{static_cast<uint64_t>(value), std::same_as<T, bool>, std::signed_integral<T>}) {}
  Json(double value);       // NOLINT
  Json(float value);        // NOLINT: written with a float's few digits
  Json(std::string value);  // NOLINT
  Json(const char* value);  // NOLINT
  Json(Array value);        // NOLINT
  Json(Object value);       // NOLINT

  // Reads a whole text. On failure gives null and fills error with "line: reason". Bytes that are no UTF-8 are refused;
  // half a surrogate pair in an escape becomes U+FFFD.
  static Json Parse(std::string_view text, std::string& error);
  // Without any white space, or with line feeds and two spaces a level for files people read. Always gives valid JSON:
  // what is no number in it becomes null, malformed bytes in a text U+FFFD.
  std::string Write(bool pretty = false) const;

  bool IsNull() const;
  const bool* AsBool() const;
  const std::string* AsText() const;
  const Array* AsArray() const;
  const Object* AsObject() const;
  Array* AsArray();
  Object* AsObject();
  bool IsNumber() const;
  double Number() const;                 // 0 when it is none
  bool ToInteger(int64_t& value) const;  // false for fractions, other kinds and numbers that don't fit
  const char* KindName() const;          // "a text", "a list", ... for messages

  const Json* Find(std::string_view member) const;  // null when missing or not an object
  Json& Set(std::string member, Json value);        // makes this an object; replaces or appends; gives the stored value

  int Line() const { return line_; }  // 1 and up; 0 when not read from a text
  bool operator==(const Json& other) const;

 private:
  friend class JsonParser;
  friend class JsonPrinter;
  struct Whole {
    uint64_t bits;
    bool isBool, isSigned;
  };
  explicit Json(Whole value);  // equal numbers are held alike, whatever type they had
  std::variant<std::monostate, bool, int64_t, uint64_t, double, float, std::string, Array, Object> value_;
  int line_ = 0;
};

}  // namespace engine
