#include "engine/data/Json.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/base/Utf8.h"

namespace engine {

// Deep enough for every real file; a crafted one must not use up the stack.
static constexpr int MAX_DEPTH = 100;

// ---------------------------------------------------------------- reading

// Walks once over a text that is known to be UTF-8. Each step answers false after noting the first error.
class JsonParser {
 public:
  explicit JsonParser(std::string_view text) : at_(text.data()), end_(text.data() + text.size()) {}

  bool Document(Json& out) {
    SkipSpace();
    if (!Value(out, 0)) return false;
    SkipSpace();
    return at_ == end_ || Fail("something follows after the end");
  }
  std::string Error() const { return std::to_string(line_) + ": " + error_; }

 private:
  bool Fail(std::string reason) {
    error_ = std::move(reason);
    return false;
  }
  bool Next(char c) {
    if (at_ == end_ || *at_ != c) return false;
    ++at_;
    return true;
  }

  void SkipSpace() {
    for (; at_ != end_; ++at_) {
      if (*at_ == '\n') ++line_;
      else if (*at_ == '/' && end_ - at_ > 1 && at_[1] == '/') at_ = std::find(at_, end_, '\n') - 1;
      else if (*at_ != ' ' && *at_ != '\t' && *at_ != '\r') return;
    }
  }

  bool Value(Json& out, int depth) {
    out.line_ = line_;
    if (at_ == end_) return Fail("the text ends too early");
    switch (*at_) {
      case '{':
        return Members(out.value_.emplace<Json::Object>(), depth + 1);
      case '[':
        return Elements(out.value_.emplace<Json::Array>(), depth + 1);
      case '"':
        return Text(out.value_.emplace<std::string>());
      case 't':
        out.value_ = true;
        return Word("true");
      case 'f':
        out.value_ = false;
        return Word("false");
      case 'n':
        return Word("null");
      default:
        return Number(out);
    }
  }

  bool Word(std::string_view word) {
    if (!std::string_view(at_, end_).starts_with(word)) return Fail("a value is expected here");
    at_ += word.size();
    return true;
  }

  bool Elements(Json::Array& out, int depth) {
    if (depth > MAX_DEPTH) return Fail("too many levels");
    ++at_;
    for (;;) {
      SkipSpace();
      if (Next(']')) return true;
      if (!Value(out.emplace_back(), depth)) return false;
      SkipSpace();
      if (Next(']')) return true;
      if (!Next(',')) return Fail("a comma or ] is expected here");
    }
  }

  bool Members(Json::Object& out, int depth) {
    if (depth > MAX_DEPTH) return Fail("too many levels");
    ++at_;
    for (;;) {
      SkipSpace();
      if (Next('}')) return NamesDiffer(out);
      if (at_ == end_ || *at_ != '"') return Fail("a name in quotes or } is expected here");
      Json::Member& member = out.emplace_back();
      if (!Text(member.first)) return false;
      SkipSpace();
      if (!Next(':')) return Fail("a colon is expected after \"" + member.first + "\"");
      SkipSpace();
      if (!Value(member.second, depth)) return false;
      SkipSpace();
      if (Next('}')) return NamesDiffer(out);
      if (!Next(',')) return Fail("a comma or } is expected here");
    }
  }

  bool NamesDiffer(const Json::Object& object) {
    const Json::Member* twice = nullptr;
    if (object.size() <= 16) {
      for (size_t i = 1; i < object.size() && !twice; ++i)
        for (size_t j = 0; j < i; ++j)
          if (object[i].first == object[j].first) twice = &object[i];
    } else {
      std::vector<const Json::Member*> sorted;
      for (const Json::Member& member : object) sorted.push_back(&member);
      std::ranges::sort(sorted, [](auto* a, auto* b) { return a->first != b->first ? a->first < b->first : a < b; });
      const auto found = std::ranges::adjacent_find(sorted, {}, [](auto* m) -> const std::string& { return m->first; });
      if (found != sorted.end()) twice = found[1];
    }
    if (!twice) return true;
    line_ = twice->second.line_;
    return Fail("\"" + twice->first + "\" stands here a second time");
  }

  bool Text(std::string& out) {
    for (++at_;;) {
      const char* start = at_;
      while (at_ != end_ && *at_ != '"' && *at_ != '\\' && static_cast<uint8_t>(*at_) >= 0x20) ++at_;
      out.append(start, at_);
      if (Next('"')) return true;
      if (!Next('\\')) return Fail("a text has no closing quote on its line");
      if (!Escape(out)) return false;
    }
  }

  bool Escape(std::string& out) {
    const char c = at_ == end_ ? '\0' : *at_++;
    switch (c) {
      case '"':
      case '\\':
      case '/':
        out += c;
        return true;
      case 'b':
        out += '\b';
        return true;
      case 'f':
        out += '\f';
        return true;
      case 'n':
        out += '\n';
        return true;
      case 'r':
        out += '\r';
        return true;
      case 't':
        out += '\t';
        return true;
      case 'u':
        break;
      default:
        return Fail("an unknown escape in a text");
    }
    uint32_t unit = 0, low = 0;
    if (!Unit(unit)) return Fail("\\u needs four hexadecimal digits");
    if (unit >= 0xD800 && unit <= 0xDFFF) {
      const char* after = at_;
      if (unit <= 0xDBFF && Next('\\') && Next('u') && Unit(low) && low >= 0xDC00 && low <= 0xDFFF) {
        unit = 0x10000 + ((unit - 0xD800) << 10) + (low - 0xDC00);
      } else {
        unit = 0xFFFD;
        at_ = after;
      }
    }
    AppendUtf8(out, unit);
    return true;
  }

  bool Unit(uint32_t& out) {
    if (end_ - at_ < 4) return false;
    const auto [stop, problem] = std::from_chars(at_, at_ + 4, out, 16);
    if (problem != std::errc() || stop != at_ + 4) return false;
    at_ += 4;
    return true;
  }

  bool Number(Json& out) {
    const char* start = at_;
    const auto digits = [this] {
      const char* first = at_;
      while (at_ != end_ && *at_ >= '0' && *at_ <= '9') ++at_;
      return at_ - first;
    };
    Next('-');
    const char* whole = at_;
    const auto wholeDigits = digits();
    if (wholeDigits == 0) return Fail("a value is expected here");
    if (wholeDigits > 1 && *whole == '0') return Fail("a number starts with 0");
    bool isWhole = true;
    if (Next('.')) {
      isWhole = false;
      if (digits() == 0) return Fail("a digit is expected after the point");
    }
    if (Next('e') || Next('E')) {
      isWhole = false;
      if (!Next('-')) Next('+');
      if (digits() == 0) return Fail("a digit is expected in the exponent");
    }
    if (isWhole && !(*start == '-' && *whole == '0')) {  // "-0" keeps its sign as a fraction
      int64_t number = 0;
      uint64_t large = 0;
      if (std::from_chars(start, at_, number).ec == std::errc()) return out.value_ = number, true;
      if (std::from_chars(start, at_, large).ec == std::errc()) return out.value_ = large, true;
    }
    double number = 0;
    if (std::from_chars(start, at_, number).ec != std::errc()) return Fail("a number is too large or too small");
    out.value_ = number;
    return true;
  }

  const char* at_;
  const char* end_;
  int line_ = 1;
  std::string error_;
};

Json Json::Parse(std::string_view text, std::string& error) {
  error.clear();
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);  // some editors mark their files so
  if (const size_t valid = ValidUtf8Length(text); valid != text.size()) {
    error = std::to_string(1 + std::ranges::count(text.substr(0, valid), '\n')) + ": the bytes here are no UTF-8";
    return {};
  }
  JsonParser parser(text);
  Json value;
  if (parser.Document(value)) return value;
  error = parser.Error();
  return {};
}

// ---------------------------------------------------------------- writing

class JsonPrinter {
 public:
  explicit JsonPrinter(bool pretty) : pretty_(pretty) {}
  void Write(const Json& json) { std::visit(*this, json.value_); }
  std::string out;

  void operator()(std::monostate) { out += "null"; }
  void operator()(bool value) { out += value ? "true" : "false"; }
  void operator()(std::integral auto value) { Number(value); }
  void operator()(std::floating_point auto value) {
    if (std::isfinite(value)) Number(value);
    else out += "null";
  }
  void operator()(const std::string& text) { Text(text); }
  void operator()(const Json::Array& array) {
    const bool isRow = std::ranges::all_of(array, &Json::IsNumber);  // positions, colours: on one line
    List('[', ']', array, isRow, [this](const Json& element) { Write(element); });
  }
  void operator()(const Json::Object& object) {
    List('{', '}', object, false, [this](const Json::Member& member) {
      Text(member.first);
      out += pretty_ ? ": " : ":";
      Write(member.second);
    });
  }

 private:
  template <class Items, class WriteItem>
  void List(char open, char close, const Items& items, bool isRow, WriteItem write) {
    out += open;
    ++depth_;
    for (const auto& item : items) {
      if (&item != &items.front()) out += pretty_ && isRow ? ", " : ",";
      if (!isRow) NewLine();
      write(item);
    }
    --depth_;
    if (!isRow && !items.empty()) NewLine();
    out += close;
  }
  void NewLine() {
    if (pretty_) out.append(1, '\n').append(2 * depth_, ' ');
  }

  void Number(auto value) {
    char digits[32];
    out.append(digits, std::to_chars(digits, std::end(digits), value).ptr);
  }

  void Text(std::string_view text) {
    if (ValidUtf8Length(text) != text.size()) return Text(MendUtf8(text));
    out += '"';
    size_t start = 0;
    for (size_t i = 0; i < text.size(); ++i) {
      const char c = text[i];
      if (static_cast<uint8_t>(c) >= 0x20 && c != '"' && c != '\\') continue;
      out.append(text, start, i - start);
      start = i + 1;
      switch (c) {
        case '"':
          out += "\\\"";
          break;
        case '\\':
          out += "\\\\";
          break;
        case '\n':
          out += "\\n";
          break;
        case '\r':
          out += "\\r";
          break;
        case '\t':
          out += "\\t";
          break;
        default:
          out.append("\\u00").append(1, "01"[c >> 4]).append(1, "0123456789abcdef"[c & 15]);
      }
    }
    out.append(text, start).append(1, '"');
  }

  bool pretty_;
  size_t depth_ = 0;
};

std::string Json::Write(bool pretty) const {
  JsonPrinter printer(pretty);
  printer.Write(*this);
  return std::move(printer.out);
}

// ---------------------------------------------------------------- looking at values

Json::Json() = default;
Json::Json(const Json& other) = default;
Json::Json(Json&& other) noexcept = default;
Json& Json::operator=(const Json& other) = default;
Json& Json::operator=(Json&& other) noexcept = default;
Json::~Json() = default;
Json::Json(double value) : value_(value) {}
Json::Json(float value) : value_(value) {}
Json::Json(std::string value) : value_(std::move(value)) {}
Json::Json(const char* value) : value_(std::string(value)) {}
Json::Json(Array value) : value_(std::move(value)) {}
Json::Json(Object value) : value_(std::move(value)) {}
bool Json::operator==(const Json& other) const { return value_ == other.value_; }
Json::Json(Whole value) {
  if (value.isBool) value_ = value.bits != 0;
  else if (value.isSigned || std::in_range<int64_t>(value.bits)) value_ = static_cast<int64_t>(value.bits);
  else value_ = value.bits;
}

bool Json::IsNull() const { return std::holds_alternative<std::monostate>(value_); }
const bool* Json::AsBool() const { return std::get_if<bool>(&value_); }
const std::string* Json::AsText() const { return std::get_if<std::string>(&value_); }
const Json::Array* Json::AsArray() const { return std::get_if<Array>(&value_); }
const Json::Object* Json::AsObject() const { return std::get_if<Object>(&value_); }
Json::Array* Json::AsArray() { return std::get_if<Array>(&value_); }
Json::Object* Json::AsObject() { return std::get_if<Object>(&value_); }

bool Json::IsNumber() const {
  return std::visit([]<class T>(const T&) { return std::is_arithmetic_v<T> && !std::is_same_v<T, bool>; }, value_);
}

double Json::Number() const {
  return std::visit(
      []<class T>(const T& value) {
        if constexpr (std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) return static_cast<double>(value);
        else return 0.0;
      },
      value_);
}

bool Json::ToInteger(int64_t& out) const {
  if (const int64_t* whole = std::get_if<int64_t>(&value_)) return out = *whole, true;
  if (!IsNumber() || std::holds_alternative<uint64_t>(value_)) return false;  // what fits is held as int64
  const double number = Number();
  if (!(number >= -0x1p63 && number < 0x1p63) || number != std::trunc(number)) return false;
  out = static_cast<int64_t>(number);
  return true;
}

const char* Json::KindName() const {
  if (IsNumber()) return "a number";
  if (AsBool()) return "a truth value";
  if (AsText()) return "a text";
  if (AsArray()) return "a list";
  return AsObject() ? "an object" : "nothing";
}

const Json* Json::Find(std::string_view member) const {
  if (const Object* object = AsObject())
    for (const Member& m : *object)
      if (m.first == member) return &m.second;
  return nullptr;
}

Json& Json::Set(std::string member, Json value) {
  if (!AsObject()) value_.emplace<Object>();
  for (Member& m : *AsObject())
    if (m.first == member) return m.second = std::move(value);
  return AsObject()->emplace_back(std::move(member), std::move(value)).second;
}

}  // namespace engine
