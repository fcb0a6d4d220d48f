// What the running program knows of its game: every piece of designer data and every template by its number, and the
// slots that tie its parts together without knowing each other. Reached through GameInstance; everything is there
// before any instance is.
#pragma once

#include "character/StorageId.h"
#include "core/Names.h"
#include "gamedata/Placements.h"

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

struct GameSlots {
  // Written when a client starts.
  Ref<IClientCashShopHandlers> clientCashShopHandlers;
  Ref<IClientMailHandlers> clientMailHandlers;
  Ref<IClientCharacterHandlers> clientCharacterHandlers;
  Ref<IClientInventoryHandlers> clientInventoryHandlers;
  Ref<IClientStorageHandlers> clientStorageHandlers;
  Ref<IClientPartyHandlers> clientPartyHandlers;
  Ref<IClientGuildHandlers> clientGuildHandlers;
  Ref<IClientFriendHandlers> clientFriendHandlers;
  Ref<IClientBankHandlers> clientBankHandlers;
  Ref<IClientOnlineCharacterHandlers> clientOnlineCharacterHandlers;
  Ref<IClientChatHandlers> clientChatHandlers;
  // Written when a server starts.
  Ref<IServerMailHandlers> serverMailHandlers;
  Ref<IServerUserHandlers> serverUserHandlers;
  Ref<IServerBuildingHandlers> serverBuildingHandlers;
  Ref<IServerGameMessageHandlers> serverGameMessageHandlers;
  Ref<IServerCharacterHandlers> serverCharacterHandlers;
  Ref<IServerStorageHandlers> serverStorageHandlers;
  Ref<IServerPartyHandlers> serverPartyHandlers;
  Ref<IServerGuildHandlers> serverGuildHandlers;
  Ref<IServerChatHandlers> serverChatHandlers;
  // Written by the gameplay windows while they are shown, and by add-ons.
  Ref<IItemUIVisibilityManager> itemUIVisibilityManager;
  Ref<IItemsContainerUIVisibilityManager> itemsContainerUIVisibilityManager;
  Ref<ICustomSummonManager> customSummonManager;

  // The player of this program.
  std::string userId, userToken, selectedCharacterId;
  std::shared_ptr<IPlayerCharacterData> playingRecord;    // before the character stands in the world ...
  Ref<BasePlayerCharacterEntity> playingCharacterEntity;  // ... and then
  std::shared_ptr<PartyData> joinedParty;
  std::shared_ptr<GuildData> joinedGuild;
  StorageType openedStorageType = StorageType::None;
  std::string openedStorageOwnerId;
};

}  // namespace Kalvora
