// The files of saved games: everything is read back, also from older versions, and damaged files do no harm.
#include "character/CharacterSummon.h"
#include "character/PlayerCharacterDataExtension.h"
#include "engine/base/Log.h"
#include "engine/data/Wire.h"
#include "engine/object/Hooks.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/SaveData.h"
#include "inventory/SerializationSurrogates.h"
#include "tests/kit/TestApp.h"

using namespace Kalvora;
using namespace Kalvora::PlayerCharacterDataExtension;
using engine::SaveRecord;

namespace {

CharacterItemPtr MakeItem(int32_t dataId, int16_t amount) {
  auto item = std::make_shared<CharacterItem>();
  item->id = engine::Str("item", dataId);
  item->dataId = dataId;
  item->level = 2;
  item->amount = amount;
  item->equipSlotIndex = 1;
  item->durability = 0.5f;
  item->exp = 9;
  item->lockRemainsDuration = 1.5f;
  item->expireTime = 1LL << 40;
  item->randomSeed = -7;
  item->ammo = 12;
  item->sockets = {4, 0};
  return item;
}

void Fill(PlayerCharacterData& hero) {
  hero.SetId("hero");
  hero.SetDataId(11);
  hero.SetEntityId(-12);
  hero.SetFactionId(13);
  hero.SetCharacterName("Élodie");
  hero.SetLevel(7);
  hero.SetExp(1000);
  hero.SetCurrentHp(50);
  hero.SetEquipWeaponSet(1);
  auto weapons = std::make_shared<EquipWeapons>();
  weapons->leftHand = MakeItem(3, 1);
  hero.SetEquipWeapons(weapons);
  hero.Attributes().Add(CharacterAttribute::Create(21, 5));
  hero.Skills().Add(CharacterSkill::Create(22, 3));
  hero.SkillUsages().Add(CharacterSkillUsage::Create(SkillUsageType::GuildSkill, 23));
  hero.Buffs().Add(CharacterBuff::Create(BuffType::PotionBuff, 24, 2));
  hero.EquipItems().Add(MakeItem(1, 1));
  hero.NonEquipItems().Add(MakeItem(2, 99));
  hero.NonEquipItems().Add(nullptr);
  hero.Summons().Add(CharacterSummon::Create(SummonType::Custom, 25));
  hero.SetStatPoint(1.5f);
  hero.SetGold(77);
  hero.SetUserCash(5);
  hero.SetCurrentMapName("Town");
  hero.SetCurrentPosition({1, 2, 3});
  hero.SetLastDeadTime(123);
  auto hotkey = std::make_shared<CharacterHotkey>();
  hotkey->hotkeyId = "1";
  hotkey->type = HotkeyType::Item;
  hotkey->relateId = "item2";
  hero.Hotkeys().Add(hotkey);
  auto quest = std::make_shared<CharacterQuest>();
  quest->dataId = 26;
  quest->isTracking = true;
  quest->killedMonsters = {{31, 4}};
  quest->completedTasks = {1, 2};
  hero.Quests().Add(quest);
  hero.Currencies().Add(CharacterCurrency::Create(27, -10));
}

std::vector<uint8_t> OnTheWire(const PlayerCharacterData& character) {
  ByteWriter writer;
  SerializeCharacterData(character, writer);
  return writer.Take();
}

// Changes members of a record; no value removes one.
std::shared_ptr<SaveRecord> Change(
    const SaveRecord& record, const std::vector<std::pair<std::string, std::optional<engine::SaveValue>>>& changes) {
  auto changed = std::make_shared<SaveRecord>(record.TypeName());
  for (const auto& [name, value] : changes)
    if (value) changed->Add(name, *value);
  for (const auto& [name, value] : record.Members())
    if (std::ranges::find(changes, name, [](const auto& change) { return change.first; }) == changes.end())
      changed->Add(name, value);
  return changed;
}

std::shared_ptr<SaveRecord> SavedHero() {
  PlayerCharacterData hero;
  Fill(hero);
  return ToSaveRecord(hero);
}

}  // namespace

TEST(SaveFiles, ACharacterComesBackWhole) {
  TestApp app;
  PlayerCharacterData hero, back;
  Fill(hero);
  SavePersistentCharacterData(hero);
  ASSERT_TRUE(LoadPersistentCharacterDataById(back, "hero"));
  EXPECT_EQ(back.LastUpdate(), app.time.UnixSeconds());
  hero.SetLastUpdate(back.LastUpdate());
  // Items without an id got one.
  ASSERT_EQ(back.NonEquipItems().Count(), 2);
  EXPECT_EQ(back.NonEquipItems()[1]->id.size(), 12u);
  hero.NonEquipItems().Set(1, back.NonEquipItems()[1]);
  ASSERT_EQ(back.SelectableWeaponSets().Count(), 2);
  hero.SelectableWeaponSets().Set(0, back.SelectableWeaponSets()[0]);
  EXPECT_EQ(back.EquipWeapons()->leftHand->id, "item3");
  hero.SetEquipWeapons(back.EquipWeapons());
  EXPECT_EQ(OnTheWire(back), OnTheWire(hero));
  // An unknown item is kept, too.
  CharacterItem sent;
  engine::ByteWriter wire;
  back.NonEquipItems()[0]->Serialize(wire);
  engine::ByteReader reader(wire.Bytes());
  sent.Deserialize(reader);
  for (const CharacterItem& potion : {*back.NonEquipItems()[0], sent})
    EXPECT_EQ(std::tie(potion.durability, potion.exp, potion.randomSeed, potion.ammo, potion.sockets),
              std::make_tuple(0.5f, 9, int16_t{-7}, int16_t{12}, std::vector{4, 0}));
  EXPECT_EQ(back.Summons()[0]->type, SummonType::Custom);
}

TEST(SaveFiles, TheirMembersAreThoseOfEarlierVersions) {
  TestApp app;
  const auto hero = SavedHero();
  EXPECT_EQ(hero->TypeName(), "Kalvora.PlayerCharacterData");
  const auto names = [](const SaveRecord& record) {
    std::string all;
    for (const auto& [name, value] : record.Members()) all += name + " ";
    return all;
  };
  EXPECT_EQ(
      names(*hero),
      "id dataId entityId factionId characterName level exp currentHp currentMp currentStamina currentFood "
      "currentWater "
      "equipWeaponSet selectableWeaponSets_Count selectableWeaponSets_[0] selectableWeaponSets_[1] attributes_Count "
      "attributes_[0] "
      "skills_Count skills_[0] skillUsages_Count skillUsages_[0] buffs_Count buffs_[0] equipItems_Count equipItems_[0] "
      "nonEquipItems_Count nonEquipItems_[0] nonEquipItems_[1] summons_Count summons_[0] statPoint skillPoint gold "
      "userGold "
      "userCash currentMapName currentPosition currentRotation respawnMapName respawnPosition mountDataId lastDeadTime "
      "lastUpdate "
      "hotkeys_Count hotkeys_[0] quests_Count quests_[0] equipWeapons currencies_Count currencies_[0] ");
  EXPECT_EQ(
      names(**hero->Get<std::shared_ptr<SaveRecord>>("equipItems_[0]")),
      "id dataId level amount equipSlotIndex durability exp lockRemainsDuration expireTime randomSeed ammo sockets ");

  StorageSaveData storages;
  storages.storageItems = {{StorageType::Guild, "15", MakeItem(2, 1)}};
  const auto stored = ToSaveRecord(storages);
  EXPECT_EQ(names(**stored->Get<std::shared_ptr<SaveRecord>>("storageItems_[0]")),
            "storageType storageId id dataId level amount durability exp lockRemainsDuration expireTime randomSeed "
            "ammo sockets ");
}

TEST(SaveFiles, OlderFilesAreRead) {
  TestApp app;
  const auto saved = SavedHero();
  const auto item = *saved->Get<std::shared_ptr<SaveRecord>>("nonEquipItems_[0]");
  // An old file: without currencies, with a list as one member, with cash but no gold of the account, and a type
  // without its namespace.
  auto old = std::make_shared<SaveRecord>("PlayerCharacterData");
  for (const auto& [name, value] :
       Change(*saved, {{"currencies_Count", {}},
                       {"userGold", {}},
                       {"nonEquipItems_Count", {}},
                       {"nonEquipItems", engine::SaveRecordList{Change(*item, {{"id", {}}, {"expireTime", {}}})}}})
           ->Members())
    old->Add(name, value);
  PlayerCharacterData hero, again;
  EXPECT_EQ(FromSaveRecord(*old, hero), "");
  EXPECT_EQ(FromSaveRecord(*old, again), "");
  EXPECT_EQ(hero.Currencies().Count(), 0);
  EXPECT_EQ(hero.UserCash(), 0);
  ASSERT_EQ(hero.NonEquipItems().Count(), 1);
  EXPECT_EQ(hero.NonEquipItems()[0]->amount, 99);
  EXPECT_EQ(hero.NonEquipItems()[0]->expireTime, 0);
  EXPECT_NE(hero.NonEquipItems()[0]->id, again.NonEquipItems()[0]->id) << "an item without an id gets a new one";
}

TEST(SaveFiles, WhatCantBeReadChangesNothing) {
  TestApp app;
  const auto saved = SavedHero();
  const struct {
    std::string member;
    std::optional<engine::SaveValue> value;
    std::string problem;
  } cases[] = {
      {"gold", {}, "a Kalvora.PlayerCharacterData lacks its gold"},
      {"gold", std::string("much"), "a Kalvora.PlayerCharacterData lacks its gold"},
      {"skills_Count", 2, "there is no skills_[1] in a Kalvora.PlayerCharacterData"},
      {"skills_[0]", *saved->Find("attributes_[0]"),
       "a Kalvora.CharacterAttribute stands where a Kalvora.CharacterSkill belongs"},
      {"equipWeapons", {}, "a Kalvora.PlayerCharacterData lacks its equipWeapons"},
  };
  for (const auto& each : cases) {
    PlayerCharacterData hero;
    EXPECT_EQ(FromSaveRecord(*Change(*saved, {{each.member, each.value}}), hero), each.problem);
  }
  // Positions and numbers must be finite.
  PlayerCharacterData lost;
  const auto position = std::make_shared<SaveRecord>("Kalvora.Vector3");
  for (const char* axis : {"x", "y", "z"}) position->Add(axis, std::numeric_limits<float>::infinity());
  EXPECT_EQ(FromSaveRecord(*Change(*saved, {{"currentPosition", position}, {"statPoint", std::nanf("")}}), lost), "");
  EXPECT_EQ(lost.CurrentPosition(), Vector3());
  EXPECT_EQ(lost.StatPoint(), 0);
}

TEST(SaveFiles, OneDamagedCharacterHidesNoOther) {
  const TestFolder folder;
  TestApp app({}, {.data = folder.path / "my_storage"});  // the folder's own name must not matter
  const engine::LogCapture log;
  for (const std::string id : {"ann", "bob", "", "../eve"}) {
    PlayerCharacterData hero;
    Fill(hero);
    hero.SetId(id);
    SavePersistentCharacterData(hero);
  }
  WorldSaveData().SavePersistentData("ann", "Town");
  StorageSaveData().SavePersistentData("ann");
  SummonBuffsSaveData().SavePersistentData("ann");
  SaveFiles().Flush();
  EXPECT_FALSE(std::filesystem::exists(folder.path / "eve.sav"));
  engine::ReplaceFile(app.options.data / "bob.sav", "x");
  const auto all = LoadAllPersistentCharacterData();
  ASSERT_EQ(all.size(), 1u);
  EXPECT_EQ(all[0]->Id(), "ann");

  DeletePersistentCharacterData("ann");
  DeletePersistentCharacterData("");
  DeletePersistentCharacterData(nullptr);
  EXPECT_EQ(SaveFiles().Names(),
            (std::vector<std::string>{"ann_storage.sav", "ann_summon_buffs.sav", "ann_world_Town.sav", "bob.sav"}));
}

TEST(SaveFiles, ACharacterFromAFriendIsNoneOfThePlayersOwnFiles) {
  const TestFolder friends, folder;
  {
    TestApp app({}, {.data = friends.path});
    for (const std::string id : {"ann", "ann_storage", "ann_people", "eve"}) {
      PlayerCharacterData hero;
      Fill(hero);
      hero.SetId(id);
      SavePersistentCharacterData(hero);
    }
    SaveFiles().Flush();
  }
  TestApp app({}, {.data = folder.path});
  PlayerCharacterData ann;
  Fill(ann);
  ann.SetId("ann");
  ann.SetGold(5000);
  SavePersistentCharacterData(ann);
  SaveFiles().Flush();
  for (const auto& file : std::filesystem::directory_iterator(friends.path))
    std::filesystem::copy_file(file, folder.path / ("a gift, " + file.path().stem().string().substr(0, 12) + ".sav"));
  std::filesystem::rename(folder.path / "a gift, ann_storage.sav", folder.path / "a hero.sav");
  std::filesystem::rename(folder.path / "a gift, ann_people.sav", folder.path / "another.sav");

  // Both can be played and deleted.
  for (const auto& hero : LoadAllPersistentCharacterData()) {
    if (hero->Id() == "ann") EXPECT_EQ(hero->Gold(), 5000);
    else DeletePersistentCharacterData(hero.get());
    SavePersistentCharacterData(*hero);
  }
  SaveFiles().Flush();
  EXPECT_FALSE(std::filesystem::exists(folder.path / "ann_storage.sav"));
  EXPECT_FALSE(std::filesystem::exists(folder.path / "ann_people.sav"));
  EXPECT_TRUE(std::filesystem::exists(folder.path / "eve.sav")) << "whatever a friend calls the file";
  ASSERT_TRUE(LoadPersistentCharacterDataById(ann, "ann"));
  EXPECT_EQ(ann.Gold(), 5000);
}

TEST(SaveFiles, AddOnsStoreTheirOwn) {
  static const engine::Hook<SerializationSurrogate<PlayerCharacterData>> write(
      "GetObjectData",
      [](SerializationSurrogate<PlayerCharacterData>&, const PlayerCharacterData& hero, SaveRecord& record) {
        if (hero.Id() == "hooked") record.Add("mood", std::string("cheerful"));
      });
  static const engine::Hook<SerializationSurrogate<PlayerCharacterData>> read(
      "SetObjectData",
      [](SerializationSurrogate<PlayerCharacterData>&, PlayerCharacterData& hero, const SaveRecord& record) {
        if (const auto* mood = record.Get<std::string>("mood")) hero.SetCharacterName(*mood);
      });
  TestApp app;
  PlayerCharacterData hero, back;
  hero.SetId("hooked");
  EXPECT_EQ(FromSaveRecord(*ToSaveRecord(hero), back), "");
  EXPECT_EQ(back.CharacterName(), "cheerful");
}

// ---------------------------------------------------------------- buildings

TEST(BuildingRecords, TravelInTheirFixedForm) {
  TestApp app;
  BuildingSaveData wall;
  wall.id = "w";
  wall.entityId = 5;
  wall.isLocked = true;
  wall.rotation = Quaternion::Euler(Vector3{0, 90, 0});
  wall.extraData = "x";
  ByteWriter writer;
  wall.Serialize(writer);
  EXPECT_EQ(writer.Size(), 5u + 4 + 4 + 4 + 4 + 1 + 4 + 12 + 12 + 4 + 4 + 5);
  ByteReader turns(writer.Bytes().subspan(38));
  const Vector3 angles = turns.ReadVector3();
  EXPECT_NEAR(angles.x, 0, 1e-4f);
  EXPECT_NEAR(angles.y, 90, 1e-4f);
  EXPECT_NEAR(angles.z, 0, 1e-4f);

  BuildingSaveData back;
  ByteReader cut(writer.Bytes().first(writer.Size() - 1));
  EXPECT_FALSE(BuildingSaveDataExtension::DeserializeBuildingSaveData(back, cut));
  EXPECT_EQ(back.id, "") << "half a building is none";
  ByteReader whole(writer.Bytes());
  EXPECT_TRUE(BuildingSaveDataExtension::DeserializeBuildingSaveData(back, whole));
  EXPECT_EQ(std::tie(back.id, back.entityId, back.isLocked, back.extraData),
            std::tie(wall.id, wall.entityId, wall.isLocked, wall.extraData));
  EXPECT_GT(std::abs(engine::Dot(back.rotation, wall.rotation)), 0.9999f);
}
