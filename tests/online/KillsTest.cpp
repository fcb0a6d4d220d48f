// Players trade, throw away, pick up, bank, mail, store, craft and change maps at random, while one of the servers dies
// again and again without a word. If everything died now, what the database has would be all that is left. So after
// each of its changes:
//
//   all gold adds up, and so do all apples, with the pies that are made of them
//   each pie and each cap is there once
//   a cap that was there is there still. Only what lies on the ground is nobody's, and gone with its map server
//
// Who comes back has what he was last saved with; and in the end all are in the game, as the database has them.
//
//   tests/online/kills 200 7         200 deaths. The same seed, here 7, does the same again
//   tests/online/nodes 20            on a cluster of three database nodes, one of which dies in the middle, too
#include <sodium.h>

#include <csignal>
#include <cstdlib>
#include <fstream>
#include <iostream>

#include "gamedata/ItemCraft.h"
#include "gamedata/UsableItems.h"
#include "net/messages/BankMessages.h"
#include "net/messages/CharacterMessages.h"
#include "net/messages/InventoryMessages.h"
#include "net/messages/MailMessages.h"
#include "net/messages/StorageMessages.h"
#include "net/server/ServerStorages.h"
#include "tests/online/map/Kept.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;
using engine::Str;

namespace {

// While it lives, ids and secrets are drawn from a seed.
class SeededIds {
 public:
  explicit SeededIds(uint64_t seed) {
    Source() = engine::Random(seed);
    static randombytes_implementation seeded{.implementation_name = [] { return "seeded"; },
                                             .random = [] { return static_cast<uint32_t>(Source().NextBits()); },
                                             .buf =
                                                 [](void* to, size_t size) {
                                                   for (auto* byte = static_cast<uint8_t*>(to); size > 0; --size)
                                                     *byte++ = static_cast<uint8_t>(Source().NextBits());
                                                 }};
    randombytes_set_implementation(&seeded);
  }
  ~SeededIds() { randombytes_set_implementation(&randombytes_sysrandom_implementation); }
  SeededIds(const SeededIds&) = delete;

 private:
  static engine::Random& Source() {
    static engine::Random source(0);
    return source;
  }
};

int NumberFrom(const char* variable, int otherwise) {
  const char* value = std::getenv(variable);
  return value ? std::atoi(value) : otherwise;
}

class Kills : TestFolder, SeededIds, public OnlineTown {
 public:
  static inline const int PEOPLE = NumberFrom("KILLS_PEOPLE", 8);
  static inline const int GOLD = 100 * PEOPLE, APPLES = 3 * PEOPLE, KITS = 2 * PEOPLE, CAPS = 2 * PEOPLE;

  explicit Kills(uint64_t seed)
      : SeededIds(seed), OnlineTown(MakeGame, (path / "world").string()), seed_(seed), chance_(seed) {
    MakePeople();
    Watch([&] { return AreAllHere(); }, 30, "nobody can play");
    isResting_ = false;
  }

  void Run(int deaths) {
    while (deaths_ < deaths && !HasFailed()) {
      const int before = deaths_;
      for (double left = Draw(0.f, 5) * haste_; left > 0 && !HasFailed(); left -= FRAME) Play();
      Kill();
      if (Nodes() && !nodeDied_ && deaths_ >= deaths / 2) KillNode();
      constexpr int AT_ONCE = 10;  // then everybody may come back
      if (deaths_ == before || deaths_ % AT_ONCE != 0) continue;
      Rest();
      haste_ = Draw(0.05f, 1);
    }
    Rest();
    std::cout << deaths_ << " deaths, seed " << seed_ << ": "
              << (HasFailed() ? "something is wrong" : "nothing is lost or doubled") << ". "
              << std::ranges::count_if(missing_, [&](const auto& cap) { return !held_.contains(cap); })
              << " caps are gone with the ground of dead maps.\nDone:";
    for (const auto& [what, count] : done_) std::cout << ' ' << what << ' ' << count << ',';
    std::cout << " away and back " << comebacks_;
    if (nodeDied_ > 0) std::cout << ". The database's node at port " << nodeDied_ << " died";
    std::cout << "\n";
  }
  bool HasFailed() const { return hasFailed_; }

 private:
  static constexpr double FRAME = 1.0 / 30;
  struct Person {
    std::string name, characterId, userId;
    Player* program = nullptr;
    std::pair<MapServer*, uint32_t> place, lastPlace;  // his character's, with its number there
    Hero* hero = nullptr;                              // as that server has it
    double patience = 0;                               // until he begins anew
    double asksAgainAt = 0;                            // in the lobby
    double outSince = 0;
    bool isOffered = false;  // a trade
  };

  // ---------------------------------------------------------------- the game

  static void MakeGame() {
    KeptTown::MakeThings();
    engine::Assets& assets = engine::App::Current().assets;
    GameInstance& game = *GameInstance::Singleton();
    BaseItem &apple = *GameInstance::Items().Get(BaseGameData::MakeDataId("Apple")),
             &pie = assets.Create<JunkItem>("Pie");
    auto& kit = assets.Create<BuildingItem>("Kit");  // for a chest
    kit.buildingEntity = GameInstance::BuildingEntities().Get(static_cast<int32_t>(engine::NameHash("Chest")));
    GameInstance::AddItems({&pie, &kit});
    game.startItems.push_back({&kit, 2});
    auto &bake = assets.Create<ItemCraftFormula>("Bake"), &unbake = assets.Create<ItemCraftFormula>("Unbake");
    bake.itemCraft = {.craftingItem = &pie, .craftRequirements = {{&apple, 2}}};
    unbake.itemCraft = {.craftingItem = &apple, .amount = 2, .craftRequirements = {{&pie, 1}}};
    GameInstance::AddItemCraftFormulas(0, {&bake, &unbake});
    constexpr float FAR = 1000;
    game.pickUpItemDistance = game.conversationDistance = FAR;
    game.itemAppearDuration = 1e6f;
    game.itemLootLockDuration = 0;
    auto& rule = dynamic_cast<DefaultGameplayRule&>(*game.gameplayRule);  // they starve within a minute
    rule.hungryWhenFoodLowerThan = rule.thirstyWhenWaterLowerThan = 40;
    rule.hpRecoveryRatePerSeconds = 0;
    rule.hpDecreaseRatePerSecondsWhenHungry = rule.hpDecreaseRatePerSecondsWhenThirsty = 0.01f;
  }

  void MakePeople() {
    constexpr const char* NAMES[] = {"Ada", "Ben", "Cat", "Dan", "Eve", "Fay", "Gus", "Hal"};
    for (int i = 0; i < PEOPLE; ++i) {
      Person& person = people_.emplace_back();
      person.name = NAMES[i % 8] + (i < 8 ? std::string() : engine::Str(i / 8 + 1));
      Player& player = LogIn(person.name);
      person.characterId = Characters(player).at(0)->Id();
      person.userId = player.Run([] { return GameInstance::UserId(); });
      Forget(player);
    }
    auto& service = *central->manager.database;
    const auto guild = central->Run([&] { return service.CreateGuildAsync({"Bakers", people_[0].characterId}); });
    ASSERT_TRUE(Until([&] { return guild.IsDone(); }));
    guildId_ = guild.Result().response.GuildData.id;
    for (int i = 1; i < PEOPLE / 2; ++i) {
      const auto joined = central->Run([&] {
        SocialCharacterData member;
        member.id = people_[static_cast<size_t>(i)].characterId;
        return service.UpdateCharacterGuildAsync({guildId_, 1, member});
      });
      ASSERT_TRUE(Until([&] { return joined.IsDone(); }));
      ASSERT_EQ(joined.Result().code, engine::AckCode::Success);
    }
  }

  // ---------------------------------------------------------------- a moment

  void Play() {
    Frame();
    now_ += FRAME;
    for (size_t i = 0; i < down_.size();)
      if (now_ >= down_[i].until) {
        const auto start = std::move(down_[i].start);
        down_.erase(down_.begin() + static_cast<ptrdiff_t>(i));
        start();
        upSince_ = now_;
      } else ++i;
    LookAtMaps();
    CheckDatabase();
    for (Person& person : people_) {
      constexpr double PATIENCE = 10;
      if (!person.program || !person.program->Me()) ComeBack(person);
      else if (!person.hero && now_ > person.outSince + PATIENCE) End(person);
      else if (person.hero) {
        person.patience = now_ + 30;
        person.outSince = now_;
        constexpr int FRAMES_BETWEEN = 12;
        if (!isResting_ && chance_.Range(0, FRAMES_BETWEEN) == 0) Act(person);
      }
    }
    for (const Player* program : std::exchange(ended_, {})) Forget(*program);
  }
  void Watch(const std::function<bool()>& holds, double seconds, const char* complaint) {
    for (const double until = now_ + seconds; !holds() && !HasFailed();) {
      Play();
      if (now_ > until) Complain(complaint);
    }
  }

  void Complain(const std::string& what) {
    hasFailed_ = true;
    ADD_FAILURE() << "seed " << seed_ << ", " << deaths_ << " deaths, second " << now_ << ": " << what << "\n"
                  << Recent();
  }
  std::string Recent() const {
    std::string text;
    for (const std::string& line : recent_) text += line + "\n";
    return text;
  }
  void Note(const std::string& what) {
    constexpr size_t MOST = 100;
    recent_.push_back(Str(engine::FormatNumber(now_, "F2"), ' ', what));
    if (recent_.size() > MOST) recent_.pop_front();
  }

  float Draw(float min, float max) { return chance_.Range(min, max); }
  int Draw(size_t count) { return chance_.Range(0, static_cast<int32_t>(count)); }

  // ---------------------------------------------------------------- deaths

  struct Down {
    std::string who;
    double until;
    std::function<void()> start;
  };
  void DepositAll() {
    for (const Person& person : people_)
      if (person.hero && person.program && person.program->Me())
        person.program->Run([&] { Ask(*person.program, "to bank", Consts::DEPOSIT_USER_GOLD, {{.gold = 1}}); });
  }
  // The database does what it was asked, and dies before it can say so.
  void LoseAnswers() {
    DepositAll();
    for (int frames = 1 + Draw(4); frames > 0; --frames) Play();
    if (!database) return;
    database->app.Step(FRAME);
    for (const auto& server : servers) server->Run([&] { server->manager.database->client.Stop(); });
    CheckDatabase();
  }
  void Kill() {
    std::vector<std::pair<std::string, std::function<std::function<void()>()>>> victims;
    if (database)
      victims.push_back({"database dies", [&] {
                           if (Draw(2) == 0) LoseAnswers();
                           return KillDatabase(), [&] { StartDatabase(), keptChanges_ = -1; };
                         }});
    if (central) victims.push_back({"central dies", [&] { return KillCentral(), [&] { StartCentral(); }; }});
    if (std::ranges::none_of(down_, [](const Down& down) { return down.who == "spawner dies"; }))
      victims.push_back({"spawner dies", [&] { return KillSpawner(), [&] { StartSpawner(); }; }});
    for (auto& server : servers) {
      const std::string map = server->Run([&] { return server->manager.AppExtra(); });
      const bool isInstance = server->Run([&] { return server->manager.IsInstanceMap(); });
      victims.push_back({map + " dies", [this, map, isInstance]() -> std::function<void()> {
                           OnlineTown::Kill(map);
                           if (isInstance) return [] {};
                           return [this, map] { Add(map); };
                         }});
      if (isInstance) continue;
      victims.push_back({map + " stands still", [this, map, &server] {
                           const auto still = std::make_shared<std::unique_ptr<MapServer>>(std::move(server));
                           std::erase(servers, nullptr);
                           if (Draw(2) == 0) down_.push_back({map, now_ + Draw(0.f, 8.f), [this, map] { Add(map); }});
                           return [this, still] { servers.push_back(std::move(*still)); };
                         }});
    }
    if (victims.empty()) return;
    const auto& [who, kill] = victims[static_cast<size_t>(Draw(victims.size()))];
    const double away = Draw(3) == 0 ? Draw(5.f, 12.f) : Draw(0.f, 3) * haste_;
    Note(Str("---- ", who, ", for ", engine::FormatNumber(away, "F1"), " s"));
    down_.push_back({who, now_ + away, kill()});
    ++deaths_;
    LookAtMaps();
  }

  // The one in use, in the middle of what they ask. They play on, and another takes over.
  void KillNode() {
    Watch([&] { return database && AreAllHere(); }, 60, "nobody can play");
    if (HasFailed()) return;
    const auto ask = [&](const char* sql) {
      return database->Run([&] { return database->manager.database->Run(sql); });
    };
    auto row = ask("SELECT @@pid_file, @@port");
    pid_t node = 0;
    if (!row.Read() || !(std::ifstream(row.GetString(0)) >> node)) return Complain("no node can be killed");
    DepositAll();
    for (int frames = Draw(4); frames > 0; --frames) Play();
    if (kill(node, SIGKILL) != 0) return Complain("no node can be killed");
    nodeDied_ = row.GetInt64(1);
    Note(Str("---- the node at ", nodeDied_, " dies"));
    const auto answers = [&] {
      try {
        return ask("SELECT @@port").Read();
      } catch (const MMO::DatabaseError&) {
        return false;
      }
    };
    const double start = now_;
    do Frame(), now_ += FRAME;
    while (!answers() && now_ < start + 600);
    upSince_ = now_;
  }

  // Everything runs, everybody comes back, nothing is under way: then the servers and the database say the same.
  void Rest() {
    if (HasFailed()) return;
    isResting_ = true;
    Watch([&] { return down_.empty(); }, 60, "they don't start");
    Watch([&] { return AreAllHere(); }, 60, "somebody can't get back in");
    const double until = now_ + 4;
    Watch([&] { return now_ >= until && AreAllHere(); }, 60, "somebody doesn't stay in");
    Watch([&] { return IsAllKept(); }, 20, "what somebody has isn't kept");
    if (!HasFailed() && !Nodes())
      database->Run([&] {
        auto rows = database->manager.database->Run("PRAGMA integrity_check");
        if (!rows.Read() || rows.GetString(0) != "ok") Complain("the database is damaged: " + rows.GetString(0));
      });
    isResting_ = false;
    RainCaps();
  }
  bool AreAllHere() {
    return std::ranges::all_of(
        people_, [](const Person& person) { return person.hero && person.program && person.program->Me(); });
  }
  bool IsAllKept() {
    return std::ranges::all_of(people_,
                               [&](const Person& person) { return person.hero && Served(person) == Stored(person); });
  }

  // ---------------------------------------------------------------- what somebody has

  static std::string Belongings(const IPlayerCharacterData& character) {
    std::vector<std::string> things;
    const auto add = [&](const CharacterItemList& items) {
      for (const CharacterItemPtr& item : items)
        if (NotEmptySlot(item)) things.push_back(Str(Show(item), '#', item->id));
    };
    add(character.NonEquipItems());
    add(character.EquipItems());
    std::ranges::sort(things);
    std::string text = Str(character.Gold(), " gold");
    for (const std::string& thing : things) text += ' ' + thing;
    return text;
  }
  std::string Served(const Person& person) {
    return person.place.first->Run([&] { return Belongings(*person.hero); });
  }
  std::string Stored(const Person& person) {
    return database->Run([&] {
      auto row = database->manager.database->Run("SELECT data FROM characters WHERE id = ?", {person.characterId});
      PlayerCharacterData character;
      return row.Read() && MMO::Unpack(row.GetBlob("data"), character) ? Belongings(character) : "nothing";
    });
  }

  // An item gets another id when it is moved into another list; a cap keeps its number.
  static std::string MarkOf(const CharacterItem& item) {
    const std::string name = item.GetItem()->Id();
    return name == "Cap" ? Str(name, ' ', item.exp) : Str(name, ' ', item.id);
  }

  void LookAtMaps() {
    std::map<std::string, std::string> held;
    lying_.clear();
    for (Person& person : people_) person.hero = nullptr, person.place = {};
    for (const auto& server : servers)
      server->Run([&] {
        for (Hero* hero : engine::App::Current().scenes.FindAll<Hero>()) {
          for (Person& person : people_)
            if (person.characterId == hero->Id() && person.program && person.program->manager.IsClientConnected() &&
                person.program->manager.networkPort == server->manager.server.Port())
              person.hero = hero, person.place = {server.get(), hero->ObjectId()};
          for (const CharacterItemList* list : {&hero->NonEquipItems(), &hero->EquipItems()})
            for (const CharacterItemPtr& item : *list)
              if (NotEmptySlot(item) && item->GetItem()->Id() == "Cap")
                held[MarkOf(*item)] += hero->CharacterName() + (hero->gameObject->IsActive() ? " " : "(frozen) ");
        }
        for (const ItemDropEntity* drop : engine::App::Current().scenes.FindAll<ItemDropEntity>())
          for (const CharacterItemPtr& item : drop->DropItems()) {
            lying_[MarkOf(*item)] = {server.get(), drop->ObjectId()};
            if (const std::string name = item->GetItem()->Id(); name != "Cap")  // it was in a cap's place
              (name == "Kit" ? kitsThrownAway_ : applesThrownAway_)[item->id] = name == "Pie" ? 2 : item->amount;
          }
      });
    for (const auto& [id, place] : lying_) lastOnGround_[id] = now_, held[id] += "ground ";
    for (const auto& [id, place] : held_)
      if (!held.contains(id)) Note(Str("        ", id, ": ", place, "=> nobody"));
    for (const auto& [id, place] : held)
      if (held_[id] != place) Note(Str("        ", id, ": ", held_[id], "=> ", place));
    held_ = held;
    for (Person& person : people_) {
      if (!person.hero) continue;
      if (std::exchange(person.lastPlace, person.place) == person.place) continue;
      Note(
          Str(person.name, " is in ", person.place.first->Run([&] { return person.place.first->manager.AppExtra(); })));
      if (database && Served(person) != Stored(person))
        Complain(Str(person.name, " comes back with\n  ", Served(person), "\nand was saved with\n  ", Stored(person)));
    }
  }

  std::string NameOf(const std::string& owner) const {
    for (const Person& person : people_)
      if (owner.ends_with(person.characterId)) return person.name;
    return owner.empty() ? "nobody" : owner;
  }
  void CheckDatabase() {
    if (!database || HasFailed()) return;
    database->Run([&] {
      auto& tables = *database->manager.database;
      auto row = tables.Run(Nodes() ? "SELECT CAST(variable_value AS INTEGER) FROM information_schema.global_status "
                                      "WHERE variable_name = 'wsrep_last_committed'"
                                    : "SELECT total_changes()");
      if (!row.Read() || std::exchange(keptChanges_, row.GetInt64(0)) == row.GetInt64(0)) return;
      const KeptThings kept(tables);
      int apples = 0, kits = 0;
      for (auto chests = tables.Run("SELECT id FROM buildings"); chests.Read();) ++kits;
      std::map<std::string, std::string> owners;
      for (const auto& [owner, item] : kept.things) {
        const std::string name = item->GetItem()->Id(), mark = MarkOf(*item);
        if (name == "Apple") apples += item->amount;
        if (name == "Pie") apples += 2 * item->amount;
        if (name == "Kit") kits += item->amount;
        if (name == "Apple") continue;
        const auto [other, isOnce] = owners.emplace(mark, owner);
        if (!isOnce) Complain(Str(mark, " is doubled: ", NameOf(owner), " has it, and ", NameOf(other->second)));
        if (name == "Cap") caps_.insert(mark);
      }
      for (const auto& [id, owner] : owners)
        if (!owners_.contains(id) || owners_[id] != owner)
          Note(Str(id, ": ", NameOf(owners_[id]), " -> ", NameOf(owner)));
      for (const auto& [id, owner] : owners_)
        if (!owners.contains(id)) Note(Str(id, ": ", NameOf(owner), " -> nobody"));
      owners_ = owners;
      const auto sum = [](const std::map<std::string, int>& amounts) {
        int all = 0;
        for (const auto& [id, amount] : amounts) all += amount;
        return all;
      };
      if (kept.gold != GOLD) Complain(Str("there is ", kept.gold, " gold, not ", GOLD));
      if (kits > KITS || kits < KITS - sum(kitsThrownAway_))
        Complain(Str("there are ", kits, " chests and what makes one, not ", KITS));
      if (apples > APPLES || apples < APPLES - sum(applesThrownAway_))
        Complain(Str("there are ", apples, " apples, not ", APPLES));
      // A save that was written while it lay there may be on its way for as long as the database is away.
      constexpr double LONGEST_SAVE = 20;
      for (const std::string& cap : caps_)
        if (owners.contains(cap)) missing_.erase(cap);
        else if (missing_.insert(cap).second && now_ - lastOnGround_[cap] > LONGEST_SAVE) Complain(cap + " is lost");
    });
  }

  // ---------------------------------------------------------------- getting back in

  void ComeBack(Person& person) {
    constexpr double PATIENCE = 30, LONGEST = 60;
    if (now_ - std::max(person.outSince, upSince_) > LONGEST && down_.empty() && !HasFailed())
      Complain(person.name + " can't get back in");
    if (!person.program || now_ > person.patience) {
      if (person.program) Forget(*person.program);
      person.program = &GoToLobby(person.name);
      person.patience = now_ + PATIENCE;
      person.asksAgainAt = 0;
      ++comebacks_;
    }
    Player& player = *person.program;
    if (now_ < person.asksAgainAt || player.manager.IsClientConnected() || !central) return;
    player.Run([&] {
      MMO::MMOClientInstance& lobby = *player.instance;
      if (!lobby.IsConnectedToCentralServer()) {
        if (!lobby.centralNetworkManager->IsClient()) lobby.StartCentralClient();
        person.asksAgainAt = now_ + 1;
        return;
      }
      person.asksAgainAt = now_ + 5;
      const std::string token = Str("token ", ++tokens_);  // instead of a password
      central->Run([&] { central->manager.database->UpdateAccessTokenAsync({person.userId, token}).Forget(); });
      lobby.RequestValidateAccessToken(person.userId, token, [&](const auto&, auto code, const auto&) {
        if (code != engine::AckCode::Success) return Note(Str(person.name, " isn't let into the lobby"));
        lobby.RequestSelectCharacter(person.characterId, [&](const auto&, auto selected, const auto& map) {
          Note(Str(person.name, " is sent to ", map.networkPort, ' ', engine::EnumName(map.message)));
          if (selected == engine::AckCode::Success) lobby.StartMapClient(map.sceneName, player.house, map.networkPort);
        });
      });
    });
  }

  // ---------------------------------------------------------------- what they do

  template <class Asked, class Answered>
  void Ask(Player& player, const char* what, const engine::Request<Asked, Answered>& request,
           const std::type_identity_t<Asked>& asked) {
    Count(player.manager.client.Ask(engine::SERVER_CONNECTION, request, asked), what).Forget();
  }
  template <class Answer>
  engine::Task<> Count(engine::Task<Answer> asking, const char* what) {
    const Answer answer = co_await asking;
    if (answer.code == engine::AckCode::Success) ++done_[what];
  }

  int16_t PlaceOf(const CharacterItemList& items, const char* name) {  // any, or -1
    std::vector<int16_t> found;
    for (int i = 0; i < items.Count(); ++i)
      if (NotEmptySlot(items[i]) && (!name || items[i]->GetItem()->Id() == name))
        found.push_back(static_cast<int16_t>(i));
    return found.empty() ? int16_t{-1} : found[static_cast<size_t>(Draw(found.size()))];
  }
  Person& Somebody() { return people_[static_cast<size_t>(Draw(people_.size()))]; }

  void Act(Person& person) {
    Player& player = *person.program;
    Hero& me = *player.Me();
    player.Run([&] {
      auto& dealing = me.Dealing();
      if (me.IsDead()) return Ask(player, "rise again", Consts::RESPAWN, {});
      if (std::exchange(person.isOffered, false)) dealing.CallServerAcceptDealingRequest();
      else if (dealing.IsDealing() && Draw(5) > 0) Deal(dealing, me);
      else Do(person, player, me);
    });
  }
  void Deal(PlayerCharacterDealingComponent& dealing, Hero& me) {
    const int16_t thing = PlaceOf(me.NonEquipItems(), nullptr);
    if (dealing.DealingState() == DealingState::LockDealing) dealing.CallServerConfirmDealing(), ++done_["trade"];
    else if (const int what = Draw(3); what == 0 && thing >= 0) dealing.CallServerSetDealingItem(thing, 1);
    else if (what == 1) dealing.CallServerSetDealingGold(Draw(20));
    else dealing.CallServerLockDealing();
  }

  void Do(Person& person, Player& player, Hero& me) {
    const int32_t gold = 1 + Draw(20);
    const int16_t thing = PlaceOf(me.NonEquipItems(), nullptr), cap = PlaceOf(me.NonEquipItems(), "Cap");
    Person& other = Somebody();
    RequestMoveItemToStorageMessage in{.storageType = StorageType::Player, .storageOwnerId = person.userId};
    const char* where = "own storage";
    if (const int which = Draw(3); which == 1) {
      in.storageType = StorageType::Guild;
      in.storageOwnerId = Str(guildId_);
      where = "guild's storage";
    } else if (which == 2) {
      in.storageType = StorageType::Building;
      in.storageOwnerId = OpenChest(person);
      where = "chest";
    }
    in.inventoryItemIndex = thing;
    in.inventoryItemAmount = 1;
    const RequestMoveItemFromStorageMessage out{.storageType = in.storageType,
                                                .storageOwnerId = in.storageOwnerId,
                                                .storageItemIndex = static_cast<int16_t>(Draw(4)),
                                                .storageItemAmount = 1};
    switch (Draw(17)) {
      case 0:
        return Ask(player, "to bank", Consts::DEPOSIT_USER_GOLD, {{.gold = gold}});
      case 1:
        return Ask(player, "from bank", Consts::WITHDRAW_USER_GOLD, {{.gold = gold}});
      case 2:
        return Ask(player, "to guild", Consts::DEPOSIT_GUILD_GOLD, {{.gold = gold}});
      case 3:
        return Ask(player, "from guild", Consts::WITHDRAW_GUILD_GOLD, {{.gold = gold}});
      case 4:
        return Ask(player, "mail", Consts::SEND_MAIL, {.receiverName = other.name, .title = "For you", .gold = gold});
      case 5:
        return Ask(player, "read mail", Consts::CLAIM_ALL_MAILS_ITEMS, {});
      case 6:
      case 7:
        if (thing >= 0) Ask(player, where, Consts::MOVE_ITEM_TO_STORAGE, in);
        return;
      case 8:
      case 9:
        return Ask(player, where, Consts::MOVE_ITEM_FROM_STORAGE, out);
      case 10:
        if (cap >= 0 && me.CallServerDropItem(cap, 1)) ++done_["thrown away"];
        return;
      case 11:
        for (const auto& [id, place] : lying_)
          if (place.first == person.place.first && me.CallServerPickupItem(place.second)) {
            ++done_["picked up"];
            return;
          }
        return;
      case 12:
        if (other.place.first != person.place.first || &other == &person) return;
        other.isOffered = me.Dealing().CallServerSendDealingRequest(other.place.second);
        return;
      case 13:
        me.CallServerAppendCraftingQueueItem(me.ObjectId(), BaseGameData::MakeDataId(Draw(2) ? "Bake" : "Unbake"), 1);
        ++done_["craft"];
        return;
      case 14:
        if (cap >= 0 && me.EquipItems().Empty()) Ask(player, "put on", Consts::EQUIP_ARMOR, {.nonEquipIndex = cap});
        else Ask(player, "take off", Consts::UN_EQUIP_ARMOR, {});
        return;
      case 15:
        if (const int16_t kit = PlaceOf(me.NonEquipItems(), "Kit");
            kit >= 0 && !person.place.first->manager.IsInstanceMap() &&  // nothing built there is kept
            me.Building().CallServerConstructBuilding(kit, me.transform->Position(), {}, 0))
          ++done_["build"];
        return;
      default:
        Travel(person);
    }
  }

  std::string OpenChest(const Person& person) {  // one of those that stand there
    return person.place.first->Run([&]() -> std::string {
      const auto chests = engine::App::Current().scenes.FindAll<StorageEntity>();
      if (chests.empty()) return {};
      const StorageEntity& chest = *chests[static_cast<size_t>(Draw(chests.size()))];
      GameInstance::ServerStorageHandlers()->OpenStorage(person.hero->ConnectionId(), *person.hero, chest.StorageId());
      return chest.Id();
    });
  }

  void End(Person& person) {
    Note(person.name + "'s program dies");
    ended_.push_back(std::exchange(person.program, nullptr));
  }
  void Travel(Person& person) {
    const int way = Draw(8);
    MapServer& from = *person.place.first;
    if (way == 0) {  // his line breaks
      return End(person);
    }
    if (way > 3) return;
    from.Run([&] {
      ++done_["travel"];
      Note(Str(person.name, " sets out"));
      if (way == 1) from.manager.WarpCharacterToInstance(*person.hero, "Cave", {}, false, {});
      else from.manager.WarpCharacter(*person.hero, way == 2 ? "Village" : "Forest", {}, false, {});
    });
  }

  // Caps get lost: new ones fall from the sky.
  void RainCaps() {
    for (size_t count = held_.size(); count < static_cast<size_t>(CAPS) && !HasFailed(); ++count) {
      const Person& person = Somebody();
      person.place.first->Run([&] {
        const CharacterItemPtr cap = CharacterItem::Create(BaseGameData::MakeDataId("Cap"));
        cap->exp = ++lastCap_;
        Note(Str("cap falls ", ItemDropEntity::DropItem(*person.hero, cap, {}) != nullptr));
      });
    }
  }

  uint64_t seed_;
  engine::Random chance_;
  std::deque<Person> people_;
  std::vector<Player*> ended_;
  std::vector<Down> down_;
  double now_ = 0, upSince_ = 0;
  int32_t guildId_ = 0;
  int32_t lastCap_ = 0;
  float haste_ = 1;       // less: deaths come sooner one after the other
  int64_t nodeDied_ = 0;  // its port
  int deaths_ = 0, comebacks_ = 0, tokens_ = 0;
  bool isResting_ = true, hasFailed_ = false;
  int64_t keptChanges_ = -1;                                      // of the database, when it was looked at
  std::map<std::string, std::pair<MapServer*, uint32_t>> lying_;  // on the ground
  std::map<std::string, std::string> held_;
  std::map<std::string, std::string> owners_;  // of each pie and cap, in the database
  std::set<std::string> caps_, missing_;       // in the database
  std::map<std::string, double> lastOnGround_;
  std::map<std::string, int> applesThrownAway_, kitsThrownAway_;
  std::map<std::string, int> done_;
  std::deque<std::string> recent_;
};

}  // namespace

TEST(OnlineTrial, NothingIsLostOrDoubledWhateverDies) {
  Kills trial(static_cast<uint64_t>(NumberFrom("KILLS_SEED", 1)));
  trial.Run(NumberFrom("KILLS", 5));
}
