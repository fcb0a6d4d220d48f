// Stores the player's secrets: in the desktop's keyring service, unless replaced.
//
//   const std::string password = Keyring::Current().load("password");
#pragma once

#include <functional>

#include "engine/data/Preferences.h"
#include "engine/object/App.h"

namespace engine {

struct Keyring {
  static Keyring& Current() { return App::Current().Shared<Keyring>(); }
  std::function<bool(const std::string& key, const std::string& secret)> store = SecretStore::Store;
  std::function<std::string(const std::string& key)> load = SecretStore::Load;
  std::function<void(const std::string& key)> forget = SecretStore::Delete;
};

}  // namespace engine
