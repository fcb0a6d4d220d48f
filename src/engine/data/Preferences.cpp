#include "engine/data/Preferences.h"

#include <limits>
#include <system_error>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/data/Json.h"

namespace engine {

// The file has one object for each type, so that a value has the same type after a restart:
//
//   {"int": {"shadows": 2}, "float": {"volume": 1}, "text": {"language": "en"}}
static constexpr const char* GROUPS[] = {"int", "float", "text"};  // in the order of Value's types

static constexpr double SECONDS_BEFORE_WRITING = 1;
static constexpr double SECONDS_AFTER_A_FAILURE = 60;  // a full disk is not tried, and logged, every second

Preferences::Preferences(std::filesystem::path file) : file_(std::move(file)) { Load(); }
Preferences::~Preferences() { Flush(); }

// ---------------------------------------------------------------- values

bool Preferences::Has(std::string_view key) const { return values_.Has(std::string(key)); }

int32_t Preferences::GetInt(std::string_view key, int32_t otherwise) const {
  const Value* value = values_.Find(std::string(key));
  return value && std::holds_alternative<int32_t>(*value) ? std::get<int32_t>(*value) : otherwise;
}

float Preferences::GetFloat(std::string_view key, float otherwise) const {
  const Value* value = values_.Find(std::string(key));
  return value && std::holds_alternative<float>(*value) ? std::get<float>(*value) : otherwise;
}

std::string Preferences::GetText(std::string_view key, std::string otherwise) const {
  const Value* value = values_.Find(std::string(key));
  return value && std::holds_alternative<std::string>(*value) ? std::get<std::string>(*value) : otherwise;
}

void Preferences::Set(std::string_view key, Value value) {
  const std::string name(key);
  Value* stored = values_.Find(name);
  if (stored && *stored == value) return;
  if (stored) *stored = std::move(value);
  else values_.TryAdd(name, std::move(value));
  changed_.insert(name);
}

void Preferences::SetInt(std::string_view key, int32_t value) { Set(key, value); }
void Preferences::SetFloat(std::string_view key, float value) { Set(key, value); }
void Preferences::SetText(std::string_view key, std::string value) { Set(key, std::move(value)); }

void Preferences::Delete(std::string_view key) {
  if (values_.Remove(std::string(key))) changed_.emplace(key);
}

void Preferences::DeleteAll() {
  for (const auto& [key, value] : values_) changed_.insert(key);
  values_.Clear();
}

// ---------------------------------------------------------------- the file

void Preferences::Step(double realTime) {
  if (changed_.empty()) return;
  if (changedAt_ < 0) changedAt_ = realTime;
  if (realTime - changedAt_ >= SECONDS_BEFORE_WRITING && !Flush()) changedAt_ = realTime + SECONDS_AFTER_A_FAILURE;
}

bool Preferences::Flush() {
  if (!changed_.empty() && !file_.empty()) {
    for (const Preferences latest(file_); const auto& [key, value] : latest.values_)
      if (!changed_.contains(key)) values_[key] = value;
    Json::Object groups[std::size(GROUPS)];
    for (const auto& [key, value] : values_)
      groups[value.index()].emplace_back(key, std::visit([](const auto& v) { return Json(v); }, value));
    Json file;
    for (size_t i = 0; i < std::size(GROUPS); ++i) file.Set(GROUPS[i], std::move(groups[i]));
    if (!ReplaceFile(file_, file.Write(true) + "\n")) return false;
  }
  changed_.clear();
  changedAt_ = -1;
  return true;
}

void Preferences::Load() {
  std::error_code problem;
  if (file_.empty() || !std::filesystem::exists(file_, problem)) return;

  std::string error = "it can't be read";
  const std::optional<std::string> text = ReadFile(file_);
  const Json file = text ? Json::Parse(*text, error) : Json();
  if (error.empty() && !file.AsObject()) error = "there is no object in it";
  for (size_t type = 0; type < std::size(GROUPS) && error.empty(); ++type) {
    const Json* group = file.Find(GROUPS[type]);
    if (!group || !group->AsObject()) continue;
    for (const auto& [key, json] : *group->AsObject()) {
      int64_t whole = 0;
      if (type == 0 && json.ToInteger(whole) && std::in_range<int32_t>(whole))
        values_[key] = static_cast<int32_t>(whole);
      else if (type == 1 && json.IsNumber()) values_[key] = static_cast<float>(json.Number());
      else if (type == 1 && json.IsNull()) values_[key] = std::numeric_limits<float>::quiet_NaN();
      else if (type == 2 && json.AsText()) values_[key] = *json.AsText();
      else error = Str(json.Line(), ": \"", key, "\" is no ", GROUPS[type]);
    }
  }
  if (error.empty()) return;

  // Puts the broken file aside, so that its owner can still mend it: the next write would take it away.
  values_.Clear();
  const std::filesystem::path aside = file_.string() + ".broken";
  std::filesystem::rename(file_, aside, problem);
  const std::string now =
      problem ? "It can't be renamed, so that nothing will be kept." : Str("It is now ", aside.string(), ".");
  LogWarning("Preferences", Str(file_.string(), " is broken (", error, "). ", now));
  if (problem) file_.clear();
}

}  // namespace engine
