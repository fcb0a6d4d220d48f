#include <libsecret/secret.h>

#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <thread>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/data/Preferences.h"

namespace engine {
namespace {

using std::chrono::seconds;
constexpr seconds LOOK_UP_LIMIT{2};  // the frame waits for the answer
constexpr seconds CHANGE_LIMIT{15};  // the player may have to unlock the keyring first

const SecretSchema SCHEMA = {"kalvora.Secret",
                             SECRET_SCHEMA_NONE,
                             {{"key", SECRET_SCHEMA_ATTRIBUTE_STRING}, {}},
                             0,
                             nullptr,
                             nullptr,
                             nullptr,
                             nullptr,
                             nullptr,
                             nullptr,
                             nullptr};

// The library would try to start a session bus of its own, which can take long and ends with nothing.
bool HasSessionBus() {
  if (const char* address = std::getenv("DBUS_SESSION_BUS_ADDRESS"); address && *address) return true;
  const char* folder = std::getenv("XDG_RUNTIME_DIR");
  std::error_code problem;
  return folder && std::filesystem::exists(std::filesystem::path(folder) / "bus", problem);
}

// Runs one call to the service and cancels it when it takes too long. False when there is no service or it failed.
template <class Call>
bool Ask(seconds limit, const char* what, Call call) {
  if (!HasSessionBus()) return false;
  GCancellable* cancellable = g_cancellable_new();
  GError* error = nullptr;
  {
    std::jthread watch([&](const std::stop_token& answered) {
      std::mutex mutex;
      std::unique_lock lock(mutex);
      std::condition_variable_any wake;
      if (!wake.wait_for(lock, answered, limit, [&] { return answered.stop_requested(); }))
        g_cancellable_cancel(cancellable);
    });
    call(cancellable, &error);
  }
  const bool worked = !error;
  if (error) LogInfo("SecretStore", Str("could not ", what, ": ", error->message));
  g_clear_error(&error);
  g_object_unref(cancellable);
  return worked;
}

}  // namespace

bool SecretStore::Store(const std::string& key, const std::string& secret) {
  return Ask(CHANGE_LIMIT, "store a secret", [&](GCancellable* cancellable, GError** error) {
    secret_password_store_sync(&SCHEMA, SECRET_COLLECTION_DEFAULT, key.c_str(), secret.c_str(), cancellable, error,
                               "key", key.c_str(), nullptr);
  });
}

std::string SecretStore::Load(const std::string& key) {
  std::string secret;
  Ask(LOOK_UP_LIMIT, "look up a secret", [&](GCancellable* cancellable, GError** error) {
    gchar* found = secret_password_lookup_sync(&SCHEMA, cancellable, error, "key", key.c_str(), nullptr);
    if (found) secret = found;
    secret_password_free(found);
  });
  return secret;
}

void SecretStore::Delete(const std::string& key) {
  Ask(CHANGE_LIMIT, "forget a secret", [&](GCancellable* cancellable, GError** error) {
    secret_password_clear_sync(&SCHEMA, cancellable, error, "key", key.c_str(), nullptr);
  });
}

}  // namespace engine
