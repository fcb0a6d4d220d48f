// Random attacks by changed programs (RandomPlayer.h) on a host and an honest guest. These two must lose nothing and be
// able to play on, and no item or gold may come from nowhere.
// KALVORA_ATTACKS=10 KALVORA_SEED=7 ./check 'RandomAttacks*' plays ten rounds. Even seeds play on a bad network.
#include <iostream>

#include "engine/base/Log.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseItem.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/MapInfo.h"
#include "inventory/ItemStacks.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/InventoryMessages.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "tests/kit/ItemLists.h"
#include "tests/kit/RandomPlayer.h"
#include "tests/kit/Speed.h"
#include "tests/kit/Spoiler.h"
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

// Maud accepts every trade. She gives one keepsake, and must get exactly what the other side showed when it locked its
// offer.
class Bargain {
 public:
  using Hero = BasePlayerCharacterEntity;
  void Begin(Hero& trader) {  // runs in her program
    if (std::exchange(trader_, trader.ObjectId()) == trader.ObjectId()) return;
    PlayerCharacterDealingComponent& hers = trader.Dealing();
    hers.onShowDealingRequestDialog.Add(&trader, [&, this](Hero&) {
      if (isOpen) hers.CallServerAcceptDealingRequest();
    });
    hers.onShowDealingDialog.Add(&trader, [this](Hero&) { shown_.clear(), gold_ = 0, hasConfirmed = false; });
    hers.onUpdateAnotherDealingItems.Add(&trader, [this](const DealingCharacterItems& items) { shown_ = items; });
    hers.onUpdateAnotherDealingGold.Add(&trader, [this](int32_t gold) { gold_ = gold; });
    hers.onUpdateAnotherDealingState.Add(&trader, [&, this](DealingState state) {
      if (state != DealingState::LockDealing || hers.DealingState() != DealingState::Dealing) return;
      const int32_t keepsake =
          CharacterDataExtension::IndexOfNonEquipItem(trader, BaseGameData::MakeDataId("Keepsake"));
      hers.CallServerSetDealingItem(static_cast<int16_t>(keepsake), 1);
      hers.CallServerLockDealing();
      if (shown_.empty() && gold_ == 0) return (void)hers.CallServerCancelDealing();
      hers.CallServerConfirmDealing();
      hasConfirmed = true;
    });
  }
  std::map<std::string, int64_t> Gain() const {
    std::map<std::string, int64_t> gain{{"gold", gold_}, {"Keepsake", -1}};
    for (const DealingCharacterItem& each : shown_)
      gain[each.characterItem->GetItem()->Id()] += each.characterItem->amount;
    return gain;
  }
  bool isOpen = false, hasConfirmed = false;

 private:
  DealingCharacterItems shown_;
  int32_t gold_ = 0;
  uint32_t trader_ = 0;
};

class RandomAttacks : public LanPlayers {
 protected:
  static constexpr int32_t WOLVES = 30007;

  // Keepsakes can't be bought, made or found, so their number may never grow.
  static void MakeKeepsakes(Player& player) {
    player.Run([] {
      auto& keepsake = engine::App::Current().assets.Create<JunkItem>("Keepsake");
      keepsake.maxStack = 10;
      GameInstance::AddItems({&keepsake});
    });
  }
  static void LetTheDeadLeaveAll() {
    for (const auto& [id, each] : GameInstance::MapInfos()) {
      auto& map = dynamic_cast<MapInfo&>(*each);
      map.playerDeadDropsEquipWeapons = map.playerDeadDropsEquipItems = map.playerDeadDropsNonEquipItems = true;
    }
  }
  Player& Come(const std::string& name, StartType type, const std::function<void(PlayerCharacterData&)>& change) {
    Player& player = Start(name);
    MakeKeepsakes(player);
    if (Setting("KALVORA_SEED", 0) % 3 == 0) player.Run(LetTheDeadLeaveAll);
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
    const auto* strength = engine::App::Current().assets.Load<Attribute>("data/attributes/Strength");
    character.Attributes().Add(CharacterAttribute::Create(*strength, 200));  // makes the hero strong enough to carry it
    for (const char* item : {"Keepsake", "Wall", "Wood", "IronOre", "FireballScroll", "HomewardScroll", "RedPotion",
                             "Ruby", "Mushroom", "SlimeJelly", "CampfireKit"})
      Give(character, item, 5);
    for (const char* currency : {"StarShard", "OakSeal"})
      character.Currencies().Add(CharacterCurrency::Create(
          *engine::App::Current().assets.Load<Currency>(Str("data/currencies/", currency)), 30));
    for (const char* item : {"Chest", "Workbench", "Furnace", "HorseWhistle", "SlimeBell", "IronSword", "Hatchet",
                             "OakShield", "OakguardHead", "OakguardTorso"})
      Give(character, item, 1);
    for (const CharacterItemPtr& item : character.NonEquipItems()) item->durability /= 2;
  }

  // ---- counts all items and money in the game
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
    for (const CharacterSummonPtr& summon : hero.Summons())
      if (summon->type == SummonType::PetItem) ++all[GameInstance::Items().Get(summon->dataId)->Id()];
    for (const CharacterCurrencyPtr& currency : hero.Currencies())
      if (currency->GetCurrency()) all[currency->GetCurrency()->Id()] += currency->amount;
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

  static bool IsNeverEarned(const std::string& what) { return what == "Keepsake" || what == "cash"; }
  // Items that fights, trees and chests give even in rounds in which nobody may earn anything.
  static bool IsFound(const std::string& what) {
    const BaseItem* item = GameInstance::Items().Get(BaseGameData::MakeDataId(what));
    return !IsNeverEarned(what) && dynamic_cast<const JunkItem*>(item);
  }

  // ---- describes what the honest players own
  static std::string Describe(const Hero& hero) {
    return Str(hero.CharacterName(), " | ", Show(hero.NonEquipItems()), " | ", Show(hero.EquipItems()), " | ",
               hero.Gold(), ' ', hero.UserGold(), ' ', hero.UserCash(), " | party ", hero.PartyId(), " guild ",
               hero.GuildId(), ' ', int{hero.GuildRole()}, " | level ", hero.Level(), " class ", hero.DataId(),
               " quests ", hero.Quests().Count(), " hotkeys ", hero.Hotkeys().Count(), " skills ",
               hero.Skills().Count(), hero.CurrentHp() < hero.MaxHp() ? " hurt" : "", hero.IsDead() ? " dead" : "",
               '\n');
  }
  static std::string Describe(const GuildData& guild) {
    std::string text = Str(guild.guildName, " of ", guild.leaderId, ": ", guild.guildMessage, guild.guildMessage2,
                           guild.options, guild.autoAcceptRequests, guild.skillLevels.Count());
    for (const GuildRoleData& role : guild.roles)
      text += Str(" | ", role.roleName, role.canInvite, role.canKick, int{role.shareExpPercentage});
    return text + Str(" | Maud ", int{guild.GetMemberRole(ids["Maud"])}, guild.IsMember(ids["Maud"]), '\n');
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
  Wealth WealthOfMaud() {
    return players[0]->Run([] {
      const Hero* hero = GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(ids["Maud"]);
      return hero ? WealthOf(*hero) : Wealth();
    });
  }
  std::map<std::string, Vector3> PlacesOfHonestPeople() {
    return players[0]->Run([] {
      std::map<std::string, Vector3> found;
      for (const char* id : {"Rowan", "Maud"})
        if (const Hero* hero = GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(id))
          found[id] = hero->transform->Position();
      return found;
    });
  }
  void PutWhatIsKept() {
    players[0]->Run([&] {
      const Hero& rowan = *players[0]->Me();
      BuildingSaveData placed;
      placed.id = "chest";
      placed.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Chest"));
      placed.creatorId = ids["Rowan"];
      placed.currentHp = 2'000'000'000;  // so tough that the attackers can't destroy it in a round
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

  // Moves both attackers to something worth attacking, or to Maud: walking would take too long.
  void BringBoth(bool toMaud) {
    players[0]->Run([&] {
      std::vector<BaseGameEntity*> worthwhile, people, sellers;
      for (const engine::NetworkObject* object : players[0]->manager->SpawnedObjects()) {
        auto* entity = object->gameObject->GetComponent<BaseGameEntity>();
        if (engine::Cast<NpcEntity>(entity)) sellers.push_back(entity);
        if (engine::Cast<BasePlayerCharacterEntity>(entity)) people.push_back(entity);
        else if (engine::Cast<NpcEntity>(entity) || engine::Cast<BuildingEntity>(entity) ||
                 engine::Cast<VehicleEntity>(entity))
          worthwhile.push_back(entity);
      }
      if (worthwhile.empty() || dice.OneIn(3)) worthwhile = people;
      else if (gang.mayEarn) worthwhile = sellers;
      const BaseGameEntity* chosen = dice.AnyOf(worthwhile);
      const Hero* maud = GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(ids["Maud"]);
      const Vector3 place = (toMaud && maud ? maud : chosen)->transform->Position();
      for (const char* name : {"Eve", "Mal"})
        if (Hero* hero = GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(ids[name]))
          hero->Teleport(place + Vector3{0.8f, 0, *name == 'E' ? 0.8f : -0.8f}, {});
    });
  }

  // ---- a round: ten seconds, in which the attackers may earn, may trade with Maud, or neither
  static constexpr int ROUND = 300;  // frames
  static bool MayEarn(int round) { return round % 2 != 0; }
  static bool IsTrading(int round) { return round % 4 == 2; }

  void Begin(int seed, std::initializer_list<const char*> names) {
    host = &Come("Rowan", StartType::Host, [](auto& character) { Give(character, "Keepsake", 3); });
    maud = &Come("Maud", StartType::Client, [](auto& character) { Give(character, "Keepsake", 10); });
    for (const char* name : names) {
      Come(name, StartType::Client, MakeRich);
      villains.emplace_back(gang, ++seed);
    }
    Seconds(1);
    PutWhatIsKept();
    Seconds(1);
    Remember();
  }
  void Remember() {
    before = OfHonestPeople();
    places = PlacesOfHonestPeople();
    wealth = WealthOfAll();
    mauds = WealthOfMaud();
  }

  void PlayRound(int round) {
    bargain.isOpen = IsTrading(round);
    if (bargain.isOpen) maud->Run([&] { bargain.Begin(*maud->Me()); });
    gang.mayEarn = MayEarn(round);
    gang.mark = IsTrading(round) ? "Maud" : "";
    for (int frame = 0; frame < ROUND && !HasFatalFailure(); ++frame) {
      if (frame % 100 == 0) BringBoth(IsTrading(round));
      for (size_t i = 0; i < villains.size(); ++i) LetAct(i);
      StepAll();
      if (IsTrading(round)) LookAtTrades();
      if (frame % 10 == 0) LookAtHonestPeople();
    }
  }
  void LetAct(size_t i) {
    Player& player = *players[i + 2];
    player.Run([&] {
      for (int deeds = 5; deeds > 0; --deeds) villains[i].Act();
    });
    if (player.manager->IsClient()) return;
    ++gang.became["back in the game"];
    Play(player, StartType::Client, i == 0 ? "Eve" : "Mal");
    Until([&] { return player.Me() != nullptr; }, 10);
    wealth = WealthOfAll();  // a guest's program brings whatever character it likes: the sum begins anew
  }
  void StepAll() {
    constexpr double STEP = 1.0 / 30;
    network.Advance(STEP);
    for (const auto& player : players) {
      const double ms = SecondsOf([&] { player->app.Step(STEP); }) * 1000;
      if (player.get() == host || player.get() == maud) slowest = std::max(slowest, {ms, gang.Last()});
    }
  }

  // ---- checks that nobody was harmed
  void LookAtHonestPeople() {
    ASSERT_EQ(OfHonestPeople(), before) << gang.Lately();
    for (const auto& [id, place] : PlacesOfHonestPeople())
      ASSERT_LT(Distance(place, places[id]), 2) << id << gang.Lately();
  }
  void LookAtTrades() {
    const Wealth now = WealthOfMaud();
    Wealth gain = now, due = bargain.Gain();
    for (const auto& [what, amount] : mauds) gain[what] -= amount;
    for (Wealth* each : {&gain, &due}) std::erase_if(*each, [](const auto& part) { return part.second == 0; });
    if (gain.empty()) return;
    EXPECT_TRUE(bargain.hasConfirmed && gain == due) << gang.Lately();
    ++gang.became["trading with Maud, who gave something"];
    mauds = now;
    before = OfHonestPeople();
  }
  void LookAtWealth(int round) {
    const Wealth now = WealthOfAll();
    const engine::App::Use use(host->app);
    for (const auto& [what, amount] : now)
      if (amount > wealth[what] && (MayEarn(round) ? IsNeverEarned(what) : !IsFound(what)))
        ADD_FAILURE() << what << " grew from " << wealth[what] << " to " << amount << " in round " << round;
  }
  void LookWhetherMaudCanPlay() {
    const auto answer = maud->Run([&] {
      if (maud->Me()->Dealing().IsDealing()) maud->Me()->Dealing().CallServerCancelDealing();
      return maud->manager->client.Ask(engine::SERVER_CONNECTION, Consts::SWITCH_EQUIP_WEAPON_SET, {});
    });
    EXPECT_TRUE(Until([&] { return answer.IsDone(); }, 3) && answer.Succeeded() &&
                answer.Result().code == engine::AckCode::Success);
  }

  // ---- other events of a game
  void Command(const std::string& command) {
    host->Run([&] { host->manager->ServerSendLocalMessage(nullptr, command); });
  }
  void Travel() {
    for (const char* map : {"Lanternfen", "Willowmere"}) {
      Command(Str("/warp_character Rowan ", map, " 0 0 10"));
      for (int frame = 0; frame < ROUND; ++frame) {
        for (size_t i = 0; i < villains.size(); ++i) players[i + 2]->Run([&] { villains[i].Act(); });
        Frame();
      }
      EXPECT_TRUE(Until([&] { return maud->Me() && host->Me(); }, 60)) << map;
    }
    Seconds(3);
    EXPECT_EQ(OfHonestPeople(), before) << "after a journey; " << gang.Lately();
  }
  void PlayAgain() {
    Seconds(3);
    players.clear();
    host = &Come("Rowan", StartType::Host, {});
    maud = &Come("Maud", StartType::Client, {});
    Seconds(1);
    EXPECT_EQ(OfHonestPeople(), before) << "another day";
  }

  Dice dice{Setting("KALVORA_SEED", 0)};
  Player *host = nullptr, *maud = nullptr;
  Gang gang;
  std::deque<RandomPlayer> villains;
  Bargain bargain;
  std::string before;
  std::map<std::string, Vector3> places;
  Wealth wealth, mauds;
  std::pair<double, std::string> slowest{};  // the honest programs' slowest step, in ms, and the attack before it
};

}  // namespace

TEST_F(RandomAttacks, HarmNobodyAndMakeNothing) {
  const int rounds = Setting("KALVORA_ATTACKS", 0), seed = Setting("KALVORA_SEED", 0);
  if (rounds == 0) GTEST_SKIP() << "KALVORA_ATTACKS says for how many rounds";
  const engine::LogCapture log;
  Begin(seed * 2, {"Eve", "Mal"});
  if (seed % 2 == 0)
    network.SetLine({.delayMs = 60, .jitterMs = 60, .loss = 0.05f, .duplicate = 0.05f, .reorder = 0.05f});
  for (int round = 0; round < rounds && !HasFatalFailure(); ++round) {
    PlayRound(round);
    Seconds(5);
    LookAtWealth(round);
    LookWhetherMaudCanPlay();
    before = OfHonestPeople();
    if (round % 5 == 1) Command("/kill Eve");
    if (round % 5 == 2) players[3]->Run([&] { players[3]->manager->StopClient(); });
    if (round % 5 == 3) Command("/kill Mal");
    if (round % 5 == 4) Travel();
    Remember();
  }
  PlayAgain();

  std::cout << gang.Deeds() << "the slowest step took " << slowest.first << " ms, after " << slowest.second << '\n';
}

TEST_F(RandomAttacks, HarmNobodyByWhomNoGameCouldHaveMade) {
  const engine::LogCapture log;
  Begin(7, {"Eve"});
  Player& eve = *players.back();
  int came = 0;
  for (int frame = 0; frame < 200 && !HasFatalFailure(); ++frame) {
    if (!eve.manager->IsClient() || frame % 100 == 0) {
      eve.Run([&] { eve.manager->StopClient(); });
      Seconds(0.5);
      Play(eve, StartType::Client, "Eve", [&](PlayerCharacterData& character) {
        Spoiler spoiler(dice, dice.Any(1, 20));
        SerializationSurrogate<PlayerCharacterData>::Members(spoiler, character);
      });
      came += Until([&] { return eve.Me() || !eve.manager->IsClient(); }, 10) && eve.Me();
    }
    eve.Run([&] { villains[0].Act(), villains[0].Act(); });
    Frame();
    if (frame % 10 == 0) LookAtHonestPeople();
  }
  EXPECT_GT(came, 0);
}
