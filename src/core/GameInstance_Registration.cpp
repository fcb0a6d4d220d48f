#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "core/PoolDescriptor.h"
#include "engine/base/Log.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/CashShop.h"
#include "gamedata/EquipmentItems.h"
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
#include "presentation/models/EquipmentEntity.h"
#include "presentation/models/GameEntityModel.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/HarvestableEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/VehicleEntity.h"
#include "world/objects/WarpPortalEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// ---------------------------------------------------------------- one of anything

// Two files with one name, such as a kept copy. What the program makes has no path.
static void TellOfNamesake(const engine::Asset& stored, const engine::Asset& other) {
  if (stored.Path().empty() || other.Path().empty() || stored.Path() == other.Path()) return;
  engine::LogError("GameInstance", engine::Str(other.Path(), " is left out: ", stored.Path(),
                                               " has the same name. Rename one of the files."));
}

// Stores before it follows the references, so that data may refer to each other in circles.
template <class T>
static bool AddGameData(OrderedMap<int32_t, T*>& table, T* data) {
  if (!data) return false;
  const int32_t dataId = data->DataId();
  if (T* const* stored = table.Find(dataId)) {
    if ((*stored)->Id() != data->Id())
      engine::LogError("GameInstance", engine::Str("The ids \"", (*stored)->Id(), "\" and \"", data->Id(),
                                                   "\" have the same number; the second one is left out. Rename one."));
    else TellOfNamesake(**stored, *data);
    return true;
  }
  data->Validate();
  table[dataId] = data;
  data->PrepareRelatesData();
  return true;
}

template <class T>
static void AddManyGameData(OrderedMap<int32_t, T*>& table, const std::vector<T*>& list) {
  for (T* data : list) AddGameData(table, data);
}

// An entity placed in a scene only has its references registered: the tables hold templates.
template <class T>
static bool AddGameEntity(OrderedMap<int32_t, Ref<T>>& table, const Ref<T>& entity) {
  if (!entity) return false;
  if (!entity->gameObject->IsTemplate()) return entity->PrepareRelatesData(), true;
  if (!table.TryAdd(entity->EntityId(), entity)) return true;
  entity->PrepareRelatesData();
  for (GameEntityModel* model : entity->gameObject->Root().template GetComponentsInChildren<GameEntityModel>(true))
    model->AssignId();
  return true;
}

template <class T>
static void AddManyGameEntity(OrderedMap<int32_t, Ref<T>>& table, const std::vector<Ref<T>>& list) {
  for (const Ref<T>& entity : list) AddGameEntity(table, entity);
}

// ---------------------------------------------------------------- data

void GameInstance::AddAttributes(const std::vector<Attribute*>& list) { AddManyGameData(Attributes(), list); }
void GameInstance::AddCurrencies(const std::vector<Currency*>& list) { AddManyGameData(Currencies(), list); }
void GameInstance::AddItems(const std::vector<BaseItem*>& list) { AddManyGameData(Items(), list); }
void GameInstance::AddHarvestables(const std::vector<Harvestable*>& list) { AddManyGameData(Harvestables(), list); }
void GameInstance::AddArmorTypes(const std::vector<ArmorType*>& list) { AddManyGameData(ArmorTypes(), list); }
void GameInstance::AddWeaponTypes(const std::vector<WeaponType*>& list) { AddManyGameData(WeaponTypes(), list); }
void GameInstance::AddAmmoTypes(const std::vector<AmmoType*>& list) { AddManyGameData(AmmoTypes(), list); }
void GameInstance::AddSkills(const std::vector<BaseSkill*>& list) { AddManyGameData(Skills(), list); }
void GameInstance::AddNpcDialogs(const std::vector<BaseNpcDialog*>& list) { AddManyGameData(NpcDialogs(), list); }
void GameInstance::AddQuests(const std::vector<Quest*>& list) { AddManyGameData(Quests(), list); }
void GameInstance::AddGuildSkills(const std::vector<GuildSkill*>& list) { AddManyGameData(GuildSkills(), list); }
void GameInstance::AddGuildIcons(const std::vector<GuildIcon*>& list) { AddManyGameData(GuildIcons(), list); }
void GameInstance::AddStatusEffects(const std::vector<StatusEffect*>& list) { AddManyGameData(StatusEffects(), list); }
void GameInstance::AddDamageElements(const std::vector<DamageElement*>& list) {
  AddManyGameData(DamageElements(), list);
}
void GameInstance::AddEquipmentSets(const std::vector<EquipmentSet*>& list) { AddManyGameData(EquipmentSets(), list); }
void GameInstance::AddFactions(const std::vector<Faction*>& list) { AddManyGameData(Factions(), list); }

void GameInstance::AddCashShopItems(const std::vector<CashShopItem*>& list) { AddManyGameData(CashShopItems(), list); }

void GameInstance::AddItemCraftFormulas(int32_t sourceId, const std::vector<ItemCraftFormula*>& list) {
  for (ItemCraftFormula* formula : list)
    if (formula) formula->sourceIds.insert(sourceId);
  AddManyGameData(ItemCraftFormulas(), list);
}

void GameInstance::AddCharacters(const std::vector<BaseCharacter*>& list) {
  for (BaseCharacter* character : list) {
    if (!AddGameData(Characters(), character)) continue;
    if (auto* player = engine::Cast<PlayerCharacter>(character)) AddGameData(PlayerCharacters(), player);
    else if (auto* monster = engine::Cast<MonsterCharacter>(character)) AddGameData(MonsterCharacters(), monster);
  }
}

// ---------------------------------------------------------------- maps

void GameInstance::AddMapInfos(const std::vector<BaseMapInfo*>& list) {
  for (BaseMapInfo* map : list) {
    if (!map) continue;
    if (const auto* stored = MapInfos().Find(map->Id())) {
      TellOfNamesake(**stored, *map);
      continue;
    }
    if (!map->IsSceneSet()) {
      engine::LogError("GameInstance", engine::Str("The map ", map->Id(), " is left out: it has no scene."));
      continue;
    }
    map->Validate();
    MapInfos()[map->Id()] = map;
    map->PrepareRelatesData();
  }
}

void GameInstance::AddMapWarpPortals(const std::vector<WarpPortals>& list) {
  for (const WarpPortals& entry : list) {
    if (!entry.mapInfo) continue;
    std::vector<WarpPortal>& ofMap = MapWarpPortals()[entry.mapInfo->Id()];
    ofMap.insert(ofMap.end(), entry.warpPortals.begin(), entry.warpPortals.end());
    for (const WarpPortal& portal : entry.warpPortals) AddGameEntity(WarpPortalEntities(), portal.entityPrefab);
  }
}

void GameInstance::AddMapNpcs(const std::vector<Npcs>& list) {
  for (const Npcs& entry : list) {
    if (!entry.mapInfo) continue;
    std::vector<Npc>& ofMap = MapNpcs()[entry.mapInfo->Id()];
    ofMap.insert(ofMap.end(), entry.npcs.begin(), entry.npcs.end());
    for (const Npc& npc : entry.npcs) {
      AddGameEntity(NpcEntities(), npc.entityPrefab);
      // The graph gives its dialogs their names, and so their numbers, before any is stored.
      const auto dialogs = npc.graph ? npc.graph->GetDialogs() : std::vector<BaseNpcDialog*>();
      AddNpcDialogs({npc.startDialog});
      AddNpcDialogs(dialogs);
    }
  }
}

std::vector<std::string> GameInstance::GetGameMapIds() {
  std::vector<std::string> ids;
  for (const auto& [id, map] : MapInfos())
    if (map && !id.empty()) ids.push_back(id);
  return ids;
}

// ---------------------------------------------------------------- templates

void GameInstance::AddCharacterEntities(const std::vector<Ref<BaseCharacterEntity>>& list) {
  for (const Ref<BaseCharacterEntity>& entity : list) {
    if (!entity) continue;
    if (entity->gameObject->IsTemplate()) CharacterEntities().TryAdd(entity->EntityId(), entity);
    if (auto* player = engine::Cast<BasePlayerCharacterEntity>(entity.Get()))
      AddGameEntity(PlayerCharacterEntities(), Ref<BasePlayerCharacterEntity>(player));
    else if (auto* monster = engine::Cast<BaseMonsterCharacterEntity>(entity.Get()))
      AddGameEntity(MonsterCharacterEntities(), Ref<BaseMonsterCharacterEntity>(monster));
  }
}

void GameInstance::AddItemDropEntities(const std::vector<Ref<ItemDropEntity>>& list) {
  AddManyGameEntity(ItemDropEntities(), list);
}
void GameInstance::AddHarvestableEntities(const std::vector<Ref<HarvestableEntity>>& list) {
  AddManyGameEntity(HarvestableEntities(), list);
}
void GameInstance::AddVehicleEntities(const std::vector<Ref<VehicleEntity>>& list) {
  AddManyGameEntity(VehicleEntities(), list);
}
void GameInstance::AddBuildingEntities(const std::vector<Ref<BuildingEntity>>& list) {
  AddManyGameEntity(BuildingEntities(), list);
}
void GameInstance::AddWarpPortalEntities(const std::vector<Ref<WarpPortalEntity>>& list) {
  AddManyGameEntity(WarpPortalEntities(), list);
}
void GameInstance::AddNpcEntities(const std::vector<Ref<NpcEntity>>& list) { AddManyGameEntity(NpcEntities(), list); }

// ---------------------------------------------------------------- what is pooled

void GameInstance::AddPoolingObjects(const std::vector<Ref<IPoolDescriptor>>& list) {
  std::vector<Ref<IPoolDescriptor>>& known = PoolingObjectPrefabs();
  for (const Ref<IPoolDescriptor>& descriptor : list)
    if (descriptor && std::ranges::find(known, descriptor) == known.end()) known.push_back(descriptor);
}
void GameInstance::AddPoolingObjects(const std::vector<IPoolDescriptorCollection*>& list) {
  for (const IPoolDescriptorCollection* collection : list)
    if (collection) AddPoolingObjects(collection->PoolDescriptors());
}
void GameInstance::AddPoolingWeaponLaunchEffects(const std::vector<EquipmentModel>& models) {
  for (const EquipmentModel& model : models)
    if (model.model) AddPoolingObjects(std::vector{model.model->GetComponent<IPoolDescriptorCollection>()});
}
void GameInstance::MigrateEquipmentEntities(const std::vector<EquipmentModel>& models) {
  for (const EquipmentModel& model : models)
    if (EquipmentEntity* entity = model.model ? model.model->GetComponent<EquipmentEntity>() : nullptr)
      entity->MigrateMaterials();
}

void GameInstance::ClearData() {
  auto offers = std::move(CashShopItems());
  Tables() = {};
  CashShopItems() = std::move(offers);
}

}  // namespace Kalvora
