// What the running program knows of its game: every piece of designer data and every template by its number. Reached
// through GameInstance; it is there before any instance is.
#pragma once

#include "core/Names.h"
#include "core/Placements.h"

namespace Kalvora {

struct GameTables {
  template <class T>
  using ById = OrderedMap<int32_t, T*>;  // by DataId, in the order first added
  template <class T>
  using ByHash = OrderedMap<int32_t, Ref<T>>;  // templates, by their EntityId

  ById<Attribute> attributes;
  ById<Currency> currencies;
  ById<BaseItem> items;
  OrderedMap<int32_t, ById<BaseItem>> itemsByAmmoType;
  ById<ItemCraftFormula> itemCraftFormulas;
  ById<Harvestable> harvestables;
  ById<BaseCharacter> characters;  // classes and monsters alike
  ById<PlayerCharacter> playerCharacters;
  ById<MonsterCharacter> monsterCharacters;
  ById<ArmorType> armorTypes;
  ById<WeaponType> weaponTypes;
  ById<AmmoType> ammoTypes;
  ById<BaseSkill> skills;
  ById<BaseNpcDialog> npcDialogs;
  ById<Quest> quests;
  ById<GuildSkill> guildSkills;
  ById<GuildIcon> guildIcons;
  ById<StatusEffect> statusEffects;
  ById<DamageElement> damageElements;
  ById<EquipmentSet> equipmentSets;
  ById<Faction> factions;
  ByHash<BuildingEntity> buildingEntities;
  ByHash<BaseCharacterEntity> characterEntities;
  ByHash<BasePlayerCharacterEntity> playerCharacterEntities;
  ByHash<BaseMonsterCharacterEntity> monsterCharacterEntities;
  ByHash<ItemDropEntity> itemDropEntities;
  ByHash<HarvestableEntity> harvestableEntities;
  ByHash<VehicleEntity> vehicleEntities;
  ByHash<WarpPortalEntity> warpPortalEntities;
  ByHash<NpcEntity> npcEntities;
  OrderedMap<std::string, std::vector<WarpPortal>> mapWarpPortals;  // by map id, as are the next two
  OrderedMap<std::string, std::vector<Npc>> mapNpcs;
  OrderedMap<std::string, BaseMapInfo*> mapInfos;
  std::vector<Ref<IPoolDescriptor>> poolingObjectPrefabs;  // each once
  int32_t generatingModelId = 0;                           // the last number given to a template's model

  ById<CashShopItem> cashShopItems;  // survives ClearData
};

}  // namespace Kalvora
