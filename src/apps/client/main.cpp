// The game as players start it.
#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <thread>

#include "apps/client/QuickStart.h"
#include "apps/client/ServerStart.h"
#include "core/GameInstance.h"
#include "device/Device.h"
#include "engine/base/Files.h"
#include "engine/base/Process.h"
#include "engine/base/Random.h"
#include "engine/base/Text.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/view/Display.h"
#include "engine/view/ViewWorld.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "presentation/control/settings/GraphicSettings.h"

namespace {

constexpr std::string_view HELP =
    "kalvora [options]\n"
    "  --data FOLDER  keep settings and saved games there, not in the player's own folder\n"
    "  --headless     run without a window\n"
    "  --frames N     stop after N frames\n"
    "  --shot FILE    write the last frame as a PNG picture; works without a screen too\n"
    "  --touch        as on a phone: the left mouse button is a finger, the right one another that stays\n"
    "  --scene NAME   begin in this scene of assets/scenes, not in \"init\"\n"
    "\n"
    "Past the home screen, into a game:\n"
    "  --alone        alone\n"
    "  --host         with friends, who find this game on the local network\n"
    "  --join ADDRESS a friend's game; \"lan\" finds one\n"
    "  --as NAME      with this character, made when there is none; else with the one played last\n"
    "  --class NAME   of a new character, like Mage; else the first one\n"
    "\n"
    "Servers of the online game (docs/hosting.md):\n"
    "  --serve        all that one machine needs, as ./serve does\n"
    "  --server       those that the configuration or a switch like -startMapServer names\n"
    "  --config FILE  their configuration; without it server.json in the data folder\n"
    "  --help         this text\n";

// Earlier versions that the system had started kept their world beside the game.
std::filesystem::path DataFolder() {
  const bool isHere = !std::getenv("HOME") && !std::getenv("XDG_DATA_HOME") && std::filesystem::exists("server.json");
  return isHere ? std::filesystem::path{} : engine::PlayerDataFolder("kalvora");
}

struct Options {
  bool wantsHelp = false, headless = false, isPhone = false;
  std::optional<int64_t> frames;  // none: as many as the player likes
  std::string shot, scene = "init";
  std::filesystem::path data = DataFolder();
  Kalvora::QuickStart start;
  bool isServer = false;       // one of the online game's
  bool startsServers = false;  // all of them, as programs of their own
  Kalvora::ServerStart server;
};

using Start = Kalvora::QuickStart::Kind;

struct Switch {
  std::string_view name;
  void (*set)(Options& options);
};
constexpr Switch SWITCHES[] = {
    {"--headless", [](Options& options) { options.headless = true; }},
    {"--touch", [](Options& options) { options.isPhone = true; }},
    {"--alone", [](Options& options) { options.start.kind = Start::Alone; }},
    {"--host", [](Options& options) { options.start.kind = Start::Host; }},
    {"--serve", [](Options& options) { options.startsServers = options.headless = true, options.scene = "Servers"; }},
    {"--server", [](Options& options) { options.isServer = options.headless = true, options.scene = "Servers"; }},
    {"--window", [](Options& options) { options.headless = false; }},  // of a map server: between our own programs
};

struct Setting {
  std::string_view name;
  void (*set)(Options& options, const char* value);
};
constexpr Setting SETTINGS[] = {
    {"--data", [](Options& options, const char* value) { options.data = value; }},
    {"--frames",
     [](Options& options, const char* value) { options.frames = engine::ParseNumber<int64_t>(value).value_or(0); }},
    {"--shot", [](Options& options, const char* value) { options.shot = value; }},
    {"--scene", [](Options& options, const char* value) { options.scene = value; }},
    {"--join",
     [](Options& options, const char* value) { options.start.kind = Start::Join, options.start.address = value; }},
    {"--as", [](Options& options, const char* value) { options.start.name = value; }},
    {"--class", [](Options& options, const char* value) { options.start.characterClass = value; }},
    {"--config", [](Options& options, const char* value) { options.server.configFile = value; }},
    {"--parent",  // between our own programs
     [](Options& options, const char* value) { options.server.parent = std::atoi(value); }},
};

// What is wrong with them; empty when nothing is.
std::string ReadOptions(std::span<char*> arguments, Options& options) {
  for (size_t i = 0; i < arguments.size(); ++i) {
    const std::string_view name = arguments[i];
    const Switch* given = std::ranges::find(SWITCHES, name, &Switch::name);
    const Setting* setting = std::ranges::find(SETTINGS, name, &Setting::name);
    if (name == "--help") return options.wantsHelp = true, "";
    if ((options.isServer || options.startsServers) && !name.starts_with("--")) {
      options.server.Add(arguments[i]);  // the servers' own, with their values
    } else if (given != std::end(SWITCHES)) {
      given->set(options);
    } else if (setting == std::end(SETTINGS)) {
      return engine::Str("There is no option ", name, ".");
    } else if (++i == arguments.size()) {
      return engine::Str(name, " needs a value.");
    } else {
      setting->set(options, arguments[i]);
    }
  }
  return options.frames && *options.frames <= 0 ? "--frames needs a number above 0." : "";
}

// Ctrl-C, a terminal that is shut, or the system ending the program: all is saved first. Ctrl-C a second time ends it
// at once; the other signals don't, for a server gets them twice: from the system, and from its parent program.
volatile std::sig_atomic_t isAskedToEnd = 0;
void AskToEnd(int signal) {
  isAskedToEnd = 1;
  if (signal == SIGINT) std::signal(signal, SIG_DFL);
}

// Hides the saved games from other users of this machine: they contain the characters' private keys. An existing folder
// keeps its permissions.
void KeepPrivate(const std::filesystem::path& data) {
  std::error_code ignored;
  const bool isNew = !data.empty() && !std::filesystem::exists(data, ignored);
  if (!isNew && data != engine::PlayerDataFolder("kalvora")) return;
  std::filesystem::create_directories(data, ignored);
  std::filesystem::permissions(data, std::filesystem::perms::owner_all, ignored);
}

int Fail(std::string_view reason) {
  std::fprintf(stderr, "%s\n%s", std::string(reason).c_str(), HELP.data());
  return 2;
}

// Keeps frames the same time apart: each waits for its own moment, so that a late one doesn't delay those after it.
class Pace {
  using Clock = std::chrono::steady_clock;

 public:
  // Seconds since the last call.
  double Next() {
    const Clock::time_point now = Clock::now();
    return std::chrono::duration<double>(now - std::exchange(last_, now)).count();
  }
  void Wait(int32_t framesPerSecond) {
    if (framesPerSecond <= 0) return;
    const auto frame =
        std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(1.0 / framesPerSecond));
    due_ = std::max(due_ + frame, Clock::now() - frame);  // what has been lost isn't made up for by hurrying
    std::this_thread::sleep_until(due_);
  }

 private:
  Clock::time_point last_ = Clock::now(), due_ = last_;
};

// It may be set right while the game runs, and goes on while the machine sleeps.
void ReadClock(engine::Time& time) {
  const engine::Time now;
  time.SetUnixMilliseconds(now.unixMsAtStart);
  time.secondsEastOfUtc = now.secondsEastOfUtc;  // another in summer
}

std::unique_ptr<device::Device> OpenDevice(engine::App& app, const Options& options) {
  using device::Screen;
  if (!options.headless)
    if (auto window = device::Device::Open(app, Screen::Kind::Window)) {
      Kalvora::GraphicSettings::GraphicSettingInitializer::Initialize();
      return window;
    }
  return options.shot.empty() ? nullptr : device::Device::Open(app, Screen::Kind::Hidden);
}

int Run(const Options& options) {
  engine::App app({.data = options.data, .randomSeed = engine::SecureBits()});  // players can't foresee its numbers
  if (options.isPhone) engine::Input::Current().platform = engine::Platform::Mobile;
  const auto device = OpenDevice(app, options);
  if (!options.shot.empty() && !device)
    return std::fputs("No picture can be made: OpenGL ES 3 is missing.\n", stderr), 1;
  // Without a window the home screen has no way out. The log has told what is missing.
  if (!device && !options.headless && !options.isServer && !options.frames && options.start.kind == Start::None)
    return 1;
  engine::ViewWorld::Current().isWatched = device != nullptr;
  if (options.isServer) options.server.Prepare(options.data);
  const auto* game = app.assets.Load<Kalvora::GameInstance>("GameInstance");
  if (!game)  // the log has told what is wrong with it
    return std::fputs("The game's settings can't be read: assets/GameInstance.json.\n", stderr), 1;
  engine::Display::Current().title = game->gameObject->name;
  if (!app.scenes.LoadNow(options.scene)) return Fail("There is no scene " + options.scene + ".");
  // A map with a window is as quick as one without, whatever its host has chosen for playing.
  if (options.isServer) app.vSyncCount = 0, app.targetFrameRate = game->serverTargetFrameRate;
  if (std::string error; !options.start.Begin(error)) return Fail(error);

  // A guest that quits still receives the host's last messages.
  const auto isOver = [&app] {
    const auto* game = Kalvora::BaseGameNetworkManager::Singleton();
    return app.IsQuitting() && !(game && game->IsClient());
  };
  Pace pace;
  for (int64_t frame = 1; !isOver(); ++frame) {
    if (std::exchange(isAskedToEnd, 0)) Kalvora::ServerStart::Stop();
    if (device) device->TakeEvents();
    // The game has been told that it lost the focus; until it is back, nothing goes on.
    if (device && !app.IsQuitting() && !app.runInBackground && !engine::Input::Current().hasFocus &&
        !device->HasFocus()) {
      pace.Wait(10);
      --frame;
      continue;
    }
    app.Step(pace.Next());
    ReadClock(app.time);
    const bool isLast = frame == options.frames || isOver();
    if (isLast && !options.shot.empty() && !device->SavePicture(options.shot)) return 1;
    if (device) device->Present();
    if (isLast) break;
    constexpr int32_t UNSEEN = 60;  // frames a second, where no picture has to wait for the screen
    pace.Wait(device && device->IsMinimized() ? UNSEEN : app.targetFrameRate);
  }
  app.Quit();  // unless it was quitting already: now everything is saved
  return app.ExitCode();
}

}  // namespace

int main(int argc, char** argv) {
  engine::NeverWaitForTerminal();
  Options options;
  const std::string mistake = ReadOptions({argv + 1, argv + std::max(1, argc)}, options);
  if (!mistake.empty()) return Fail(mistake);
  if (options.wantsHelp) return std::fputs(HELP.data(), stdout), 0;
  KeepPrivate(options.data);
  std::signal(SIGINT, AskToEnd);
  std::signal(SIGTERM, AskToEnd);
  if (std::signal(SIGHUP, AskToEnd) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);  // nohup
  return options.startsServers ? options.server.Serve(options.data, isAskedToEnd) : Run(options);
}
