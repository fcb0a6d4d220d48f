/*
 * Turns settings into typed values, from a parsed JSON object or from a list of command line
 * arguments. The configuration readers differ only in the lambda they give to Read, which finds
 * the member and logs a wrong type with its line. The argument readers go through FindValue, which
 * takes the argument after the name. Nothing is kept between calls: results go into the caller's
 * variable.
 */
#include "online/host/ConfigReader.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace Kalvora::MMO {

static const engine::Register<ConfigReader> registered;

// ---------------------------------------------------------------- a configuration

// take(value) returns whether it is of the right type.
template <class Result, class Take>
static bool Read(const engine::Json* config, std::string_view name, Result& result, const Result defaultValue,
                 std::string_view kind, const Take& take) {  // the default may be the result's own value
  // Set before the lookup, since a missing configuration or member returns early and leaves the
  // caller with this value.
  result = defaultValue;
  const engine::Json* value = config ? config->Find(name) : nullptr;
  if (!value) return false;
  if (take(*value)) return true;
  // take may have changed the result before it refused: the text reader empties it, the list
  // reader clears it.
  result = defaultValue;
  engine::LogError("ConfigReader",
                   engine::Str("line ", value->Line(), ": ", name, " has to be ", kind, ", not ", value->KindName()));
  return false;
}

bool ConfigReader::ReadConfigs(const engine::Json* config, std::string_view name, std::string& result,
                               const std::string& defaultValue) {
  return Read(config, name, result, defaultValue, "a text", [&](const engine::Json& value) {
    // A null counts as an empty text that was given. A number leaves "" here too, but is refused,
    // so Read brings the default back.
    result = value.AsText() ? *value.AsText() : "";
    return value.AsText() || value.IsNull();
  });
}
bool ConfigReader::ReadConfigs(const engine::Json* config, std::string_view name, int32_t& result,
                               int32_t defaultValue) {
  return Read(config, name, result, defaultValue, "a whole number", [&](const engine::Json& value) {
    int64_t number = 0;
    if (!value.ToInteger(number)) return false;
    // 4294967303, which is 2^32 + 7, becomes 7 here and still counts as found.
    result = static_cast<int32_t>(number);
    return true;
  });
}
bool ConfigReader::ReadConfigs(const engine::Json* config, std::string_view name, bool& result, bool defaultValue) {
  return Read(config, name, result, defaultValue, "true or false", [&](const engine::Json& value) {
    if (value.AsBool()) result = *value.AsBool();
    return value.AsBool() != nullptr;
  });
}
bool ConfigReader::ReadConfigs(const engine::Json* config, std::string_view name, Texts& result,
                               const Texts& defaultValue) {
  return Read(config, name, result, defaultValue, "a list of texts", [&](const engine::Json& value) {
    result.clear();
    const engine::Json::Array* list = value.AsArray();
    // Checked as a whole before anything is copied. An empty list passes, and gives an empty
    // result instead of the default.
    if (!list || !std::ranges::all_of(*list, [](const engine::Json& each) { return each.AsText(); })) return false;
    for (const engine::Json& each : *list) result.push_back(*each.AsText());
    return true;
  });
}

// ---------------------------------------------------------------- a command line

static const std::string* FindValue(const ConfigReader::Texts* args, std::string_view name) {
  if (!args) return nullptr;
  const auto found = std::ranges::find(*args, name);
  if (found == args->end()) return nullptr;
  // The argument after the first match is the value, whatever it looks like: "-a" "-5" gives "-5".
  // The pointer leads into args, so it holds only while that list is unchanged.
  if (found + 1 != args->end()) return &found[1];
  engine::LogError("ConfigReader", engine::Str(name, " needs a value"));
  return nullptr;
}

template <class Number>
static bool ReadNumber(const ConfigReader::Texts* args, std::string_view name, Number& result, Number defaultValue) {
  result = defaultValue;
  const std::string* text = FindValue(args, name);
  if (!text) return false;
  const auto number = engine::ParseNumber<Number>(*text);
  if (!number) engine::LogError("ConfigReader", engine::Str(name, " needs a number, not \"", *text, "\""));
  result = number.value_or(0);
  return number.has_value();
}

bool ConfigReader::ReadArgs(const Texts* args, std::string_view name, std::string& result,
                            const std::string& defaultValue) {
  const std::string* value = FindValue(args, name);
  result = value ? *value : defaultValue;
  return value;
}
bool ConfigReader::ReadArgs(const Texts* args, std::string_view name, int32_t& result, int32_t defaultValue) {
  return ReadNumber(args, name, result, defaultValue);
}
bool ConfigReader::ReadArgs(const Texts* args, std::string_view name, float& result, float defaultValue) {
  return ReadNumber(args, name, result, defaultValue);
}
bool ConfigReader::ReadArgs(const Texts* args, std::string_view name, Texts& result, const Texts& defaultValue) {
  const std::string* value = FindValue(args, name);
  // "a|b" becomes two items, which replace the default list instead of adding to it.
  result = value ? engine::Split(*value, '|') : defaultValue;
  return value;
}
// For switches without a value: unlike FindValue it accepts a name that stands last, and logs
// nothing.
bool ConfigReader::IsArgsProvided(const Texts* args, std::string_view name) {
  return args && std::ranges::find(*args, name) != args->end();
}

}  // namespace Kalvora::MMO
