// What the player's machine remembers between runs: small values by name, in one file. Setting a value to what it
// already is does nothing; changes are gathered and written together, at the latest a second after the first. What
// another window of the game has changed in the file meanwhile stays there.
#pragma once

#include <cstdint>
#include <filesystem>
#include <set>
#include <string>
#include <string_view>
#include <variant>

#include "engine/base/OrderedMap.h"

namespace engine {

class Preferences {
 public:
  explicit Preferences(std::filesystem::path file);  // an empty path keeps everything in memory
  ~Preferences();                                    // writes what is left

  bool Has(std::string_view key) const;
  int32_t GetInt(std::string_view key, int32_t otherwise = 0) const;
  float GetFloat(std::string_view key, float otherwise = 0) const;
  std::string GetText(std::string_view key, std::string otherwise = {}) const;
  void SetInt(std::string_view key, int32_t value);
  void SetFloat(std::string_view key, float value);
  void SetText(std::string_view key, std::string value);
  void Delete(std::string_view key);
  void DeleteAll();

  void Step(double realTime);  // called each frame: writes when a second has passed since the first change
  bool Flush();                // writes now

 private:
  using Value = std::variant<int32_t, float, std::string>;
  void Set(std::string_view key, Value value);
  void Load();

  std::filesystem::path file_;
  OrderedMap<std::string, Value> values_;
  std::set<std::string> changed_;  // names, not written yet: with the next write, all others stay as the file has them
  double changedAt_ = -1;
};

// Passwords the player asked to remember, kept by the desktop's secret service. Where there is none, nothing is
// remembered.
class SecretStore {
 public:
  static bool Store(const std::string& key, const std::string& secret);
  static std::string Load(const std::string& key);  // empty when unknown
  static void Delete(const std::string& key);
};

}  // namespace engine
