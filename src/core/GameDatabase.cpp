#include "core/GameDatabase.h"

#include <algorithm>

#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "engine/object/Hooks.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/GuildSkill.h"
#include "gamedata/Harvestable.h"
#include "gamedata/ItemCraft.h"
#include "gamedata/MapInfo.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/Quest.h"
#include "gamedata/StatusEffect.h"
#include "world/objects/VehicleEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<GameDatabase, ResourcesFolderGameDatabase> registered;

void GameDatabase::Describe(ClassBuilder<GameDatabase>& database) {
  database.Fields<
      &GameDatabase::playerCharacterEntities, &GameDatabase::monsterCharacterEntities, &GameDatabase::vehicleEntities,
      &GameDatabase::attributes, &GameDatabase::currencies, &GameDatabase::damageElements, &GameDatabase::items,
      &GameDatabase::itemCraftFormulas, &GameDatabase::armorTypes, &GameDatabase::weaponTypes, &GameDatabase::ammoTypes,
      &GameDatabase::skills, &GameDatabase::guildSkills, &GameDatabase::guildIcons, &GameDatabase::statusEffects,
      &GameDatabase::playerCharacters, &GameDatabase::monsterCharacters, &GameDatabase::harvestables,
      &GameDatabase::mapInfos, &GameDatabase::quests, &GameDatabase::factions>();
}

void BaseGameDatabase::LoadData(GameInstance& gameInstance) { LoadThenTell(&gameInstance).Forget(); }

engine::Task<> BaseGameDatabase::LoadThenTell(Ref<GameInstance> gameInstance) {
  co_await LoadDataImplement(gameInstance);
  if (gameInstance) gameInstance->LoadedGameData();
}

// ---------------------------------------------------------------- lists filled by hand

// A list under the name of what its entries derive from.
template <class Base, class Entry>
static std::vector<Base> As(const std::vector<Entry>& list) {
  return {list.begin(), list.end()};
}

// The order decides which one stays when two share an id: what an entry refers to is registered with it.
static void AddTemplates(const GameDatabase& database) {
  GameInstance::AddCharacterEntities(As<Ref<BaseCharacterEntity>>(database.playerCharacterEntities));
  GameInstance::AddCharacterEntities(As<Ref<BaseCharacterEntity>>(database.monsterCharacterEntities));
  GameInstance::AddVehicleEntities(database.vehicleEntities);
}
static void AddData(const GameDatabase& database) {
  GameInstance::AddAttributes(database.attributes);
  GameInstance::AddCurrencies(database.currencies);
  GameInstance::AddDamageElements(database.damageElements);
  GameInstance::AddItems(database.items);
  GameInstance::AddItemCraftFormulas(0, database.itemCraftFormulas);
  GameInstance::AddArmorTypes(database.armorTypes);
  GameInstance::AddWeaponTypes(database.weaponTypes);
  GameInstance::AddAmmoTypes(database.ammoTypes);
  GameInstance::AddSkills(database.skills);
  GameInstance::AddGuildSkills(database.guildSkills);
  GameInstance::AddGuildIcons(database.guildIcons);
  GameInstance::AddStatusEffects(database.statusEffects);
  GameInstance::AddCharacters(As<BaseCharacter*>(database.playerCharacters));
  GameInstance::AddCharacters(As<BaseCharacter*>(database.monsterCharacters));
  GameInstance::AddHarvestables(database.harvestables);
  GameInstance::AddMapInfos(database.mapInfos);
  GameInstance::AddQuests(database.quests);
  GameInstance::AddFactions(database.factions);
}

engine::Task<> GameDatabase::LoadDataImplement(Ref<GameInstance> gameInstance) {
  AddTemplates(*this);
  AddData(*this);
  engine::RunHooks(*this, "LoadDataImplement", *gameInstance);
  co_await engine::NextFrame();
}

// Everything of one kind that is registered by now, by id.
template <class T>
static void TakeSorted(std::vector<T*>& list, const OrderedMap<int32_t, T*>& table) {
  list.clear();
  for (const auto& [dataId, data] : table) list.push_back(data);
  std::ranges::sort(list, [](const T* a, const T* b) { return a->CompareTo(*b) < 0; });
}

void GameDatabase::LoadReferredData() {
  GameInstance::ClearData();
  AddData(*this);
  AddTemplates(*this);

  TakeSorted(attributes, GameInstance::Attributes());
  TakeSorted(currencies, GameInstance::Currencies());
  TakeSorted(damageElements, GameInstance::DamageElements());
  TakeSorted(armorTypes, GameInstance::ArmorTypes());
  TakeSorted(weaponTypes, GameInstance::WeaponTypes());
  TakeSorted(ammoTypes, GameInstance::AmmoTypes());
  TakeSorted(items, GameInstance::Items());
  TakeSorted(itemCraftFormulas, GameInstance::ItemCraftFormulas());
  TakeSorted(skills, GameInstance::Skills());
  TakeSorted(guildSkills, GameInstance::GuildSkills());
  TakeSorted(guildIcons, GameInstance::GuildIcons());
  TakeSorted(statusEffects, GameInstance::StatusEffects());
  TakeSorted(playerCharacters, GameInstance::PlayerCharacters());
  TakeSorted(monsterCharacters, GameInstance::MonsterCharacters());
  TakeSorted(harvestables, GameInstance::Harvestables());
  TakeSorted(quests, GameInstance::Quests());
  mapInfos.clear();
  for (const auto& [id, map] : GameInstance::MapInfos()) mapInfos.push_back(map);
  factions.clear();
  for (const auto& [dataId, faction] : GameInstance::Factions()) factions.push_back(faction);
  engine::RunHooks(*this, "LoadReferredData");
}

// ---------------------------------------------------------------- whatever stands in assets/

// Kinds that aren't asked for here are registered with what refers to them.
engine::Task<> ResourcesFolderGameDatabase::LoadDataImplement(Ref<GameInstance> gameInstance) {
  engine::Assets& assets = engine::App::Current().assets;
  for (NpcDialogGraph* graph : assets.LoadAll<NpcDialogGraph>())
    graph->GetDialogs();  // names them, before any is stored
  GameInstance::AddAttributes(assets.LoadAll<Attribute>());
  GameInstance::AddItems(assets.LoadAll<BaseItem>());
  GameInstance::AddItemCraftFormulas(0, assets.LoadAll<ItemCraftFormula>());
  GameInstance::AddSkills(assets.LoadAll<BaseSkill>());
  GameInstance::AddNpcDialogs(assets.LoadAll<BaseNpcDialog>());
  GameInstance::AddQuests(assets.LoadAll<Quest>());
  GameInstance::AddGuildSkills(assets.LoadAll<GuildSkill>());
  GameInstance::AddGuildIcons(assets.LoadAll<GuildIcon>());
  GameInstance::AddStatusEffects(assets.LoadAll<StatusEffect>());
  GameInstance::AddCharacters(As<BaseCharacter*>(assets.LoadAll<PlayerCharacter>()));
  GameInstance::AddCharacters(As<BaseCharacter*>(assets.LoadAll<MonsterCharacter>()));
  GameInstance::AddMapInfos(assets.LoadAll<BaseMapInfo>());
  GameInstance::AddFactions(assets.LoadAll<Faction>());
  GameInstance::AddCharacterEntities(As<Ref<BaseCharacterEntity>>(assets.LoadAll<BaseCharacterEntity>()));
  GameInstance::AddVehicleEntities(As<Ref<VehicleEntity>>(assets.LoadAll<VehicleEntity>()));
  engine::RunHooks(*this, "LoadDataImplement", *gameInstance);
  co_await engine::NextFrame();
}

}  // namespace Kalvora
