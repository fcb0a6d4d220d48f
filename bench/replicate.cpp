// A server with 1,000 players who each see 50 moving objects, 20 times a second, against a plain loop that packs,
// compares and copies 12 bytes for each of them. Prints the instructions for one observer and object, if callgrind is
// installed, and the bytes on the wire for one update.
#include <array>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <string>
#include <vector>

#include "bench/Bench.h"
#include "engine/base/Files.h"
#include "engine/net/NetworkBehaviour.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/object/App.h"
#include "tests/kit/ScriptedTransport.h"

using namespace engine;

namespace {

constexpr int PLAYERS = 1000, SEEN = 50, TICKS = 40;
constexpr double TICK_SECONDS = 0.05;

class Mover : public Described<Mover, NetworkBehaviour> {
 public:
  SyncField<Vector3> place{*this, {.sendInterval = 0.05f}};
};
const Register<Mover> registered;

class Ours {
 public:
  Ours() {
    app_.assets.CreateTemplate("Mover").AddComponent<Mover>();
    manager_.transportFactory = [this](const TransportOptions&) {
      auto crowd = std::make_unique<ScriptedTransport>();
      crowd_ = crowd.get();
      return crowd;
    };
    manager_.maxConnections = PLAYERS;
    manager_.StartServer();
    for (ConnectionId player = 1; player <= PLAYERS; ++player) crowd_->Connect(player), crowd_->SayEnter(player);
    app_.Step(TICK_SECONDS);
    for (ConnectionId player = 1; player <= PLAYERS; ++player) crowd_->SayReady(player);
    app_.Step(TICK_SECONDS);
    for (int i = 0; i < PLAYERS; ++i) {  // groups don't see each other
      NetworkObject* made = manager_.Instantiate(NameHash("Mover"), {static_cast<float>(i / SEEN) * 1000, 0, 0});
      manager_.Spawn(*made, i + 1);
      movers_.push_back(made->gameObject->GetComponent<Mover>());
    }
    for (int i = 0; i < 25; ++i) Tick();
  }
  void Tick() {
    const float way = static_cast<float>(++tick_);
    for (Mover* mover : movers_) mover->place.Set({way, 0, -way});
    app_.Step(TICK_SECONDS);
  }
  size_t Pairs() const {
    size_t pairs = 0;
    for (const NetworkPlayer* player : manager_.Players()) pairs += player->observedObjects.size();
    return pairs;
  }
  uint64_t SentBytes() const { return crowd_->Counters().sentBytes; }

 private:
  App app_;
  WorldNetworkManager& manager_ = CreateObject("manager").AddComponent<WorldNetworkManager>();
  ScriptedTransport* crowd_ = nullptr;
  std::vector<Mover*> movers_;
  int tick_ = 0;
};

class Plain {
 public:
  void Tick() {
    const float way = static_cast<float>(++tick_);
    for (Vector3& place : places_) place = {way, 0, -way};
    for (size_t player = 0; player < PLAYERS; ++player) {
      size_t size = 0;
      const size_t first = player / SEEN * SEEN;
      for (size_t i = 0; i < SEEN; ++i) {
        std::array<uint8_t, 12> packed;
        std::memcpy(packed.data(), &places_[first + i], 12);
        auto& last = lastSent_[player][i];
        if (packed == last) continue;
        last = packed;
        std::memcpy(packet_.data() + size, packed.data(), 12);
        size += 12;
      }
      Keep(packet_);
    }
  }

 private:
  std::array<Vector3, PLAYERS> places_;
  std::vector<std::array<std::array<uint8_t, 12>, SEEN>> lastSent_{PLAYERS};
  std::array<uint8_t, 1200> packet_{};
  int tick_ = 0;
};

}  // namespace

// Callgrind counts only what happens inside these two functions.
extern "C" [[gnu::noinline]] void CountedOurs(void* ours) {
  for (int i = 0; i < TICKS; ++i) static_cast<Ours*>(ours)->Tick();
}
extern "C" [[gnu::noinline]] void CountedPlain(void* plain) {
  for (int i = 0; i < TICKS; ++i) static_cast<Plain*>(plain)->Tick();
}

namespace {

constexpr const char* COUNTING = "KALVORA_COUNTING";  // for callgrind's program: which one to run

double Instructions(const std::string& which) {
  const std::filesystem::path log = std::filesystem::temp_directory_path() / Str("kalvora-callgrind-", which);
  const std::string command =
      Str(COUNTING, "=", which,
          " valgrind --tool=callgrind --callgrind-out-file=/dev/null --collect-atstart=no --toggle-collect=Counted",
          which, " /proc/", getpid(), "/exe replicate >/dev/null 2>", log.string());
  if (std::system(command.c_str()) != 0) return 0;
  const std::string text = ReadFile(log).value_or("");
  std::filesystem::remove(log);
  const size_t at = text.find("Collected : ");
  return at == std::string::npos ? 0 : std::strtod(text.c_str() + at + 12, nullptr) / (TICKS * PLAYERS * SEEN);
}

const Benchmark replicate("replicate", [] {
  const std::string counting = std::getenv(COUNTING) ? std::getenv(COUNTING) : "";
  Plain plain;
  if (counting == "Plain") return CountedPlain(&plain);
  Ours ours;
  if (counting == "Ours") return CountedOurs(&ours);

  const uint64_t before = ours.SentBytes();
  ours.Tick();
  if (ours.Pairs() != PLAYERS * SEEN) std::printf("replicate: %zu pairs instead of %d\n", ours.Pairs(), PLAYERS * SEEN);
  Report("replicate, bytes", static_cast<double>(ours.SentBytes() - before) / (PLAYERS * SEEN), 12, "bytes an update");
  Report("replicate", Measure([&] { ours.Tick(); }, [&] { plain.Tick(); }), "µs a tick");
  const double counted = IsBrief() ? 0 : Instructions("Ours");
  if (counted > 0)
    Report("replicate, counted", counted, Instructions("Plain"), "instructions for one observer and object");
});

}  // namespace
