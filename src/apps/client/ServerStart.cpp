#include "apps/client/ServerStart.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <netinet/in.h>
#include <sys/stat.h>

#include <chrono>
#include <cstdio>
#include <optional>
#include <ranges>
#include <thread>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Process.h"
#include "engine/base/Signatures.h"
#include "engine/base/Text.h"
#include "engine/data/Json.h"
#include "engine/object/App.h"
#include "online/host/ConfigReader.h"
#include "online/host/MMOServerInstance.h"

namespace Kalvora {

using Keys = MMO::MMOServerInstance;

std::filesystem::path ServerStart::ConfigIn(const std::filesystem::path& data) const {
  return configFile.empty() ? data / "server.json" : std::filesystem::path(configFile);
}

// ---------------------------------------------------------------- one program

static std::string ThisProgram() { return std::filesystem::read_symlink("/proc/self/exe").string(); }

// Settings with secrets, accounts, logs of who plays: no other user of this machine reads them, from the first byte on.
static void KeepFilesPrivate() { umask(S_IRWXG | S_IRWXO); }

void ServerStart::Prepare(const std::filesystem::path& data) const {
  engine::EndWithParent();
  KeepFilesPrivate();
  const std::string config = std::filesystem::exists(ConfigIn(data)) ? ConfigIn(data).string() : configFile;
  std::vector<std::string> own = arguments;
  Keys::HideSecrets(own);
  Keys::StartedWith() = {ThisProgram(), config, own};
}

void ServerStart::Stop() {
  if (Keys* servers = Keys::Singleton()) servers->StopAndQuit().Forget();
  else engine::App::Current().Quit();
}

// ---------------------------------------------------------------- all of them

// Where other machines of the network find this one.
static std::string OwnAddress() {
  std::string found = "127.0.0.1";
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return found;
  for (const ifaddrs* each = all; each; each = each->ifa_next) {
    if (!each->ifa_addr || each->ifa_addr->sa_family != AF_INET) continue;
    char text[INET_ADDRSTRLEN] = "";
    inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(each->ifa_addr)->sin_addr, text, sizeof text);
    if (!std::string_view(text).starts_with("127.")) {
      found = text;
      break;
    }
  }
  freeifaddrs(all);
  return found;
}

// The first time a host starts: a secret of his own, and what he is likely to change.
static bool MakeConfig(const std::filesystem::path& file) {
  engine::Json config;
  config.Set(std::string(Keys::CONFIG_CLUSTER_SECRET), engine::NewSecret());
  config.Set(std::string(Keys::CONFIG_CENTRAL_PORT), 6000);
  config.Set(std::string(Keys::CONFIG_SPAWN_START_PORT), 8000);
  config.Set(std::string(Keys::CONFIG_MAP_MAX_CONNECTIONS), 200);
  return engine::ReplaceFile(file, config.Write(true) + "\n");
}

namespace {

// One of the servers, which is started again when it dies.
class Kept {
 public:
  Kept(std::string name, std::vector<std::string> arguments)
      : name_(std::move(name)), arguments_(std::move(arguments)) {}

  void Watch() {
    const auto now = std::chrono::steady_clock::now();
    if (process_ && process_->IsRunning()) return;
    if (process_) {
      engine::LogWarning("Serve", engine::Str(name_, " has ended (", *process_->ExitCode(), ") and starts again"));
      process_.reset();
      // Whoever dies at once will do so again: the pauses grow.
      pause_ = now - startedAt_ < std::chrono::seconds(10) ? std::min(pause_ * 2, std::chrono::milliseconds(10'000))
                                                           : SHORTEST;
      nextStart_ = now + pause_;
    }
    if (now < nextStart_) return;
    startedAt_ = now;
    process_ = engine::Process::Start(ThisProgram(), arguments_);
    if (!process_) nextStart_ = now + std::chrono::seconds(10);
  }
  void End() {
    if (!process_ || !process_->IsRunning()) return;
    constexpr int PATIENCE = 40;  // seconds: everybody on all maps is saved
    process_->Kill(PATIENCE);
    while (process_->IsRunning()) std::this_thread::sleep_for(std::chrono::milliseconds(20));
  }

 private:
  static constexpr std::chrono::milliseconds SHORTEST{100};
  std::string name_;
  std::vector<std::string> arguments_;
  std::optional<engine::Process> process_;
  std::chrono::steady_clock::time_point startedAt_, nextStart_;
  std::chrono::milliseconds pause_ = SHORTEST;
};

}  // namespace

int ServerStart::Serve(const std::filesystem::path& data, const volatile std::sig_atomic_t& isAskedToEnd) const {
  KeepFilesPrivate();
  const std::filesystem::path file = ConfigIn(data);
  if (!std::filesystem::exists(file) && !MakeConfig(file)) return 1;
  std::string error;
  const engine::Json config = engine::Json::Parse(engine::ReadFile(file).value_or(""), error);
  if (!error.empty()) return std::fprintf(stderr, "%s: %s\n", file.c_str(), error.c_str()), 1;

  std::vector<std::string> common{"--server", "--config", file.string(), "--data", data.string()};
  common.insert(common.end(), arguments.begin(), arguments.end());
  Keys::HideSecrets(common);
  std::string address;
  if (!MMO::ConfigReader::ReadConfigs(&config, Keys::CONFIG_MACHINE_ADDRESS, address, OwnAddress()))
    common.insert(common.end(), {std::string(Keys::ARG_MACHINE_ADDRESS), address});
  const auto server = [&](std::string name, std::string_view start) {
    std::vector<std::string> own = common;
    own.emplace_back(start);
    return Kept(std::move(name), std::move(own));
  };
  Kept servers[] = {server("The database service", Keys::ARG_START_DATABASE_SERVER),
                    server("The central server", Keys::ARG_START_CENTRAL_SERVER),
                    server("The map-spawn server", Keys::ARG_START_MAP_SPAWN_SERVER)};

  int32_t port = 0;
  MMO::ConfigReader::ReadConfigs(&config, Keys::CONFIG_CENTRAL_PORT, port, 6000);
  std::printf(
      "Kalvora's servers are starting. Players connect to %s, port %d.\n"
      "Settings: %s   Logs: %s   Ctrl-C saves everything and ends.\n",
      address.c_str(), port, file.c_str(), (data / "log").c_str());
  std::fflush(stdout);
  while (!isAskedToEnd) {
    for (Kept& each : servers) each.Watch();
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
  }
  std::puts("\nSaving ...");
  for (Kept& each : servers | std::views::reverse) each.End();
  std::puts("All is saved.");
  return 0;
}

}  // namespace Kalvora
