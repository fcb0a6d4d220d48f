// How many players one host can serve: 400 players run, fight, use skills and pick up items in groups of 40, with 1,000
// monsters all over Willowmere, at 30 steps a second, while the host saves. CROWD=together puts all 400 into one fight,
// with a tenth of the monsters. CROWD=online uses a map server of the online game instead of a host, with accounts and
// a database service. CROWD=online,together does both. CROWD_PLAYERS, CROWD_MONSTERS and CROWD_STEPS set other numbers.
// CROWD_PARTS=25000 puts up houses all over the valley, with so many parts together.
#include <malloc.h>
#include <sys/resource.h>
#include <time.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "bench/Bench.h"
#include "bench/CrowdLines.h"
#include "bench/CrowdServers.h"
#include "character/PlayerCharacterDataExtension.h"
#include "combat/DefaultCharacterAttackComponent.h"
#include "combat/DefaultCharacterUseSkillComponent.h"
#include "combat/MonsterSpawnArea.h"
#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "engine/base/Signatures.h"
#include "engine/nav/NavMesh.h"
#include "engine/physics/Terrain.h"
#include "engine/view/ViewWorld.h"
#include "entities/movement/EntityMovementInput.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/ItemStacks.h"
#include "inventory/PlayerProgress.h"
#include "net/GameNetworkingConsts.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "net/manager/NetworkSetting.h"
#include "net/messages/CharacterMessages.h"
#include "net/server/ServerUsers.h"
#include "online/database/AccessTokens.h"
#include "online/map/MapNetworkManager.h"
#include "presentation/models/BaseCharacterModel.h"
#include "presentation/models/CharacterModelManager.h"
#include "tests/kit/TestApp.h"
#include "tests/kit/Village.h"
#include "world/buildings/BuildingArea.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;
using Hero = BasePlayerCharacterEntity;
using Monster = BaseMonsterCharacterEntity;

namespace {

constexpr double FRAME = 1.0 / 30;
constexpr size_t GROUP = 40;
constexpr float SWING_SECONDS = 0.3f;  // until it hits

// The same swing for every character. Notes the last one that began, which the player's program would have chosen.
class CrowdSwings : public Described<CrowdSwings, BaseCharacterModel> {
 public:
  ActionAnimation GetRandomRightHandAttackAnimation(int32_t, int32_t randomSeed) const override {
    begun = static_cast<uint8_t>(randomSeed);
    return {.triggerDurations = {SWING_SECONDS}, .totalDuration = 0.7f};
  }
  SkillActivateAnimationType UseSkillActivateAnimationType(const BaseSkill&) const override {
    return SkillActivateAnimationType::UseAttackAnimation;
  }
  mutable std::optional<uint8_t> begun;
};

double Milliseconds(clockid_t clock) {
  timespec time;
  clock_gettime(clock, &time);
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}
double HeapKiB() {
  const auto heap = mallinfo2();
  return static_cast<double>(heap.uordblks + heap.hblkhd) / 1024;
}

int Number(const char* name, int otherwise) {
  const char* set = std::getenv(name);
  return set ? std::atoi(set) : otherwise;
}

class Crowd {
 public:
  Crowd(std::string_view kind, int monsters) : isTogether_(kind.find("together") != kind.npos) {
    if (kind.find("online") != kind.npos) servers_.emplace(folder_.path);
    app_.emplace(engine::AppOptions{.assets = "assets", .data = folder_.path});
    const engine::App::Use use(*app_);
    engine::ViewWorld::Current().isWatched = false;  // as with ./play --headless
    if (servers_) servers_->Load({"-startMapServer", "-mapId", "Willowmere"});
    else app_->scenes.LoadNow("init");
    GameInstance& game = *GameInstance::Singleton();
    game.loadHomeScenePreventions["crowd"] = true;
    manager_ = servers_ ? MMO::MMOServerInstance::Singleton()->mapNetworkManager.Get()
                        : static_cast<BaseGameNetworkManager*>(DadEzuNetworkManager::Singleton());
    manager_->transportOptions.connectionsPerAddress = 5000;
    manager_->transportOptions.ownThread = true;  // as for every host
    manager_->transportFactory = [this](const engine::TransportOptions& options) {
      auto made = engine::MakeUdpTransport(options);
      transport_ = made.get();
      return made;
    };
    Until("the game's data", [&] { return !GameInstance::PlayerCharacters().Empty(); });
    for (const auto* fighter : app_->assets.LoadAll<BaseCharacterEntity>("entities"))
      fighter->gameObject->GetOrAddComponent<CharacterModelManager>().mainTpsModel =
          &fighter->gameObject->AddComponent<CrowdSwings>();
    if (!servers_) Host();
    Until("the map", [&] { return manager_->IsReadyToInstantiatePlayers(); });
    FindPlaces();
    for (const Vector3& place : places_) AddMonsters(place, monsters / static_cast<int>(places_.size()));
    Build(static_cast<size_t>(Number("CROWD_PARTS", 0)));
  }

  void Join(size_t count) {
    const engine::App::Use use(*app_);
    while (count > 0) {
      const size_t first = players_.size(), joining = std::min(count, GROUP);
      players_.resize(first + joining);
      count -= joining;
      const size_t others = servers_ ? 0 : 1;  // the host's own player
      const size_t all = players_.size() + others;
      for (size_t i = first; i < players_.size(); ++i) {  // one by one, so that their order is known
        lines_.Connect(manager_->server.Port());
        Until("his line", [&] { return manager_->server.Connections().size() == i + 1 + others; });
      }
      const std::vector<engine::ConnectionId> connections = manager_->server.Connections();
      // Gives each player an own address, since limits hold for each address.
      for (const engine::ConnectionId connection : connections)
        if (engine::Outbox* line = manager_->server.FindOutbox(connection)) line->address.clear();
      std::vector<std::shared_ptr<PlayerCharacterData>> heroes;
      for (size_t i = first; i < players_.size(); ++i) {
        players_[i].home = HomeOf(i);
        heroes.push_back(
            MakeCharacter(engine::Str("Hero", i), i % 4 == 3 ? "Ranger" : "Warrior", PlaceNear(players_[i].home)));
      }
      std::vector<CrowdServers::Visitor> visitors;
      if (servers_) visitors = servers_->Register(heroes);
      const auto sayWho = [&](ByteWriter& writer, size_t i) {
        if (!servers_) return;
        const CrowdServers::Visitor& visitor = visitors[i - first];
        for (const std::string& text :
             {visitor.userId, MMO::ProveToken(visitor.accessToken, lines_.ChallengeFor(i)), visitor.characterId})
          writer.Write(text);
      };
      for (size_t i = first; i < players_.size(); ++i)
        Request(i, ENTER_GAME, [&](ByteWriter& writer) {
          writer.Write(PACKET_VERSION);
          if (servers_) return sayWho(writer, i);
          const std::string secret = PlayerCharacterDataExtension::SecretOf(*heroes[i - first]), host = "127.0.0.1";
          const std::string answer = engine::Sign(secret, engine::Str(lines_.ChallengeFor(i), " at ", host));
          for (const std::string& text : {engine::PublicKeyOf(secret), host, answer}) writer.Write(text);
        });
      Until("their admission", [&] { return manager_->Players().size() == all; });
      for (size_t i = first; i < players_.size(); ++i)
        lines_.Say(i, engine::frame::READY, [&](ByteWriter& writer) {
          writer.WritePackedUInt(1);  // the number of the first scene
          if (servers_) return sayWho(writer, i);
          const PlayerCharacterData& hero = *heroes[i - first];
          PlayerCharacterDataExtension::SerializeCharacterData(hero, writer);
          engine::WriteWire(writer, std::vector<CharacterBuffPtr>());
          engine::WriteWire(writer, std::vector<CharacterItemPtr>());
        });
      const IServerUserHandlers& users = *manager_->serverHandlers.serverUserHandlers;
      Until("their heroes", [&] { return users.GetPlayerCharacters().size() == all; });
      for (size_t i = first; i < players_.size(); ++i)
        players_[i].hero = users.TryGetPlayerCharacterById(heroes[i - first]->Id());
    }
  }

  // Does what the players' programs would do until the next step.
  void Play() {
    const engine::App::Use use(*app_);
    if (steps_++ % 30 == 0) {
      const std::vector<Monster*> all = app_->scenes.FindAll<Monster>();
      monsters_.assign(all.begin(), all.end());
    }
    for (size_t i = 0; i < players_.size(); ++i)
      if (players_[i].hero) Play(i, players_[i]);
    lines_.Flush();
  }
  void Step() { app_->Step(FRAME); }

  size_t PlayerCount() const { return manager_->Players().size() - (servers_ ? 0 : 1); }
  uint64_t SentBytes() const { return transport_->Counters().sentBytes; }
  int Blows() const { return blows_; }

 private:
  struct Player {
    Ref<Hero> hero;
    Vector3 home, goal;
    Ref<Monster> target;
    bool walks = false, isDead = false;
    double nextInput = 0, nextAction = 0, launchAt = 0, respawnAt = 0;
    uint8_t seed = 0;
    int actions = 0;
    BaseSkill* skill = nullptr;  // the skill in use
  };
  static constexpr uint32_t ENTER_GAME = engine::NetworkLink::FIRST_ENGINE_REQUEST;
  static constexpr int32_t PACKET_VERSION = 31;

  void Until(const char* what, const std::function<bool()>& holds) {
    for (int steps = 0; !holds(); ++steps) {
      if (steps == 3000) std::printf("crowd: waited in vain for %s\n", what), std::exit(1);
      lines_.Flush();
      app_->Step(FRAME);
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
  }

  void Host() {
    DadEzuNetworkManager& manager = *DadEzuNetworkManager::Singleton();
    GameInstance::Singleton()->networkSetting->networkPort = 0;
    GameInstance::Singleton()->networkSetting->maxConnections = 5000;
    manager.selectedCharacter = MakeCharacter("Host", "Warrior", {});
    manager.startType = DadEzuNetworkManager::GameStartType::Host;
    manager.StartGame();
    Until("the host", [&] { return GameInstance::PlayingCharacterEntity() != nullptr; });
  }

  // Houses of three storeys, side by side wherever one may build.
  void Build(size_t parts) {
    constexpr int ROW = 24;
    constexpr float WIDE = 11;
    const auto* terrain = app_->assets.Load<engine::Terrain>("terrains/Willowmere");
    for (int i = 0; parts > 0; ++i) {
      const float x = static_cast<float>(i % ROW) * WIDE - 130, z = static_cast<float>(i / ROW) * WIDE - 110;
      const Vector3 at{x, terrain->HeightAt(x + 144, z + 122) - 4, z};
      if (NoConstructionArea::AnyOverlaps(engine::Shape::Sphere(at, 5))) continue;
      for (const BuildingSaveData& part : MakeHouse(at, 0, 3)) {
        if (parts == 0) break;
        manager_->CreateBuildingEntity(part, true);
        --parts;
      }
      if (i % 10 == 0) app_->Step(FRAME);
    }
  }

  // ---- the valley

  // Finds ten places that are as far apart as the map allows.
  void FindPlaces() {
    const auto* terrain = app_->assets.Load<engine::Terrain>("terrains/Willowmere");
    std::vector<Vector3> all, corners;
    for (float x = -130; x <= 130; x += 8)
      for (float z = -110; z <= 170; z += 8) {
        const Vector3 at{x, terrain->HeightAt(x + 144, z + 122) - 4, z};  // the terrain's corner in the scene
        Vector3 ground;
        if (at.y > -0.5f && Mesh().FindNearest(at, 2, ground) && Mesh().FindPath({}, ground, corners) &&
            Distance(corners.back(), ground) < 1)
          all.push_back(ground);
      }
    const auto room = [&](const Vector3& at) {
      float least = 1e9f;
      for (const Vector3& place : places_) least = std::min(least, Distance(at, place));
      return least;
    };
    while (places_.size() < 10) places_.push_back(*std::ranges::max_element(all, {}, room));
  }
  const Vector3& HomeOf(size_t player) const {
    constexpr size_t TOGETHER = 400;
    if (isTogether_ && player < TOGETHER) return places_.front();
    return places_[player / GROUP % places_.size()];
  }
  static engine::NavMesh& Mesh() { return engine::NavMesh::Current(); }
  Vector3 PlaceNear(const Vector3& centre) {
    for (;;) {
      const Vector2 off = random_.InsideUnitCircle() * 15;
      Vector3 ground;
      if (Mesh().FindNearest(centre + Vector3{off.x, 0, off.y}, 8, ground)) return ground;
    }
  }
  void AddMonsters(const Vector3& place, int count) {
    constexpr const char* KINDS[] = {"GreyWolf", "MeadowSlime", "GrumpyBoar", "GoblinScrounger", "ThicketSpider"};
    auto& area = engine::CreateObject("Pack").AddComponent<MonsterSpawnArea>();
    area.transform->SetPosition(place);
    area.randomRadius = 22;
    for (const char* name : KINDS) {
      const Ref<Monster> kind =
          app_->assets.Load<engine::GameObject>(engine::Str("entities/monsters/", name))->GetComponent<Monster>();
      kind->destroyRespawnDelay = 0;  // dead ones are replaced at once
      area.spawningTemplates.push_back(
          {.entityTemplate = kind, .level = 5, .amount = static_cast<int16_t>(count / int{std::size(KINDS)})});
    }
    area.SpawnAll();
  }

  // ---- the players

  std::shared_ptr<PlayerCharacterData> MakeCharacter(const std::string& name, const char* kind, const Vector3& at) {
    auto made = std::make_shared<PlayerCharacterData>();
    made->SetId(servers_ ? name : PlayerCharacterDataExtension::NewCharacterId());
    PlayerCharacterDataExtension::SetNewPlayerCharacterData(
        *made, name, app_->assets.Load<PlayerCharacter>(engine::Str("data/classes/", kind))->DataId(),
        static_cast<int32_t>(engine::NameHash("entities/heroes/ValefolkMale")));
    made->SetLevel(12);
    made->SetCurrentPosition(at);
    made->SetRespawnPosition(at);
    return made;
  }

  template <class Record>
  void Request(size_t player, uint32_t id, const Record& record) {
    lines_.Say(player, engine::frame::REQUEST, [&](ByteWriter& writer) {
      writer.WritePackedUInt(++serial_);
      writer.WritePackedUInt(id);
      engine::WritePayload(writer, record);
    });
  }
  // Sends a call as the owner's program would.
  template <class Behaviour, class... Args>
  void Call(size_t player, std::string_view name, const Args&... args) {
    const Hero& hero = *players_[player].hero;
    const auto behaviours = hero.gameObject->GetComponents<engine::NetworkBehaviour>();
    const auto which = std::ranges::find_if(behaviours, [](auto* each) { return dynamic_cast<Behaviour*>(each); });
    lines_.Say(player, engine::frame::CALL, [&](ByteWriter& writer) {
      writer.WritePackedUInt(hero.ObjectId());
      writer.Write(static_cast<uint8_t>(which - behaviours.begin()));
      writer.WritePackedUInt((*which)->Class().FindRemoteCall(name)->index);
      (engine::WriteWire(writer, args), ...);
    });
  }
  void SayMovement(size_t player, const engine::MessageType& type, const engine::PayloadWriter& write) {
    lines_.Say(player, engine::NetworkLink::FIRST_GAME_KIND + type.id, write, type.channel);
  }

  void Play(size_t i, Player& player) {
    Hero& hero = *player.hero;
    const double now = app_->time.unscaledTime;
    const int64_t timestamp = manager_->ServerTimestamp();
    if (hero.IsDead()) {
      if (!std::exchange(player.isDead, true)) player.respawnAt = now + 3;
      if (now < player.respawnAt) return;
      player.respawnAt = now + 1;
      return Request(i, GameNetworkingConsts::RESPAWN.id, RequestRespawnMessage{});
    }
    if (std::exchange(player.isDead, false))  // it was brought back to life, and confirms its new place
      SayMovement(i, GameNetworkingConsts::STOP_MOVE, [&](ByteWriter& writer) { writer.WritePackedLong(timestamp); });

    const Vector3 here = hero.transform->Position();
    if (!player.target || player.target->IsDead()) player.target = FindTarget(here);
    if (player.target) player.goal = player.target->transform->Position();
    else if (!player.walks) player.goal = PlaceNear(player.home);
    const Vector3 way = Vector3{player.goal.x - here.x, 0, player.goal.z - here.z};
    const float reach = player.target && i % 4 == 3 ? 12 : 1.4f;
    Walk(i, player, way.Magnitude() > reach ? way.Normalized() : Vector3(), way, timestamp);
    if (player.target) Fight(i, player, now, timestamp);
  }

  Monster* FindTarget(const Vector3& here) {
    Monster* found = nullptr;
    float nearest = 40;
    for (const Ref<Monster>& monster : monsters_)
      if (monster && !monster->IsDead())
        if (const float away = Distance(monster->transform->Position(), here) * random_.Range(0.7f, 1.3f);
            away < nearest)
          nearest = away, found = monster;
    return found;
  }

  void Walk(size_t i, Player& player, const Vector3& direction, const Vector3& looks, int64_t timestamp) {
    const bool walks = direction != Vector3(), stops = player.walks && !walks;
    if ((!walks && !stops) || app_->time.unscaledTime < player.nextInput) return;
    player.nextInput = app_->time.unscaledTime + 0.05;
    player.walks = walks;
    SayMovement(i, GameNetworkingConsts::MOVEMENT_INPUT, [&](ByteWriter& writer) {
      writer.Write(InputState::IsKeyMovement | InputState::PositionChanged | InputState::RotationChanged);
      writer.Write(walks ? MovementState::Forward : MovementState::None);
      writer.Write(ExtraMovementState::None);
      writer.Write(player.hero->transform->Position() + direction * 0.5f);
      writer.WritePackedInt(engine::RoundToInt(Quaternion::LookRotation(looks.Normalized()).EulerAngles().y * 1000));
      writer.WritePackedLong(timestamp);
    });
  }

  void Fight(size_t i, Player& player, double now, int64_t timestamp) {
    Hero& hero = *player.hero;
    const Vector3 from = hero.transform->Position() + Vector3(0, 1.2f, 0);
    const AimPosition aim = AimPosition::CreateDirection(
        from, (player.target->OpponentAimTransform().transform.Position() - from).Normalized());
    if (auto& begun = hero.gameObject->GetComponent<CrowdSwings>()->begun) {
      player.seed = *begun;
      player.launchAt = now + double{SWING_SECONDS};
      begun.reset();
    }
    if (player.launchAt > 0 && now >= player.launchAt) {
      player.launchAt = 0;
      ++blows_;
      SimulateLaunchDamageEntityData launch{.randomSeed = player.seed, .aimPosition = aim, .time = timestamp};
      if (!player.skill) return Call<DefaultCharacterAttackComponent>(i, "AllSimulateLaunchDamageEntity", launch);
      launch.state = SimulateLaunchDamageEntityState::IsSkill;
      launch.skillDataId = player.skill->DataId();
      launch.skillLevel = 1;
      return Call<DefaultCharacterUseSkillComponent>(i, "AllSimulateLaunchDamageEntity", launch);
    }
    if (player.walks || now < player.nextAction) return;
    player.nextAction = now + 0.9;
    player.skill = nullptr;
    const int action = (player.actions++ + static_cast<int>(i)) % 10;
    if (action == 9) return Call<BaseCharacterEntity>(i, "ServerPickupNearbyItems");
    if (action != 4)
      return Call<DefaultCharacterAttackComponent>(i, "AllPlayAttackAnimation",
                                                   static_cast<uint8_t>(random_.Range(1, 250)), false);
    player.skill = app_->assets.Load<BaseSkill>(i % 4 == 3 ? "data/skills/SureShot" : "data/skills/MightyCleave");
    Call<DefaultCharacterUseSkillComponent>(i, "ServerUseSkill", player.skill->DataId(), false, uint32_t{0}, aim);
  }

  const bool isTogether_;
  TestFolder folder_;
  CrowdLines lines_;                     // first: its process must begin small
  std::optional<CrowdServers> servers_;  // only for the online game
  std::optional<engine::App> app_;
  BaseGameNetworkManager* manager_ = nullptr;
  const engine::Transport* transport_ = nullptr;
  std::vector<Vector3> places_;
  std::vector<Player> players_;
  std::vector<Ref<Monster>> monsters_;
  engine::Random random_{7};
  uint32_t serial_ = 0;
  int steps_ = 0, blows_ = 0;
};

const Benchmark crowd("crowd", [] {
  const char* where = std::getenv("CROWD");
  const int players = Number("CROWD_PLAYERS", IsBrief() ? 40 : 400),
            steps = Number("CROWD_STEPS", IsBrief() ? 30 : 3000);
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  files.rlim_cur = files.rlim_max;  // each player has a socket
  setrlimit(RLIMIT_NOFILE, &files);
  engine::SetLogToStderr(false);

  Crowd crowd(where ? where : "", Number("CROWD_MONSTERS", IsBrief() ? 50 : 1000));
  std::vector<double> times;
  double computing = 0, mostComputing = 0;  // of a step; what takes longer than that waited for the machine
  const auto play = [&](int count) {
    times.clear();
    computing = mostComputing = 0;
    double due = Milliseconds(CLOCK_MONOTONIC);
    for (int i = 0; i < count; ++i) {
      crowd.Play();
      due = std::max(due + FRAME * 1000, Milliseconds(CLOCK_MONOTONIC));
      std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(due - Milliseconds(CLOCK_MONOTONIC)));
      const double begun = Milliseconds(CLOCK_MONOTONIC), computed = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
      crowd.Step();
      times.push_back(Milliseconds(CLOCK_MONOTONIC) - begun);
      const double its = Milliseconds(CLOCK_THREAD_CPUTIME_ID) - computed;
      computing += its / count;
      mostComputing = std::max(mostComputing, its);
    }
  };
  // The memory that the second half of the players adds shows what one player takes.
  crowd.Join(static_cast<size_t>(players / 2));
  play(90);
  const double heap = HeapKiB();
  crowd.Join(static_cast<size_t>(players - players / 2));
  play(90);
  const double heapOfEach = (HeapKiB() - heap) / (players - players / 2);

  const uint64_t sent = crowd.SentBytes();
  play(steps);
  const double sentByEach = static_cast<double>(crowd.SentBytes() - sent) / players / (steps * FRAME) / 1000;
  double mean = 0;
  for (const double time : times) mean += time / steps;
  std::ranges::sort(times);
  const auto late = times.end() - std::ranges::upper_bound(times, FRAME * 1000);
  std::printf(
      "crowd: a step takes %.1f ms, %.1f of them computing, %.1f at most; 99.9 of 100 within %.1f ms; %.1f KB/s to a "
      "player\n",
      mean, computing, mostComputing, times[static_cast<size_t>(0.999 * (steps - 1))], sentByEach);
  std::printf("crowd: %zu of %d players are still there, after %d blows\n", crowd.PlayerCount(), players,
              crowd.Blows());
  std::printf("crowd: %d late of %d steps, %.1f µs a player and step, %.0f KiB a player\n", static_cast<int>(late),
              steps, mean * 1000 / players, heapOfEach);
  engine::SetLogToStderr(true);
});

}  // namespace
