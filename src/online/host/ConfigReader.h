// Reads settings from a configuration and from the command line. Every reader sets the default first and returns
// whether the setting was there; one of the wrong type is logged, and counts as missing.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Json.h"
#include "engine/object/Component.h"

namespace Kalvora::MMO {

class ConfigReader : public engine::Described<ConfigReader, engine::Component> {
 public:
  using Texts = std::vector<std::string>;

  // ---- a configuration: an object whose members are the settings. Without a configuration, nothing is found.
  static bool ReadConfigs(const engine::Json* config, std::string_view name, std::string& result,
                          const std::string& defaultValue = {});
  // Of a number that is too large, the low 32 bits.
  static bool ReadConfigs(const engine::Json* config, std::string_view name, int32_t& result, int32_t defaultValue = 0);
  static bool ReadConfigs(const engine::Json* config, std::string_view name, bool& result, bool defaultValue = false);
  static bool ReadConfigs(const engine::Json* config, std::string_view name, Texts& result,
                          const Texts& defaultValue = {});

  // ---- a command line: "-mapPort" "7777". Lists are one argument, with "|" between their items.
  static bool ReadArgs(const Texts* args, std::string_view name, std::string& result,
                       const std::string& defaultValue = {});
  static bool ReadArgs(const Texts* args, std::string_view name, int32_t& result, int32_t defaultValue = 0);
  static bool ReadArgs(const Texts* args, std::string_view name, float& result, float defaultValue = 0);
  static bool ReadArgs(const Texts* args, std::string_view name, Texts& result, const Texts& defaultValue = {});
  static bool IsArgsProvided(const Texts* args, std::string_view name);
};

}  // namespace Kalvora::MMO
