#include "apps/client/ServerStart.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <ifaddrs.h>
#include <netinet/in.h>
#include <sys/file.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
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
#include "online/host/ServerConsole.h"

namespace Kalvora {

using Keys = MMO::MMOServerInstance;

std::filesystem::path ServerStart::ConfigIn(const std::filesystem::path& data) const {
  return configFile.empty() ? data / "server.json" : std::filesystem::path(configFile);
}

// ---------------------------------------------------------------- one program

// This very program, even when a newer build has replaced its file: all servers of a game must be of one version.
static constexpr const char* THIS_PROGRAM = "/proc/self/exe";

void ServerStart::Add(char* argument) {
  const bool isSecret = !arguments.empty() && arguments.back() == Keys::ARG_WEB_SOCKET_CERT_PASSWORD;
  arguments.emplace_back(argument);
  if (isSecret) std::fill_n(argument, arguments.back().size(), '*');
}

// Makes new files readable for this user alone, from the first byte on: settings with secrets, accounts, logs of
// players.
static void KeepFilesPrivate() { umask(S_IRWXG | S_IRWXO); }

void ServerStart::Prepare(const std::filesystem::path& data) const {
  if (parent != 0) engine::EndWithParent(parent);
  prctl(PR_SET_NAME, "kalvora");  // or lists of what runs here would call it "exe"
  KeepFilesPrivate();
  engine::SetLogLevel(engine::LogLevel::Warning);  // until the server has its log file
  const std::string config = std::filesystem::exists(ConfigIn(data)) ? ConfigIn(data).string() : configFile;
  std::vector<std::string> own = arguments;
  Keys::HideSecrets(own);
  Keys::StartedWith() = {THIS_PROGRAM, config, own};
}

void ServerStart::Stop() {
  if (Keys* servers = Keys::Singleton()) servers->StopAndQuit().Forget();
  else engine::App::Current().Quit();
}

// ---------------------------------------------------------------- all of them

// The address at which other machines of the network find this one. Of several, the one by which it reaches all others,
// not one that only its containers use.
static std::string OwnAddress() {
  const auto textOf = [](const sockaddr_in& address) {
    char text[INET_ADDRSTRLEN] = "";
    return std::string(inet_ntop(AF_INET, &address.sin_addr, text, sizeof text));
  };
  // Connecting only chooses the way and sends nothing; no machine has this address.
  sockaddr_in way{.sin_family = AF_INET, .sin_port = htons(9)};
  inet_pton(AF_INET, "203.0.113.1", &way.sin_addr);
  sockaddr_in own{};
  socklen_t size = sizeof own;
  const int line = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  const bool isFound = connect(line, reinterpret_cast<const sockaddr*>(&way), sizeof way) == 0 &&
                       getsockname(line, reinterpret_cast<sockaddr*>(&own), &size) == 0;
  if (line >= 0) close(line);
  if (isFound) return textOf(own);

  std::string found = "127.0.0.1";  // a network that leads nowhere else
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return found;
  for (const ifaddrs* each = all; each && found.starts_with("127."); each = each->ifa_next)
    if (each->ifa_addr && each->ifa_addr->sa_family == AF_INET)
      found = textOf(*reinterpret_cast<const sockaddr_in*>(each->ifa_addr));
  freeifaddrs(all);
  return found;
}

// Only known behind a router.
static bool IsPrivate(const std::string& address) {
  in_addr bytes{};
  if (inet_pton(AF_INET, address.c_str(), &bytes) != 1) return false;
  const uint32_t number = ntohl(bytes.s_addr);
  constexpr struct {
    uint32_t begin;
    int bits;
  } PRIVATE[] = {{0x0a000000, 8}, {0x64400000, 10}, {0xa9fe0000, 16}, {0xac100000, 12}, {0xc0a80000, 16}};
  return std::ranges::any_of(PRIVATE,
                             [=](const auto& range) { return (number ^ range.begin) >> (32 - range.bits) == 0; });
}

// Where programs of players ask when no port was typed.
static constexpr int32_t USUAL_PORT = 6000;

// Writes the settings for a host's first start: a secret of its own, and what the host is likely to change.
static bool MakeConfig(const std::filesystem::path& file) {
  engine::Json config;
  config.Set(std::string(Keys::CONFIG_CLUSTER_SECRET), engine::NewSecret());
  config.Set(std::string(Keys::CONFIG_CENTRAL_PORT), USUAL_PORT);
  config.Set(std::string(Keys::CONFIG_SPAWN_START_PORT), 8000);
  config.Set(std::string(Keys::CONFIG_MAP_MAX_CONNECTIONS), 200);
  return engine::ReplaceFile(file, config.Write(true) + "\n");
}

// None when something is wrong with them: the host has been told.
static std::optional<engine::Json> ReadConfig(const std::filesystem::path& file) {
  if (!std::filesystem::exists(file) && !MakeConfig(file)) return std::nullopt;
  std::string error;
  engine::Json config = engine::Json::Parse(engine::ReadFile(file).value_or(""), error);
  const std::vector<std::string> mistakes = error.empty() ? Keys::FindMistakes(config) : std::vector{error};
  for (const std::string& mistake : mistakes) std::fprintf(stderr, "%s:%s\n", file.c_str(), mistake.c_str());
  if (!mistakes.empty()) return std::nullopt;
  return config;
}

static void SayWherePlayersConnect(const engine::Json& config, const std::vector<std::string>& arguments) {
  const auto read = [&](std::string_view key, std::string_view argument, auto value) {
    MMO::ConfigReader::ReadConfigs(&config, key, value, value);
    auto said = value;
    return MMO::ConfigReader::ReadArgs(&arguments, argument, said) ? said : value;
  };
  const std::string named = read(Keys::CONFIG_MACHINE_ADDRESS, Keys::ARG_MACHINE_ADDRESS, std::string());
  const std::string address = named.empty() ? OwnAddress() : named;
  const int32_t port = read(Keys::CONFIG_CENTRAL_PORT, Keys::ARG_CENTRAL_PORT, USUAL_PORT);
  std::printf("Kalvora's servers are starting. Players pick \"Play online\" and type %s\n",
              (port == USUAL_PORT ? address : engine::Str(address, ':', port)).c_str());
  if (named.empty() && IsPrivate(address))
    std::puts("From outside your network they type your router's address: docs/hosting.md, \"On the internet\"");
}

// Waits while another ./serve uses this folder: the central server would know only one of their map-spawn servers, now
// this one, now that one.
static void WaitForOther(const std::filesystem::path& data, const volatile std::sig_atomic_t& isAskedToEnd) {
  const int folder = open(data.empty() ? "." : data.c_str(), O_RDONLY | O_CLOEXEC);  // locked until this program ends
  for (bool isTold = false; !isAskedToEnd && flock(folder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;) {
    if (!std::exchange(isTold, true))
      engine::LogWarning(ServerConsole::TELLS,
                         "another ./serve runs with this data folder: this one waits for its end");
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
  }
}

namespace {

// One of the servers, which is started again when it dies.
class Supervised {
 public:
  Supervised(std::string name, std::vector<std::string> arguments)
      : name_(std::move(name)), arguments_(std::move(arguments)) {}

  void Watch() {
    const auto now = std::chrono::steady_clock::now();
    if (process_ && process_->IsRunning()) return;
    if (process_) {
      const bool hasWorked = now - startedAt_ > std::chrono::seconds(10);  // a start fails sooner
      failures_ = hasWorked ? 0 : failures_ + 1;
      hasEverWorked_ |= hasWorked;
      if (!MayStillStart()) return;
      engine::LogWarning(ServerConsole::TELLS,
                         engine::Str(name_, " has ended (", *process_->ExitCode(), ") and starts again"));
      process_.reset();
      // Waits longer after each failure: a server that dies at once will do so again.
      constexpr int MAX_DOUBLINGS = 7;
      nextStart_ = now + std::chrono::milliseconds(100 << std::min(failures_, MAX_DOUBLINGS));
    }
    if (now < nextStart_) return;
    startedAt_ = now;
    process_ = engine::Process::Start(THIS_PROGRAM, arguments_);
    if (!process_) nextStart_ = now + std::chrono::seconds(10);
  }
  // False when it has failed from the beginning, again and again: something has to be changed first. After a hard end
  // the servers before may still be saving. The database service holds its port for them, for ten seconds.
  bool MayStillStart() const {
    constexpr int MAX_FAILURES = 7;  // in thirteen seconds
    return hasEverWorked_ || failures_ < MAX_FAILURES;
  }
  // Whether it could save everything.
  bool End() {
    if (!process_) return true;
    constexpr int PATIENCE = 40;  // seconds: everybody on all maps is saved
    process_->Kill(PATIENCE);     // unless the system has ended it already
    while (process_->IsRunning()) std::this_thread::sleep_for(std::chrono::milliseconds(20));
    return process_->ExitCode() == 0;
  }

 private:
  std::string name_;
  std::vector<std::string> arguments_;
  std::optional<engine::Process> process_;
  std::chrono::steady_clock::time_point startedAt_, nextStart_;
  int failures_ = 0;  // in a row
  bool hasEverWorked_ = false;
};

}  // namespace

int ServerStart::Serve(const std::filesystem::path& data, const volatile std::sig_atomic_t& isAskedToEnd) const {
  KeepFilesPrivate();
  const ServerConsole terminal("");
  if (const std::string error = Keys::ArgumentError(arguments); !error.empty())
    return std::fprintf(stderr, "%s\n", error.c_str()), 1;
  const std::filesystem::path file = ConfigIn(data);
  const std::optional<engine::Json> config = ReadConfig(file);
  if (!config) return 1;
  if (const std::string error = Keys::CertificateError(*config, arguments); !error.empty())
    return std::fprintf(stderr, "%s\n", error.c_str()), 1;
  WaitForOther(data, isAskedToEnd);
  if (isAskedToEnd) return 0;
  const auto server = [&](std::string name, std::string_view start) {
    std::vector<std::string> all{"--server",    "--parent",        engine::Str(engine::OwnId()),
                                 "--config",    file.string(),     "--data",
                                 data.string(), std::string(start)};
    all.insert(all.end(), arguments.begin(), arguments.end());
    Keys::HideSecrets(all);
    return Supervised(std::move(name), std::move(all));
  };
  Supervised servers[] = {server("The database service", Keys::ARG_START_DATABASE_SERVER),
                          server("The central server", Keys::ARG_START_CENTRAL_SERVER),
                          server("The map-spawn server", Keys::ARG_START_MAP_SPAWN_SERVER)};

  SayWherePlayersConnect(*config, arguments);
  std::printf("Settings: %s   Logs: %s   Ctrl-C saves everything and ends.\n", file.c_str(), (data / "log").c_str());
  std::fflush(stdout);
  const auto canGoOn = [&] { return std::ranges::all_of(servers, &Supervised::MayStillStart); };
  while (!isAskedToEnd && canGoOn()) {
    for (Supervised& each : servers) each.Watch();
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
  }
  const bool hasWorked = canGoOn();
  std::puts(hasWorked ? "\nSaving ..." : "The servers can't be started; the reason stands above.");
  std::fflush(stdout);
  bool isSaved = true;
  for (Supervised& each : servers | std::views::reverse) isSaved &= each.End();
  if (!hasWorked) return 1;
  std::puts(isSaved ? "All is saved." : "Not all could be saved; the logs tell why.");
  return isSaved ? 0 : 1;
}

}  // namespace Kalvora
