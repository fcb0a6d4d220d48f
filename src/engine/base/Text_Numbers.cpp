// Numbers as text and back. Real numbers are rounded on their decimal digits, so that 0.125 means what a reader sees.
#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/base/Text.h"

namespace engine {
namespace {

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// "N2" as its letter and number; no letter for "" and for unknown formats.
struct NumberFormat {
  explicit NumberFormat(std::string_view format) {
    // One letter and one digit or nothing: "N" and "N10" both keep letter 0.
    if (format.size() != 2 || !IsDigit(format[1])) return;
    letter = format[0];
    count = format[1] - '0';
  }
  bool HasDecimals() const { return letter == 'N' || letter == 'F'; }

  char letter = 0;
  int count = 0;
};

// The value 0.DIGITS * 10^point. The first digit is not 0; zero has no digits.
struct Decimal {
  // 12.5 is held as "125" with point 2, and 0.05 as "5" with point -1.
  bool negative;
  std::string digits;
  int point;
};

// Takes apart the scientific form: 12.5 is written "1.25e+01", which gives the digits "125" and
// the exponent 1. The point is one more than the exponent, because the mantissa has a digit before
// its point and 0.DIGITS has none. The value must be finite, which FormatReal sees to.
template <std::floating_point Real>
Decimal ToDecimal(Real value) {
  char buffer[64];  // "-1.2345e-05"
  // Without a precision, to_chars writes the fewest digits that read back as the same Real. A
  // float must therefore not be widened to double on the way here, or the digits of that double
  // would be rounded instead.
  const char* end = std::to_chars(buffer, std::end(buffer), std::abs(value), std::chars_format::scientific).ptr;
  const std::string_view text(buffer, end);
  const size_t exponent = text.find('e');
  Decimal decimal{std::signbit(value), std::string(text.substr(0, exponent)), 0};
  std::erase(decimal.digits, '.');
  // Zero was written as the digit "0", which would break the rule that the first digit is not 0.
  // The empty Decimal also drops the sign of -0.0.
  if (value == 0) return {};
  const char* number = text.data() + exponent + 1;
  // from_chars doesn't accept a plus sign, which to_chars writes before exponents that aren't
  // negative.
  std::from_chars(number + (*number == '+'), end, decimal.point);
  ++decimal.point;
  return decimal;
}

// Cuts to this many places after the point, halves away from zero.
void Round(Decimal& value, int decimals) {
  // How many digits stay. 0.125 with two decimals has point 0 and keeps 2; the next digit is 5, so
  // "12" goes up to "13".
  const int kept = value.point + decimals;
  if (kept >= static_cast<int>(value.digits.size())) return;
  // When kept is 0 the first digit still decides, so 0.5 without decimals becomes 1. When it is
  // negative the value is too small to round up: 0.001 without decimals has kept -2.
  const bool up = kept >= 0 && value.digits[static_cast<size_t>(kept)] >= '5';
  value.digits.resize(static_cast<size_t>(std::max(kept, 0)));
  if (!up) return;
  auto digit = value.digits.rbegin();
  // The carry runs left through the nines. 9.99 with one decimal keeps "99", which turns into
  // "00", gets a 1 in front and moves its point from 1 to 2: 10.0.
  for (; digit != value.digits.rend() && *digit == '9'; ++digit) *digit = '0';
  if (digit != value.digits.rend()) {
    ++*digit;
  } else {
    value.digits.insert(0, 1, '1');
    ++value.point;
  }
}

std::string Write(Decimal value, int decimals, bool grouped) {
  Round(value, decimals);
  // The sign is chosen after rounding, so that -0.001 with two decimals gives "0.00".
  std::string out = value.negative && !value.digits.empty() ? "-" : "";
  if (value.digits.empty()) value.point = 0;
  // Makes sure of one digit before the point: "5" with point -1 becomes "005" with point 1,
  // written as 0.05.
  if (value.point <= 0) {
    value.digits.insert(0, static_cast<size_t>(1 - value.point), '0');
    value.point = 1;
  }
  const auto whole = static_cast<size_t>(value.point);
  // Fills up with zeros to the places asked for: 12.5 with F2 goes from "125" to "1250". Round has
  // already removed what lies beyond them.
  value.digits.resize(whole + static_cast<size_t>(decimals), '0');
  // A comma goes where the whole digits still to come are a multiple of three: in 1234567 before
  // indexes 1 and 4.
  for (size_t i = 0; i < value.digits.size(); ++i) {
    if (i == whole) out += '.';
    else if (grouped && i > 0 && i < whole && (whole - i) % 3 == 0) out += ',';
    out += value.digits[i];
  }
  return out;
}

std::string FormatWhole(bool negative, uint64_t size, std::string_view text) {
  const NumberFormat format(text);
  std::string digits = std::to_string(size);
  if (format.HasDecimals()) {
    // Read before the digits are moved out below.
    const int point = static_cast<int>(digits.size());
    return Write({negative, size == 0 ? "" : std::move(digits), point}, format.count, format.letter == 'N');
  }
  // The sign doesn't count towards the least number of digits: -5 with D2 gives "-05".
  const auto least = static_cast<size_t>(format.letter == 'D' ? format.count : 0);
  if (digits.size() < least) digits.insert(0, least - digits.size(), '0');
  return negative ? "-" + digits : digits;
}

template <std::floating_point Real>
std::string FormatReal(Real value, std::string_view text) {
  // These must go first: they have no exponent for ToDecimal to find.
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
  const NumberFormat format(text);
  Decimal decimal = ToDecimal(value);
  if (format.HasDecimals()) return Write(std::move(decimal), format.count, format.letter == 'N');

  // The shortest form. Long rows of zeros are written as an exponent.
  if (decimal.point < -4 || decimal.point > 15) {
    // 1e15 has point 16 and comes out as "1e+15", while 0.00001 has point -4 and is still written
    // in full.
    char buffer[64];
    return {buffer, std::to_chars(buffer, std::end(buffer), value, std::chars_format::scientific).ptr};
  }
  // Just enough places for all digits, so Round cuts nothing: 12.5 needs 3 - 2 = 1, and 1500, held
  // as "15" with point 4, needs none.
  const int decimals = std::max(static_cast<int>(decimal.digits.size()) - decimal.point, 0);
  return Write(std::move(decimal), decimals, false);
}

}  // namespace

std::string FormatNumber(int64_t value, std::string_view format) {
  // Negated as an unsigned number, because the lowest int64 has no positive counterpart and -value
  // would overflow.
  return FormatWhole(value < 0, value < 0 ? 0 - static_cast<uint64_t>(value) : static_cast<uint64_t>(value), format);
}
std::string FormatNumber(uint64_t value, std::string_view format) { return FormatWhole(false, value, format); }
std::string FormatNumber(float value, std::string_view format) { return FormatReal(value, format); }
std::string FormatNumber(double value, std::string_view format) { return FormatReal(value, format); }

template <class Number>
std::optional<Number> ParseNumber(std::string_view text) {
  text = Trim(text);
  const bool negative = text.starts_with('-');
  if (negative || text.starts_with('+')) text.remove_prefix(1);
  // Keeps out a second sign, and the names of infinity and "not a number", which no rule can use.
  if (text.empty() || !(IsDigit(text[0]) || text[0] == '.')) return std::nullopt;

  // Only a minus is put back, since from_chars refuses a plus. For unsigned types it refuses the
  // minus too, so "-5" gives nothing there.
  std::string plain = negative ? "-" : "";
  // The end of the leading digits and commas. A comma must have a digit of this stretch behind it,
  // which refuses "1,", "1,,0" and "1.0,5". The size of groups isn't checked: "1,0" reads as 10.
  const size_t whole = std::min(text.find_first_not_of("0123456789,"), text.size());
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] != ',') plain += text[i];
    else if (i + 1 >= whole || text[i + 1] == ',') return std::nullopt;  // groups stand between whole digits
  }

  Number value{};
  const char* end = plain.data() + plain.size();
  const auto [read, error] = std::from_chars(plain.data(), end, value);
  // A number outside the type is still read to its end, so it passes here and is told apart by the
  // error.
  if (read != end) return std::nullopt;
  if (error == std::errc()) return value;
  if constexpr (std::floating_point<Number>) {
    // from_chars reports too large and too small by the same error and leaves value alone, so a
    // second, wider reading tells which it was: 1e-50 as a float becomes 0, 1e50 nothing.
    long double wide = 2;  // too close to zero is zero, too far from it is nothing
    std::from_chars(plain.data(), end, wide);
    if (std::abs(wide) < 1) return static_cast<Number>(wide);
  }
  return std::nullopt;
}

// The template's body is in this file alone, so a type without a line here compiles elsewhere but
// fails to link.
template std::optional<int8_t> ParseNumber(std::string_view);
template std::optional<int16_t> ParseNumber(std::string_view);
template std::optional<int32_t> ParseNumber(std::string_view);
template std::optional<int64_t> ParseNumber(std::string_view);
template std::optional<uint8_t> ParseNumber(std::string_view);
template std::optional<uint16_t> ParseNumber(std::string_view);
template std::optional<uint32_t> ParseNumber(std::string_view);
template std::optional<uint64_t> ParseNumber(std::string_view);
template std::optional<float> ParseNumber(std::string_view);
template std::optional<double> ParseNumber(std::string_view);

// kind_ tells which member of the union was set; no other may be read.
void FormatArg::AppendTo(std::string& out, std::string_view format) const {
  switch (kind_) {
    case Kind::Signed:
      out += FormatNumber(signed_, format);
      break;
    case Kind::Unsigned:
      out += FormatNumber(unsigned_, format);
      break;
    case Kind::Float:
      out += FormatNumber(float_, format);
      break;
    case Kind::Double:
      out += FormatNumber(double_, format);
      break;
    case Kind::Text:
      // Formats don't apply to texts: {0:N2} gives the text unchanged.
      out += text_;
      break;
  }
}

void detail::Append(std::string& out, std::string_view part) { out += part; }
void detail::Append(std::string& out, char part) { out += part; }
void detail::Append(std::string& out, bool part) { out += part ? "true" : "false"; }
void detail::Append(std::string& out, int64_t part) { out += FormatNumber(part); }
void detail::Append(std::string& out, uint64_t part) { out += FormatNumber(part); }
void detail::Append(std::string& out, float part) { out += FormatNumber(part); }
void detail::Append(std::string& out, double part) { out += FormatNumber(part); }

}  // namespace engine
