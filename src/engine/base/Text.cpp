/*
 * Fills patterns, computes MD5 and does plain byte-wise work on texts. Both Format functions end
 * in the one that takes a vector, which reads an index with ParseNumber and lets the argument
 * write itself through FormatArg::AppendTo. Trim returns a view into the caller's text, which has
 * to outlive it; the others return strings of their own.
 */
#include "engine/base/Text.h"

#include <openssl/evp.h>

#include <cstdlib>

#include "engine/base/Log.h"

namespace engine {
namespace {

constexpr std::string_view WHITE_SPACE = " \t\r\n\v\f";

}  // namespace

std::string Format(std::string_view pattern, std::initializer_list<FormatArg> args) {
  return Format(pattern, std::vector<FormatArg>(args));
}

std::string Format(std::string_view pattern, const std::vector<FormatArg>& args) {
  std::string out;
  for (size_t at = 0; at < pattern.size();) {
    const char c = pattern[at];
    // Doubled braces are taken before a placeholder is tried, so "{{0}}" gives "{0}" and fills
    // nothing.
    if ((c == '{' || c == '}') && pattern.substr(at + 1).starts_with(c)) {
      out += c;
      at += 2;
      continue;
    }
    const size_t end = c == '{' ? pattern.find('}', at) : std::string_view::npos;
    if (end != std::string_view::npos) {
      const std::string_view inside = pattern.substr(at + 1, end - at - 1);
      // Without a colon all of the inside is the index. "1:N0" splits into index 1 and format
      // "N0".
      const size_t colon = std::min(inside.find(':'), inside.size());
      const auto number = ParseNumber<uint32_t>(inside.substr(0, colon));
      // ParseNumber alone would also accept " 1", "+1" or "1,0" as an index.
      const bool digitsOnly = inside.find_first_not_of("0123456789") >= colon;
      if (digitsOnly && number && *number < args.size()) {
        args[*number].AppendTo(out, inside.substr(std::min(colon + 1, inside.size())));
        at = end + 1;
        continue;
      }
    }
    // Only this one character is copied, and the scan goes on right behind it, so in "{x{0}" the
    // inner {0} is still filled.
    out += c;
    ++at;
  }
  return out;
}

std::string Md5(std::string_view text) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned int size = 0;
  if (EVP_Digest(text.data(), text.size(), digest, &size, EVP_md5(), nullptr) != 1) {
    // Any answer would be wrong, and the same for all texts.
    Log(LogLevel::Critical, "Text", "this machine's OpenSSL refuses MD5, which the game needs");
    std::abort();
  }
  std::string hex;
  for (unsigned int i = 0; i < size; ++i) {
    hex += "0123456789abcdef"[digest[i] >> 4];
    hex += "0123456789abcdef"[digest[i] & 15];
  }
  return hex;
}

std::string ToLower(std::string_view text) {
  std::string lower(text);
  for (char& c : lower)
    if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
  return lower;
}

std::string_view Trim(std::string_view text) {
  const size_t first = text.find_first_not_of(WHITE_SPACE);
  if (first == std::string_view::npos) return {};
  return text.substr(first, text.find_last_not_of(WHITE_SPACE) - first + 1);
}

// Each separator ends a part, even an empty one: "a,,b" gives "a", "" and "b", and an empty text
// gives one empty part.
std::vector<std::string> Split(std::string_view text, char separator) {
  std::vector<std::string> parts;
  for (size_t end; (end = text.find(separator)) != std::string_view::npos; text.remove_prefix(end + 1))
    parts.emplace_back(text.substr(0, end));
  parts.emplace_back(text);
  return parts;
}

std::string Replace(std::string_view text, std::string_view from, std::string_view to) {
  // An empty text would be found at 0 again and again without anything being removed, and the loop
  // would not end.
  if (from.empty()) return std::string(text);
  std::string out;
  // The search goes on behind the match, so what was put in is not searched again: "aa" to "b"
  // turns "aaa" into "ba".
  for (size_t found; (found = text.find(from)) != std::string_view::npos; text.remove_prefix(found + from.size()))
    out.append(text.substr(0, found)).append(to);
  return out.append(text);
}

}  // namespace engine
