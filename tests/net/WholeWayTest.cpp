// The starter game from its first minute on, hosted by a friend. Maud does each kind of thing that a player can do, by
// the calls that windows make. Items that only take long to get are given to her.
//
// tests/saves/keep keeps the saved games of this test for each released version, and later versions must load them.
#include "character/CharacterItem.h"
#include "character/CharacterQuest.h"
#include "character/CharacterRelatesDataExtension.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "entities/IVehicleEntity.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/ItemCraft.h"
#include "gamedata/MapInfo.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Quest.h"
#include "gamedata/UsableItems.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientInventoryHandlersExtensions.h"
#include "net/messages/CharacterMessages.h"
#include "net/messages/GameMessages.h"
#include "net/messages/GuildMessages.h"
#include "net/messages/InventoryMessages.h"
#include "net/messages/PartyMessages.h"
#include "net/messages/StorageMessages.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "tests/net/LanPlayers.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"
#include "world/buildings/StorageEntity.h"
#include "world/objects/HarvestableEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

using namespace Kalvora;
using engine::Str;

namespace {

template <class T>
T& Data(const std::string& path) {
  return *engine::App::Current().assets.Load<T>("data/" + path);
}

class WholeWay : public LanPlayers {
 protected:
  void SetUp() override { Begin(); }
  void Begin() {
    host = &Start("Rowan");
    host->manager->enableGmCommands = DadEzuNetworkManager::EnableGmCommandType::Everyone;
    ASSERT_TRUE(Enters(*host, StartType::Host, "Rowan"));
    ASSERT_NO_FATAL_FAILURE(ComeIn());
  }
  void ComeIn() {
    maud = &Start("Maud");
    Play(*maud, StartType::Client, "Maud");
    ASSERT_TRUE(Until([&] { return maud->Me() && host->manager->Find<Hero>(maud->Me()->ObjectId()); }));
    Seconds(0.3);
    maud->Run([&] {
      PlayerCharacterNpcActionComponent& talk = maud->Me()->NpcAction();
      talk.onShowNpcDialog.Add(nullptr, [&](int32_t dialog) { said = GameInstance::NpcDialogs().Get(dialog); });
      talk.onShowQuestRewardItemSelection.Add(nullptr, [&](int32_t) { mayChoose = true; });
    });
  }

  // The host's copy of a player's hero.
  Hero& Served(Player& player) { return *host->manager->Find<Hero>(player.Me()->ObjectId()); }
  Hero& Maud() { return Served(*maud); }
  Hero& Me() { return *maud->Me(); }  // Maud's own

  // Saves time: Give hands out what takes long to get, Bring moves a player instead of walking.
  void Give(const std::string& item, int16_t amount = 1) {
    host->Run([&] {
      EXPECT_TRUE(CharacterDataExtension::IncreaseItems(
          Maud(), CharacterItem::Create(Data<BaseItem>("items/" + item), 1, amount)));
      CharacterDataExtension::FillEmptySlots(Maud());
    });
    Seconds(0.2);
  }
  void Bring(Player& player, const Vector3& place) {
    host->Run([&] { Served(player).Teleport(place, {}); });
    Seconds(0.5);
  }

  // Does something in Maud's program, and waits until it has the expected effect.
  template <class Work>
  bool Do(const Work& work, const std::function<bool()>& happens) {
    maud->Run([&] { work(*maud->Me()); });
    return Until(happens, 10);
  }
  // Sends a request and expects the server to grant it.
  template <class Work>
  bool Ask(Player& player, const Work& ask) {
    const auto answer = player.Run(ask);
    if (!Until([&] { return answer.IsDone(); }, 5) || !answer.Succeeded()) return false;
    const bool isGranted = answer.Result().code == engine::AckCode::Success;
    EXPECT_TRUE(isGranted) << "message " << static_cast<int>(answer.Result().response.message);
    return isGranted;
  }

  int16_t PlaceOf(const std::string& item) {
    return maud->Run([&] {
      return static_cast<int16_t>(
          CharacterDataExtension::IndexOfNonEquipItem(*maud->Me(), Data<BaseItem>("items/" + item).DataId()));
    });
  }
  int Count(Player& player, const std::string& item) {
    return player.Run([&] {
      return CharacterDataExtension::CountNonEquipItems(*player.Me(), Data<BaseItem>("items/" + item).DataId());
    });
  }

  // ---- talking
  std::string Said() const { return said ? said->Id() : "nothing"; }
  std::string Greet(const std::string& person, const Vector3& beside) {
    Bring(*maud, beside);
    said = nullptr;
    Do(
        [&](Hero& me) {
          for (const NpcEntity* each : engine::App::Current().scenes.FindAll<NpcEntity>())
            if (each->EntityId() == static_cast<int32_t>(engine::NameHash("entities/people/" + person)))
              me.NpcAction().CallServerNpcActivate(each->ObjectId());
        },
        [&] { return said != nullptr; });
    return Said();
  }
  std::string Choose(uint8_t menu) {
    maud->Run([&] { maud->Me()->NpcAction().CallServerSelectNpcDialogMenu(menu); });
    Seconds(0.2);
    return Said();
  }
  // Chooses the menu that leads to this dialog, if it is shown.
  std::string Choose(const std::string& next) {
    const auto* now = engine::Cast<NpcDialog>(said);
    for (size_t i = 0; now && i < now->menus.size(); ++i)
      if (const NpcDialogMenu& menu = now->menus[i]; menu.dialog && menu.dialog->Id() == next)
        if (maud->Run([&] { return menu.IsPassConditions(*maud->Me()); })) return Choose(static_cast<uint8_t>(i));
    return "no menu";
  }
  const CharacterQuest* QuestOf(const std::string& quest) {
    for (const CharacterQuestPtr& each : maud->Me()->Quests().Items())
      if (maud->Run([&] { return each->GetQuest() == &Data<Quest>("quests/" + quest); })) return each.get();
    return nullptr;
  }
  bool IsComplete(const std::string& quest) { return QuestOf(quest) && QuestOf(quest)->isComplete; }

  // ---- fighting and gathering: goes to the nearest one and strikes it, until `done` holds
  template <class T>
  bool Strike(const std::string& kind, const std::function<bool()>& done) {
    return Until(
        [&] {
          maud->Run([&] {
            Hero& me = *maud->Me();
            if (me.CurrentHp() < me.MaxHp() / 2) me.CallServerUseItem(PlaceOf("RedPotion"));
            const T* nearest = nullptr;
            float distance = 1e9f;
            for (const T* each : engine::App::Current().scenes.FindAll<T>()) {
              const float way = Distance(each->transform->Position(), me.transform->Position());
              if (each->EntityId() == static_cast<int32_t>(engine::NameHash("entities/" + kind)) && !each->IsDead() &&
                  way < distance)
                nearest = each, distance = way;
            }
            if (!nearest) return;
            const Vector3 there = nearest->transform->Position(), way = there - me.transform->Position();
            if (distance > 1.6f) return me.PointClickMovement(there);
            me.StopMove();
            me.SetLookRotation(Quaternion::LookRotation(way.Horizontal()));
            me.SetTargetEntity(nearest);
            if (me.CanAttack()) me.Attack(false);
          });
          return done();
        },
        60);
  }

  void Say(const std::string& command) {
    maud->Run([&] { GameInstance::ClientChatHandlers()->SendChatMessage({.message = command, .sender = "Maud"}); });
    Seconds(0.2);
  }

  static std::string List(const CharacterItemList& items) {
    std::string all;
    for (const CharacterItemPtr& each : items.Items())
      if (NotEmptySlot(each)) all += Str(" ", each->amount, " ", each->GetItem()->Id(), " ", each->level);
    return all;
  }
  // All that Maud owns, as the host has it.
  std::string Belongings() {
    return host->Run([&] {
      Hero& hero = Maud();
      std::string all =
          Str("level ", hero.Level(), " exp ", hero.Exp(), " gold ", hero.Gold(), " points ", hero.StatPoint(), " ",
              hero.SkillPoint(), "\nbag", List(hero.NonEquipItems()), "\nwears", List(hero.EquipItems()), "\nholds ",
              hero.EquipWeapons()->rightHand->dataId, " ", hero.EquipWeapons()->rightHand->level, "\nquests");
      for (const CharacterQuestPtr& each : hero.Quests().Items())
        all += Str(" ", each->GetQuest()->Id(), each->isComplete ? " done" : " open");
      all += "\nhas learned";
      for (const CharacterAttributePtr& each : hero.Attributes().Items()) all += Str(" ", each->amount);
      for (const CharacterSkillPtr& each : hero.Skills().Items()) all += Str(" ", each->level);
      IServerStorageHandlers& storages = *GameInstance::ServerStorageHandlers();
      all += "\ncellar" + List(storages.GetStorageItems({StorageType::Player, hero.Id()}));
      for (const BuildingEntity* each : GameInstance::ServerBuildingHandlers()->GetBuildings())
        all += Str("\n", each->Title(), " of ", each->CreatorName(),
                   List(storages.GetStorageItems({StorageType::Building, each->Id()})));
      return all + Str("\nsleeps at ", hero.RespawnMapName(), " ", hero.RespawnPosition().x);
    });
  }

  // Their party and guild, as Maud's program knows them.
  std::string Groups() {
    return maud->Run([] {
      const PartyData* party = GameInstance::JoinedParty().get();
      const GuildData* guild = GameInstance::JoinedGuild().get();
      return Str(party ? party->CountMember() : 0, " in the party, ", guild ? guild->CountMember() : 0, " in ",
                 guild ? guild->guildName : "no guild");
    });
  }

  // ---- what Maud does, in this order
  void KillsSlimesForNan();
  void Improves();
  void BuysAtTheSmiths();
  void ChoosesARewardAndABed();
  void BreaksAStoneAndRefinesHerSword();
  void BuildsAChestAndFillsIt();
  void RidesAHorse();
  void SellsPotionsToAFriend();
  void FoundsAPartyAndAGuild();
  void DiesAndWakesInHerBed();
  void TravelsThereAndBack();
  void ComesBackOnAnotherDay();

  Player *host = nullptr, *maud = nullptr;
  const BaseNpcDialog* said = nullptr;  // the dialog that Maud's program shows
  bool mayChoose = false;               // her program offers a choice of rewards
};

constexpr Vector3 AT_NAN{4, 0, 6.5f}, AT_BRAM{-6.5f, 0, 3};

// ---------------------------------------------------------------- Maud's story, a chapter each

void WholeWay::KillsSlimesForNan() {
  EXPECT_EQ(Str(Me().Level(), " ", Me().Gold()), "1 25");
  ASSERT_TRUE(Do([](Hero& hero) { hero.PointClickMovement(AT_NAN); },
                 [&] { return Distance(Maud().transform->Position(), AT_NAN) < 1; }));
  ASSERT_EQ(Greet("NanWillow", AT_NAN), "NanWelcome");
  EXPECT_EQ(Choose("NanKettle"), "no menu") << "that comes later";
  ASSERT_EQ(Choose("NanSlimes"), "NanSlimes");
  ASSERT_EQ(Choose(NpcDialog::QUEST_ACCEPT_MENU_INDEX), "NanSlimesTip");
  Bring(*maud, {36, 0, -3});
  const auto killed = [&] {
    const CharacterQuest* quest = QuestOf("ASlipperyStart");
    return quest ? quest->CountKillMonster(Data<BaseGameData>("monsters/MeadowSlime").DataId()) : 0;
  };
  ASSERT_TRUE(Strike<BaseMonsterCharacterEntity>("monsters/MeadowSlime", [&] { return maud->Run(killed) >= 5; }));
  ASSERT_EQ(Greet("NanWillow", AT_NAN), "NanWelcome");
  ASSERT_EQ(Choose("NanSlimes"), "NanSlimes");
  ASSERT_EQ(Choose(NpcDialog::QUEST_COMPLETE_MENU_INDEX), "NanSlimesThanks");
  EXPECT_TRUE(IsComplete("ASlipperyStart"));
}

void WholeWay::Improves() {
  EXPECT_GE(Me().Level(), 2);
  EXPECT_TRUE(Ask(*maud, [] {
    return GameInstance::ClientCharacterHandlers()->RequestIncreaseAttributeAmount.Ask(
        {.dataId = Data<Attribute>("attributes/Strength").DataId()});
  }));
  EXPECT_TRUE(Ask(*maud, [] {
    return GameInstance::ClientCharacterHandlers()->RequestIncreaseSkillLevel.Ask(
        {.dataId = Data<BaseSkill>("skills/MightyCleave").DataId()});
  }));
}

void WholeWay::BuysAtTheSmiths() {
  ASSERT_EQ(Greet("NanWillow", AT_NAN), "NanWelcome");
  ASSERT_EQ(Choose("NanKettle"), "NanKettle");
  ASSERT_EQ(Choose(NpcDialog::QUEST_ACCEPT_MENU_INDEX), "NanKettleTip");
  ASSERT_EQ(Greet("Bram", AT_BRAM), "BramKettle");
  ASSERT_EQ(Choose("BramWelcome"), "BramWelcome");
  ASSERT_EQ(Choose("BramShop"), "BramShop");
  constexpr int16_t INGOT = 11;
  EXPECT_TRUE(Do([](Hero& hero) { hero.NpcAction().CallServerBuyNpcItem(INGOT, 1); },
                 [&] { return Count(*maud, "IronIngot") == 1; }));
  ASSERT_EQ(Greet("NanWillow", AT_NAN), "NanWelcome");
  ASSERT_EQ(Choose("NanKettle"), "NanKettle");
  ASSERT_EQ(Choose(NpcDialog::QUEST_COMPLETE_MENU_INDEX), "NanKettleThanks");
}

void WholeWay::ChoosesARewardAndABed() {
  Give("RawMeat", 4);
  ASSERT_EQ(Greet("NanWillow", AT_NAN), "NanWelcome");
  ASSERT_EQ(Choose("NanSupper"), "NanSupper");
  ASSERT_EQ(Choose(NpcDialog::QUEST_ACCEPT_MENU_INDEX), "NanSupperTip");
  ASSERT_EQ(Greet("NanWillow", AT_NAN), "NanWelcome");
  ASSERT_EQ(Choose("NanSupper"), "NanSupper");
  Choose(NpcDialog::QUEST_COMPLETE_MENU_INDEX);
  ASSERT_TRUE(mayChoose);
  EXPECT_TRUE(Do([](Hero& hero) { hero.NpcAction().CallServerSelectQuestRewardItem(1); },
                 [&] { return Said() == "NanSupperThanks"; }));
  EXPECT_EQ(std::pair(Count(*maud, "WayfarerHands"), Count(*maud, "RawMeat")), std::pair(1, 0));
  EXPECT_TRUE(Do(
      [&](Hero& hero) {
        ClientInventoryHandlersExtensions::RequestEquipItem(*GameInstance::ClientInventoryHandlers(), hero,
                                                            PlaceOf("WayfarerHands"));
      },
      [&] { return Me().EquipItems().Count() == 4; }));
  ASSERT_EQ(Greet("NanWillow", AT_NAN), "NanWelcome");
  ASSERT_EQ(Choose("NanBed"), "NanBed");
  ASSERT_EQ(Choose(NpcDialog::CONFIRM_MENU_INDEX), "NanBedReady");
}

void WholeWay::BreaksAStoneAndRefinesHerSword() {
  EXPECT_TRUE(Ask(*maud, [&] {
    return GameInstance::ClientInventoryHandlers()->RequestEquipWeapon.Ask({.nonEquipIndex = PlaceOf("Pickaxe")});
  }));
  Bring(*maud, {36.5f, 0, 11});
  EXPECT_TRUE(Strike<HarvestableEntity>("harvestables/Rock", [&] { return Count(*maud, "Stone") > 0; }));
  ASSERT_EQ(Greet("Bram", AT_BRAM), "BramWelcome");
  ASSERT_EQ(Choose("BramRefine"), "BramRefine");
  Choose(NpcDialog::CONFIRM_MENU_INDEX);
  EXPECT_TRUE(Ask(*maud, [&] {
    return GameInstance::ClientInventoryHandlers()->RequestRefineItem.Ask(
        {.inventoryType = InventoryType::NonEquipItems, .index = PlaceOf("TrainingSword")});
  }));
  EXPECT_TRUE(Ask(*maud, [&] {
    return GameInstance::ClientInventoryHandlers()->RequestEquipWeapon.Ask({.nonEquipIndex = PlaceOf("TrainingSword")});
  }));
  EXPECT_EQ(Maud().EquipWeapons()->rightHand->level, 2);
}

void WholeWay::BuildsAChestAndFillsIt() {
  Give("Wood", 8);
  EXPECT_TRUE(Do(
      [](Hero& hero) {
        hero.CallServerAppendCraftingQueueItem(hero.ObjectId(), Data<ItemCraftFormula>("recipes/BuildChest").DataId(),
                                               1);
      },
      [&] { return Count(*maud, "Chest") == 1; }));
  Bring(*maud, {12, 0, 30});  // one may not build in the village
  BuildingEntity* preview = maud->Run([&] {
    BuildingEntity& made = engine::Instantiate(*Data<BuildingItem>("items/Chest").BuildingEntity(),
                                               {.position = maud->Me()->transform->Position() + Vector3{2, 0.1f, 0}});
    made.SetupAsBuildMode(*maud->Me());
    made.hitSurface = true;
    return &made;
  });
  Seconds(0.2);
  maud->Run([&] {
    EXPECT_TRUE(preview->CanBuild());
    EXPECT_TRUE(maud->Me()->Building().CallServerConstructBuilding(PlaceOf("Chest"), preview->Position(),
                                                                   preview->Rotation(), 0));
    engine::Destroy(*preview->gameObject);
  });
  const auto chest = [&]() -> StorageEntity* {
    return maud->Run([] {
      for (StorageEntity* each : engine::App::Current().scenes.FindAll<StorageEntity>())
        if (each->Identity().IsSpawned()) return each;
      return static_cast<StorageEntity*>(nullptr);
    });
  };
  ASSERT_TRUE(Until([&] { return chest() != nullptr; }));
  const auto store = [&](StorageType type, const std::string& item) {
    EXPECT_TRUE(Until([&] { return maud->Run([&] { return GameInstance::OpenedStorageType() == type; }); }, 3));
    EXPECT_TRUE(Ask(*maud, [&] {
      return GameInstance::ClientStorageHandlers()->RequestMoveItemToStorage.Ask(
          {.storageType = type,
           .storageOwnerId = GameInstance::OpenedStorageOwnerId(),
           .inventoryItemIndex = PlaceOf(item),
           .inventoryItemAmount = 2});
    })) << item;
  };
  maud->Run([&] { EXPECT_TRUE(maud->Me()->CallServerOpenStorage(chest()->ObjectId(), "")); });
  store(StorageType::Building, "Bread");
  ASSERT_EQ(Greet("NanWillow", AT_NAN), "NanWelcome");
  ASSERT_EQ(Choose("NanChest"), "NanChest");
  Choose(NpcDialog::CONFIRM_MENU_INDEX);
  store(StorageType::Player, "Water");
}

void WholeWay::RidesAHorse() {
  Give("HorseWhistle");
  Bring(*maud, {0, 0, 0});
  EXPECT_TRUE(Do([&](Hero& hero) { hero.CallServerUseItem(PlaceOf("HorseWhistle")); },
                 [&] { return Me().PassengingVehicleEntity() != nullptr; }));
  EXPECT_TRUE(Do([](Hero& hero) { hero.PointClickMovement({0, 0, -8}); },
                 [&] { return Distance(Maud().transform->Position(), {0, 0, -8}) < 1.5f; }));
  EXPECT_TRUE(Do([](Hero& hero) { hero.CallServerExitVehicle(); },
                 [&] { return !Me().PassengingVehicleEntity() && !Maud().PassengingVehicleEntity(); }));
}

void WholeWay::SellsPotionsToAFriend() {
  Bring(*maud, {0, 0, 0});
  Bring(*host, {1, 0, 1});
  const int potions = Count(*maud, "RedPotion"), friends = Count(*host, "RedPotion"), gold = Maud().Gold();
  const auto deal = [&](Player& player, const auto& work) {
    player.Run([&] { EXPECT_TRUE(work(player.Me()->Dealing())); });
    Seconds(0.3);
  };
  using Table = PlayerCharacterDealingComponent;
  deal(*maud, [&](Table& table) { return table.CallServerSendDealingRequest(host->Me()->ObjectId()); });
  deal(*host, [](Table& table) { return table.CallServerAcceptDealingRequest(); });
  deal(*maud, [&](Table& table) { return table.CallServerSetDealingItem(PlaceOf("RedPotion"), 2); });
  deal(*host, [](Table& table) { return table.CallServerSetDealingGold(10); });
  for (Player* each : {maud, host}) deal(*each, [](Table& table) { return table.CallServerLockDealing(); });
  for (Player* each : {maud, host}) deal(*each, [](Table& table) { return table.CallServerConfirmDealing(); });
  EXPECT_EQ(Count(*maud, "RedPotion"), potions - 2);
  EXPECT_EQ(Count(*host, "RedPotion"), friends + 2);
  EXPECT_EQ(Me().Gold(), gold + 10);
}

void WholeWay::FoundsAPartyAndAGuild() {
  Say("/gold 2000");
  EXPECT_TRUE(
      Ask(*maud, [] { return GameInstance::ClientPartyHandlers()->RequestCreateParty.Ask({.shareExp = true}); }));
  EXPECT_TRUE(
      Ask(*maud, [] { return GameInstance::ClientGuildHandlers()->RequestCreateGuild.Ask({.guildName = "Spoons"}); }));
  EXPECT_TRUE(Ask(*maud, [] {
    return GameInstance::ClientPartyHandlers()->RequestSendPartyInvitation.Ask({.inviteeId = ids["Rowan"]});
  }));
  EXPECT_TRUE(Ask(*host, [&] {
    return GameInstance::ClientPartyHandlers()->RequestAcceptPartyInvitation.Ask({.partyId = Maud().PartyId()});
  }));
  EXPECT_TRUE(Ask(*maud, [] {
    return GameInstance::ClientGuildHandlers()->RequestSendGuildInvitation.Ask({.inviteeId = ids["Rowan"]});
  }));
  EXPECT_TRUE(Ask(*host, [&] {
    return GameInstance::ClientGuildHandlers()->RequestAcceptGuildInvitation.Ask({.guildId = Maud().GuildId()});
  }));
  EXPECT_TRUE(Until([&] { return Groups() == "2 in the party, 2 in Spoons"; }, 2)) << Groups();
}

void WholeWay::DiesAndWakesInHerBed() {
  Say("/suicide");
  ASSERT_TRUE(Until([&] { return Me().IsDead(); }, 2));
  EXPECT_TRUE(Ask(*maud, [] { return GameInstance::ClientCharacterHandlers()->RequestRespawn.Ask(); }));
  EXPECT_TRUE(Until([&] { return !Me().IsDead() && Distance(Me().transform->Position(), {4, 0, 6}) < 1; }, 3));
}

void WholeWay::TravelsThereAndBack() {
  const std::string hers = Belongings();
  for (const auto& [map, portal] : {std::pair("Lanternfen", Vector3{2, 0, -36}), {"Willowmere", {0, 0, -56}}}) {
    host->Run([&] { host->Me()->Teleport(portal, {}); });
    const auto arrived = [&](Player& player) {
      return player.Run([&] { return BaseGameNetworkManager::CurrentMapInfo()->Id() == map; }) && player.Me();
    };
    ASSERT_TRUE(Until([&] {
      return arrived(*host) && arrived(*maud) && host->manager->Find<Hero>(maud->Me()->ObjectId());
    })) << map;
  }
  Seconds(0.5);
  EXPECT_EQ(Belongings(), hers);
  for (Player* each : {host, maud})
    EXPECT_LT(each->Me()->transform->Position().y, 0.5f) << "nobody stands on a friend's head";
}

// First as the host plays on, then with both programs started anew.
void WholeWay::ComesBackOnAnotherDay() {
  const std::string hers = Belongings();
  const Vector3 place = Maud().transform->Position();
  maud->Run([&] { maud->manager->StopClient(); });
  EXPECT_TRUE(Until([&] { return host->manager->Players().size() == 1; }));
  players.pop_back();
  ASSERT_NO_FATAL_FAILURE(ComeIn());
  EXPECT_EQ(Belongings(), hers);
  EXPECT_LT(Distance(Maud().transform->Position(), place), 0.5f);
  EXPECT_TRUE(Until([&] { return Groups() == "2 in the party, 2 in Spoons"; }, 2)) << Groups();
  maud->Run([&] { maud->manager->StopClient(); });
  host->Run([&] { host->manager->StopHost(); });
  players.clear();
  if (const char* kept = std::getenv("KALVORA_KEEP")) {
    std::filesystem::copy(folder.path, kept, std::filesystem::copy_options::recursive);
    ASSERT_TRUE(engine::ReplaceFile(std::filesystem::path(kept) / "Belongings.txt", hers));
  }
  ASSERT_NO_FATAL_FAILURE(Begin());
  EXPECT_EQ(Belongings(), hers);
}

}  // namespace

TEST_F(WholeWay, IsPlayedFromTheFirstTalkToTheReturn) {
  ASSERT_NO_FATAL_FAILURE(KillsSlimesForNan());
  ASSERT_NO_FATAL_FAILURE(Improves());
  ASSERT_NO_FATAL_FAILURE(BuysAtTheSmiths());
  ASSERT_NO_FATAL_FAILURE(ChoosesARewardAndABed());
  ASSERT_NO_FATAL_FAILURE(BreaksAStoneAndRefinesHerSword());
  ASSERT_NO_FATAL_FAILURE(BuildsAChestAndFillsIt());
  ASSERT_NO_FATAL_FAILURE(RidesAHorse());
  ASSERT_NO_FATAL_FAILURE(SellsPotionsToAFriend());
  ASSERT_NO_FATAL_FAILURE(FoundsAPartyAndAGuild());
  ASSERT_NO_FATAL_FAILURE(DiesAndWakesInHerBed());
  ASSERT_NO_FATAL_FAILURE(TravelsThereAndBack());
  ASSERT_NO_FATAL_FAILURE(ComesBackOnAnotherDay());
}

TEST_F(WholeWay, GoesOnWithTheGamesOfEarlierVersions) {
  for (const auto& version : std::filesystem::directory_iterator("tests/saves")) {
    if (!version.is_directory()) continue;
    SCOPED_TRACE(version.path());
    players.clear();
    std::filesystem::remove_all(folder.path);
    std::filesystem::copy(version.path(), folder.path, std::filesystem::copy_options::recursive);
    ASSERT_NO_FATAL_FAILURE(Begin());
    EXPECT_EQ(Belongings(), engine::ReadFile(version.path() / "Belongings.txt").value());
  }
}
