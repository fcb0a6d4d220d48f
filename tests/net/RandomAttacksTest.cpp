// Two hostile friends do whatever programs can do beside a host, his world and an honest guest: nobody else loses
// anything, nothing comes from nothing, and everybody else can go on playing.
// KALVORA_ATTACKS=20000 KALVORA_SEED=7 ./check 'RandomAttacks*' tells how far they got.
#include <chrono>
#include <iostream>

#include "engine/base/Log.h"
#include "gamedata/BaseItem.h"
#include "gamedata/EquipmentItems.h"
#include "inventory/ItemStacks.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "tests/kit/ItemLists.h"
#include "tests/kit/RandomPlayer.h"
#include "tests/net/LanPlayers.h"
#include "world/buildings/StorageEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/VehicleEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;
using engine::Str;
using Consts = GameNetworkingConsts;

namespace {

int SettingOr(const char* name, int usual) {
  const char* text = std::getenv(name);
  return text ? std::atoi(text) : usual;
}

class RandomAttacks : public LanPlayers {
 protected:
  static constexpr int32_t WOLVES = 30007;

  // What nobody in this game sells, makes or finds.
  static void MakeKeepsakes(Player& player) {
    player.Run([] {
      auto& keepsake = engine::App::Current().assets.Create<JunkItem>("Keepsake");
      keepsake.maxStack = 10;
      GameInstance::AddItems({&keepsake});
    });
  }
  Player& Come(const std::string& name, StartType type, const std::function<void(PlayerCharacterData&)>& change) {
    Player& player = Start(name);
    MakeKeepsakes(player);
    player.manager->enableGmCommands = DadEzuNetworkManager::EnableGmCommandType::HostOnly;
    if (type == StartType::Client) player.home = players[0]->home;
    Play(player, type, name, change);
    EXPECT_TRUE(Until([&] { return player.Me() != nullptr; }, 60)) << name;
    return player;
  }
  static void Give(PlayerCharacterData& character, const char* item, int16_t amount) {
    const auto id = std::string_view(item) == "Keepsake"
                        ? BaseGameData::MakeDataId(item)
                        : engine::App::Current().assets.Load<BaseItem>(Str("data/items/", item))->DataId();
    CharacterDataExtension::IncreaseItems(character.NonEquipItems(), CharacterItem::Create(id, 1, amount));
  }
  static void MakeRich(PlayerCharacterData& character) {
    character.SetGold(20'000);
    character.SetUserGold(5000);
    character.SetUserCash(2000);
    character.SetLevel(20);
    character.SetStatPoint(50);
    character.SetSkillPoint(30);
    for (const char* item : {"Keepsake", "Chest", "Workbench", "CampfireKit", "Furnace", "Wall", "Wood", "IronOre",
                             "HorseWhistle", "SlimeBell", "FireballScroll", "HomewardScroll", "RedPotion", "Ruby",
                             "IronSword", "Hatchet", "OakShield", "OakguardHead", "OakguardTorso"})
      Give(character, item, 7);
  }

  // ---- what there is
  using Wealth = std::map<std::string, int64_t>;
  static void Count(Wealth& all, const CharacterItemPtr& item) {
    if (IsEmptySlot(item)) return;
    all[item->GetItem()->Id()] += item->amount;
    for (const int32_t gem : item->sockets)
      if (const BaseItem* data = GameInstance::Items().Get(gem)) ++all[data->Id()];
  }
  template <class List>
  static void CountAll(Wealth& all, const List& items) {
    for (const CharacterItemPtr& item : items) Count(all, item);
  }
  static Wealth WealthOf(const Hero& hero) {
    Wealth all;
    CountAll(all, hero.NonEquipItems());
    CountAll(all, hero.EquipItems());
    for (const EquipWeaponsPtr& hands : hero.SelectableWeaponSets())
      Count(all, hands->rightHand), Count(all, hands->leftHand);
    all["gold"] = int64_t{hero.Gold()} + hero.UserGold();
    all["cash"] = hero.UserCash();
    return all;
  }
  Wealth WealthOfAll() {
    return players[0]->Run([&] {
      Wealth all;
      for (const Hero* hero : GameInstance::ServerUserHandlers()->GetPlayerCharacters())
        for (const auto& [what, amount] : WealthOf(*hero)) all[what] += amount;
      for (const auto& [id, items] : GameInstance::ServerStorageHandlers()->GetAllStorageItems()) CountAll(all, items);
      for (const GuildData* guild : GameInstance::ServerGuildHandlers()->GetGuilds()) all["gold"] += guild->gold;
      for (const engine::NetworkObject* object : players[0]->manager->SpawnedObjects()) {
        if (const auto* drop = object->gameObject->GetComponent<ItemDropEntity>()) CountAll(all, drop->DropItems());
        if (const auto* container = object->gameObject->GetComponent<ItemsContainerEntity>())
          CountAll(all, container->items);
      }
      return all;
    });
  }

  // ---- what belongs to those who harm nobody
  static std::string Describe(const Hero& hero) {
    const Vector3 at = hero.transform->Position();
    return Str(hero.CharacterName(), " | ", Show(hero.NonEquipItems()), " | ", Show(hero.EquipItems()), " | ",
               hero.Gold(), ' ', hero.UserGold(), ' ', hero.UserCash(), " | party ", hero.PartyId(), " guild ",
               hero.GuildId(), ' ', int{hero.GuildRole()}, " | level ", hero.Level(), " class ", hero.DataId(),
               " quests ", hero.Quests().Count(), " hotkeys ", hero.Hotkeys().Count(), " skills ",
               hero.Skills().Count(), hero.CurrentHp() < hero.MaxHp() ? " hurt" : "", hero.IsDead() ? " dead" : "",
               " | in ", engine::RoundToInt(at.x / 3), ' ', engine::RoundToInt(at.z / 3), '\n');
  }
  static std::string Describe(const GuildData& guild) {
    std::string text = Str(guild.guildName, " of ", guild.leaderId, ": ", guild.guildMessage, guild.guildMessage2,
                           guild.options, guild.autoAcceptRequests, guild.skillLevels.Count());
    for (const GuildRoleData& role : guild.roles)
      text += Str(" | ", role.roleName, role.canInvite, role.canKick, int{role.shareExpPercentage});
    return text + Str(" | Maud ", int{guild.GetMemberRole("Maud")}, guild.IsMember("Maud"), '\n');
  }
  std::string OfHonestPeople() {
    return players[0]->Run([&] {
      std::string text;
      for (const char* id : {"Rowan", "Maud"}) {
        const Hero* hero = GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(id);
        text += hero ? Describe(*hero) : Str(id, " is gone\n");
      }
      text += Show(GameInstance::ServerStorageHandlers()->GetAllStorageItems().Get({StorageType::Building, "chest"}));
      const GuildData* wolves = GameInstance::ServerGuildHandlers()->TryGetGuild(WOLVES);
      return text + '\n' + (wolves ? Describe(*wolves) : "no Wolves\n");
    });
  }
  void PutWhatIsKept() {
    players[0]->Run([&] {
      const Hero& rowan = *players[0]->Me();
      BuildingSaveData placed;
      placed.id = "chest";
      placed.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Chest"));
      placed.creatorId = "Rowan";
      placed.currentHp = 2'000'000'000;  // whoever is strong may smash it
      placed.position = rowan.transform->Position() + Vector3{1, 0, 1};
      ASSERT_TRUE(players[0]->manager->CreateBuildingEntity(placed, true));
      auto& stored = GameInstance::ServerStorageHandlers()->GetStorageItems({StorageType::Building, "chest"});
      stored.Add(CharacterItem::Create(BaseGameData::MakeDataId("Keepsake"), 1, 5));

      GuildData wolves(WOLVES, "Wolves", SocialCharacterData::Create(rowan));
      wolves.gold = 1000;
      for (Hero* hero : GameInstance::ServerUserHandlers()->GetPlayerCharacters()) {
        if (hero->Id() == "Mal") continue;
        if (hero != &rowan) wolves.AddMember(SocialCharacterData::Create(*hero));
        hero->SetGuildId(WOLVES);
      }
      GameInstance::ServerGuildHandlers()->SetGuild(WOLVES, wolves);
      for (Hero* hero : GameInstance::ServerUserHandlers()->GetPlayerCharacters())
        if (hero->GuildId() == WOLVES) hero->SetGuildRole(wolves.GetMemberRole(hero->Id()));
    });
  }

  // Walking there would take them long.
  void Bring(const char* id, engine::SeededRandom& random) {
    players[0]->Run([&] {
      std::vector<BaseGameEntity*> worthwhile;
      for (const engine::NetworkObject* object : players[0]->manager->SpawnedObjects()) {
        auto* entity = object->gameObject->GetComponent<BaseGameEntity>();
        if (engine::Cast<NpcEntity>(entity) || engine::Cast<BuildingEntity>(entity) ||
            engine::Cast<VehicleEntity>(entity) || engine::Cast<BasePlayerCharacterEntity>(entity))
          worthwhile.push_back(entity);
      }
      Hero* hero = GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(id);
      if (!hero || worthwhile.empty()) return;
      const int32_t chosen = random.Next(0, static_cast<int32_t>(worthwhile.size()));
      hero->Teleport(worthwhile[static_cast<size_t>(chosen)]->transform->Position() + Vector3{0.8f, 0, 0.8f}, {});
    });
  }
};

}  // namespace

TEST_F(RandomAttacks, HarmNobodyAndMakeNothing) {
  const int frames = SettingOr("KALVORA_ATTACKS", 600), seed = SettingOr("KALVORA_SEED", 1);
  const bool isLong = frames > 600;
  engine::SeededRandom random(seed);
  const engine::LogCapture log;
  Player& host = Come("Rowan", StartType::Host, [](auto& character) { Give(character, "Keepsake", 3); });
  Player& maud = Come("Maud", StartType::Client, [](auto& character) { Give(character, "Keepsake", 3); });
  Come("Eve", StartType::Client, MakeRich);
  Come("Mal", StartType::Client, MakeRich);
  Seconds(1);
  PutWhatIsKept();
  Seconds(1);
  std::vector<RandomPlayer> villains{RandomPlayer(seed * 2), RandomPlayer(seed * 2 + 1)};

  const std::string before = OfHonestPeople();
  Wealth wealth = WealthOfAll();
  std::map<std::string, int> seen;
  std::vector<std::pair<double, std::string>> slow;
  const auto lately = [&] {
    std::string text;
    for (const RandomPlayer& villain : villains) {
      for (const std::string& deed : villain.lately_) text += deed + '\n';
      text += "--\n";
    }
    return text;
  };
  constexpr int ROUND = 600;
  for (int frame = 0; frame < frames; ++frame) {
    const bool mayEarn = frame / ROUND % 2 != 0;
    for (size_t i = 0; i < villains.size(); ++i) {
      Player& player = *players[i + 2];
      if (frame % 200 == static_cast<int>(i) * 100) Bring(i ? "Mal" : "Eve", random);
      villains[i].mayEarn = mayEarn;
      player.Run([&] { villains[i].Act(); });
      const Hero* hero = player.Me();
      if (!hero) ++seen["gone"];
      else {
        seen["dead"] += hero->IsDead();
        seen["riding"] += hero->PassengingVehicleEntity() != nullptr;
        seen["dealing"] += hero->Dealing().IsDealing();
        seen["confirmed"] += hero->Dealing().DealingState() == DealingState::LockDealing;
        seen["summons"] += hero->Summons().Count() > 0;
        seen["party"] += hero->PartyId() > 0;
        seen["guild"] += hero->GuildId() > 0;
      }
      if (!player.manager->IsClient()) {  // cut off, or away by himself
        Play(player, StartType::Client, i ? "Mal" : "Eve");
        Until([&] { return player.Me() != nullptr; }, 10);
        wealth = WealthOfAll();
        ++seen["came again"];
      }
    }
    network.Advance(1.0 / 60);
    for (const auto& player : players) {
      const auto start = std::chrono::steady_clock::now();
      player->app.Step(1.0 / 60);
      const double ms = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
      if (isLong && (player == players[0] || player == players[1]) && (slow.size() < 5 || ms > slow.back().first)) {
        slow.emplace_back(ms, Str(player == players[0] ? "host" : "guest", " frame ", frame, ' ',
                                  villains[0].lately_.back(), " / ", villains[1].lately_.back()));
        std::ranges::sort(slow, std::greater());
        if (slow.size() > 12) slow.pop_back();
      }
    }
    if (frame % 10 == 0) ASSERT_EQ(OfHonestPeople(), before) << "frame " << frame << '\n' << lately();
    if (frame % ROUND != ROUND - 1) continue;

    Seconds(5);  // what has been picked up is gone
    Wealth now = WealthOfAll();
    for (const auto& [what, amount] : now)
      if (amount > wealth[what] && (!mayEarn || what == "Keepsake" || what == "cash"))
        ADD_FAILURE() << "frame " << frame << ": " << what << " grew from " << wealth[what] << " to " << amount;
    wealth = now;
    const auto answer = maud.Run(
        [&] { return maud.manager->client.Ask(engine::SERVER_CONNECTION, Consts::SWITCH_EQUIP_WEAPON_SET, {}); });
    EXPECT_TRUE(Until([&] { return answer.IsDone(); }, 1) && answer.Succeeded() &&
                answer.Result().code == engine::AckCode::Success)
        << "frame " << frame << ": Maud can't act";
  }
  (void)host;
  if (!isLong) return;
  for (const RandomPlayer& villain : villains) std::cout << villain.Deeds() << "--\n";
  for (const auto& [what, count] : seen) std::cout << what << ' ' << count << '\n';
  for (const auto& [ms, what] : slow) std::cout << ms << " ms: " << what << '\n';
  std::map<std::string, int> lines;
  for (const std::string& line : log.Lines()) ++lines[line.substr(0, 60)];
  for (const auto& [line, count] : lines) std::cout << count << " x " << line << '\n';
}
