// The game's one configuration object: it stands in the first scene, holds every setting a designer makes, creates what
// was left out, loads the data and opens the home scene. All other code reaches it through Singleton(), and the data
// through the tables, which belong to the running program.
#pragma once

#include <set>

#include "core/EnhancerRemoval.h"
#include "core/GameSettings.h"
#include "core/GameSlots.h"
#include "core/GameTables.h"
#include "core/References.h"
#include "engine/object/App.h"
#include "engine/object/Component.h"

namespace Kalvora {

class GameInstance : public Described<GameInstance, Component> {
 public:
  GameInstance();
  ~GameInstance() override;
  static void Describe(ClassBuilder<GameInstance>& game);

  DimensionType dimensionType = DimensionType::Dimension3D;
  // Strategies: a default is created for each one left out.
  BaseGameSaveSystem* saveSystem = nullptr;
  BaseGameplayRule* gameplayRule = nullptr;
  BaseDayNightTimeUpdater* dayNightTimeUpdater = nullptr;
  BaseGMCommands* gmCommands = nullptr;
  NetworkSetting* networkSetting = nullptr;
  // Templates.
  Ref<ItemDropEntity> itemDropEntityPrefab;
  Ref<WarpPortalEntity> warpPortalEntityPrefab;
  Ref<ItemsContainerEntity> playerCorpsePrefab;
  Ref<ItemsContainerEntity> monsterCorpsePrefab;
  Ref<BaseUISceneGameplay> uiSceneGameplayPrefab;
  Ref<BaseUISceneGameplay> uiSceneGameplayMobilePrefab;
  Ref<BasePlayerCharacterController> defaultControllerPrefab;
  Ref<ServerCharacter> serverCharacterPrefab;
  std::vector<Ref<GameObject>> owningCharacterObjects;
  std::vector<Ref<GameObject>> owningCharacterMiniMapObjects;
  std::vector<Ref<GameObject>> nonOwningCharacterMiniMapObjects;
  std::vector<Ref<GameObject>> monsterCharacterMiniMapObjects;
  std::vector<Ref<GameObject>> npcMiniMapObjects;
  Ref<UICharacterEntity> owningCharacterUI;
  Ref<UICharacterEntity> nonOwningCharacterUI;
  Ref<UICharacterEntity> monsterCharacterUI;
  Ref<UINpcEntity> npcUI;
  Ref<NpcQuestIndicator> npcQuestIndicator;
  Ref<GameEffect> levelUpEffect;
  std::vector<Ref<GameEffect>> stunEffects;
  std::vector<Ref<GameEffect>> muteEffects;
  std::vector<Ref<GameEffect>> freezeEffects;
  // Data.
  std::vector<int32_t> expTree;  // entry level - 1: what it takes to pass that level
  BaseGameDatabase* gameDatabase = nullptr;
  NpcDatabase* npcDatabase = nullptr;
  WarpPortalDatabase* warpPortalDatabase = nullptr;
  SocialSystemSetting* socialSystemSetting = nullptr;
  BaseItem* defaultWeaponItem = nullptr;          // of a character with empty hands
  DamageElement* defaultDamageElement = nullptr;  // stands in wherever none is given
  std::vector<Ref<GameEffect>> defaultDamageHitEffects;
  // Tags and layers.
  TagReference playerTag{"PlayerTag"};
  TagReference monsterTag{"MonsterTag"};
  TagReference npcTag{"NpcTag"};
  TagReference itemDropTag{"ItemDropTag"};
  TagReference buildingTag{"BuildingTag"};
  TagReference harvestableTag{"HarvestableTag"};
  LayerReference characterLayer{8};
  LayerReference itemDropLayer{9};
  LayerReference buildingLayer{13};
  LayerReference harvestableLayer{14};
  std::vector<LayerReference> ignoreRaycastLayers{LayerReference{11}};
  // Distances, and durations in seconds.
  float itemAppearDuration = 60;
  float itemLootLockDuration = 5;
  bool canPickupItemsWhichDropsByPlayersImmediately = false;
  float dealingRequestDuration = 5;
  float pickUpItemDistance = 1;
  float dropDistance = 1;
  float conversationDistance = 1;
  float localChatDistance = 10;
  float combatTextDistance = 20;
  uint8_t maxEquipWeaponSet = 2;
  CurrentPositionSaveMode currentPositionSaveMode = CurrentPositionSaveMode::UseCurrentPosition;
  PlayerDropItemMode playerDropItemMode = PlayerDropItemMode::DropOnGround;
  DeadDropItemMode playerDeadDropItemMode = DeadDropItemMode::DropOnGround;
  float playerCorpseAppearDuration = 60;
  DeadDropItemMode monsterDeadDropItemMode = DeadDropItemMode::DropOnGround;
  float monsterCorpseAppearDuration = 60;
  float returnMoveSpeedDelayAfterAction = 0.1f;
  float mountDelay = 1;
  float useItemDelay = 0.25f;
  // Items, slots and storages.
  ItemTypeFilter dismantleFilter{.includeArmor = true, .includeWeapon = true, .includeShield = true};
  bool canRefineItemByPlayer = false;
  bool canDismantleItemByPlayer = false;
  bool canRepairItemByPlayer = false;
  InventorySystem inventorySystem = InventorySystem::Simple;
  bool doNotFillEmptySlots = false;
  int16_t baseSlotLimit = 0;
  Storage playerStorage;
  Storage guildStorage;
  EnhancerRemoval enhancerRemoval;
  // Summons.
  float minSummonDistance = 2;
  float maxSummonDistance = 3;
  float minFollowSummonerDistance = 5;
  float maxFollowSummonerDistance = 10;
  float petDeadLockDuration = 60;
  float petUnSummonLockDuration = 30;
  float joinInstanceMapDistance = 20;
  // New characters.
  NewCharacterSetting* newCharacterSetting = nullptr;  // goes before the two that follow
  int32_t startGold = 0;
  std::vector<ItemAmount> startItems;
  // Scenes, names, frame rates.
  SceneReference homeScene;
  SceneReference homeMobileScene;
  int32_t minCharacterNameLength = 2;
  int32_t maxCharacterNameLength = 16;
  uint8_t maxCharacterSaves = 5;
  int32_t serverTargetFrameRate = 30;
  int32_t standaloneVSyncCount = 0;
  int32_t standaloneTargetFrameRate = 60;
  int32_t mobileVSyncCount = 0;
  int32_t mobileTargetFrameRate = 30;
  TestInEditorMode testInEditorMode = TestInEditorMode::Standalone;
  CashShopDatabase* cashShopDatabase = nullptr;

  // Made when the game starts; not for designers.
  ArmorType* defaultArmorType = nullptr;
  WeaponType* defaultWeaponType = nullptr;
  BaseItem* monsterWeaponItem = nullptr;
  std::set<int32_t> ignoreRaycastLayersValues;
  Event<> onGameDataLoaded;
  OrderedMap<std::string, bool> loadHomeScenePreventions;  // a true value keeps the home scene from opening by itself

  // The live instance; none before the first scene, or after its end.
  static GameInstance* Singleton();
  static void SetSingleton(GameInstance* instance);  // for tests that need the settings alone

  // ---- what the settings come to
  bool IsLimitInventorySlot() const { return inventorySystem == InventorySystem::LimitSlots; }
  bool HasNewCharacterSetting() const { return newCharacterSetting != nullptr; }
  bool DoNotLoadHomeScene() const;
  IWeaponItem* DefaultWeaponItem() const;
  IWeaponItem* MonsterWeaponItem() const;
  Ref<BaseUISceneGameplay> UISceneGameplayPrefab() const;
  const std::string& HomeSceneName() const;

  // ---- layers, as masks for queries
  int32_t MixWithIgnoreRaycastLayers(int32_t mask) const;
  int32_t GetTargetLayerMask() const;
  bool IsDamageableLayer(int32_t layer) const;
  int32_t GetDamageableLayerMask() const;
  int32_t GetBuildLayerMask() const;
  int32_t GetItemDropGroundDetectionLayerMask() const;
  int32_t GetGameEntityGroundDetectionLayerMask() const;
  int32_t GetHarvestableSpawnGroundDetectionLayerMask() const;
  int32_t GetAreaSkillGroundDetectionLayerMask() const;

  // ---- start-up: GameInstance_Start.cpp
  void Awake() override;
  void Start() override;
  void OnDestroy() override;
  void CreateMissingSettings();  // whatever the designer left out; part of Awake
  void LoadedGameData();         // the database calls it when everything is registered
  void OnGameDataLoaded();
  void LoadHomeScene();  // for code that has held it back
  engine::Task<> LoadHomeSceneRoutine();

  // ---- the tables
  static GameTables& Tables();
  static auto& Attributes() { return Tables().attributes; }
  static auto& Currencies() { return Tables().currencies; }
  static auto& Items() { return Tables().items; }
  static auto& ItemsByAmmoType() { return Tables().itemsByAmmoType; }
  static auto& ItemCraftFormulas() { return Tables().itemCraftFormulas; }
  static auto& Harvestables() { return Tables().harvestables; }
  static auto& Characters() { return Tables().characters; }
  static auto& PlayerCharacters() { return Tables().playerCharacters; }
  static auto& MonsterCharacters() { return Tables().monsterCharacters; }
  static auto& ArmorTypes() { return Tables().armorTypes; }
  static auto& WeaponTypes() { return Tables().weaponTypes; }
  static auto& AmmoTypes() { return Tables().ammoTypes; }
  static auto& Skills() { return Tables().skills; }
  static auto& NpcDialogs() { return Tables().npcDialogs; }
  static auto& Quests() { return Tables().quests; }
  static auto& GuildSkills() { return Tables().guildSkills; }
  static auto& GuildIcons() { return Tables().guildIcons; }
  static auto& StatusEffects() { return Tables().statusEffects; }
  static auto& DamageElements() { return Tables().damageElements; }
  static auto& EquipmentSets() { return Tables().equipmentSets; }
  static auto& Factions() { return Tables().factions; }
  static auto& BuildingEntities() { return Tables().buildingEntities; }
  static auto& CharacterEntities() { return Tables().characterEntities; }
  static auto& PlayerCharacterEntities() { return Tables().playerCharacterEntities; }
  static auto& MonsterCharacterEntities() { return Tables().monsterCharacterEntities; }
  static auto& ItemDropEntities() { return Tables().itemDropEntities; }
  static auto& HarvestableEntities() { return Tables().harvestableEntities; }
  static auto& VehicleEntities() { return Tables().vehicleEntities; }
  static auto& WarpPortalEntities() { return Tables().warpPortalEntities; }
  static auto& NpcEntities() { return Tables().npcEntities; }
  static auto& MapWarpPortals() { return Tables().mapWarpPortals; }
  static auto& MapNpcs() { return Tables().mapNpcs; }
  static auto& MapInfos() { return Tables().mapInfos; }
  static auto& PoolingObjectPrefabs() { return Tables().poolingObjectPrefabs; }
  static auto& CashShopItems() { return Tables().cashShopItems; }

  // ---- registration: GameInstance_Registration.cpp. The first under a number stays; what it refers to follows by
  // itself.
  static void AddAttributes(const std::vector<Attribute*>& list);
  static void AddCurrencies(const std::vector<Currency*>& list);
  static void AddItems(const std::vector<BaseItem*>& list);
  static void AddItemCraftFormulas(int32_t sourceId, const std::vector<ItemCraftFormula*>& list);
  static void AddHarvestables(const std::vector<Harvestable*>& list);
  static void AddCharacters(const std::vector<BaseCharacter*>& list);
  static void AddArmorTypes(const std::vector<ArmorType*>& list);
  static void AddWeaponTypes(const std::vector<WeaponType*>& list);
  static void AddAmmoTypes(const std::vector<AmmoType*>& list);
  static void AddSkills(const std::vector<BaseSkill*>& list);
  static void AddNpcDialogs(const std::vector<BaseNpcDialog*>& list);
  static void AddQuests(const std::vector<Quest*>& list);
  static void AddGuildSkills(const std::vector<GuildSkill*>& list);
  static void AddGuildIcons(const std::vector<GuildIcon*>& list);
  static void AddStatusEffects(const std::vector<StatusEffect*>& list);
  static void AddDamageElements(const std::vector<DamageElement*>& list);
  static void AddEquipmentSets(const std::vector<EquipmentSet*>& list);
  static void AddFactions(const std::vector<Faction*>& list);
  static void AddCashShopItems(const std::vector<CashShopItem*>& list);
  static void AddMapInfos(const std::vector<BaseMapInfo*>& list);
  static void AddMapWarpPortals(const std::vector<WarpPortals>& list);
  static void AddMapNpcs(const std::vector<Npcs>& list);
  static void AddCharacterEntities(const std::vector<Ref<BaseCharacterEntity>>& list);
  static void AddItemDropEntities(const std::vector<Ref<ItemDropEntity>>& list);
  static void AddHarvestableEntities(const std::vector<Ref<HarvestableEntity>>& list);
  static void AddVehicleEntities(const std::vector<Ref<VehicleEntity>>& list);
  static void AddBuildingEntities(const std::vector<Ref<BuildingEntity>>& list);
  static void AddWarpPortalEntities(const std::vector<Ref<WarpPortalEntity>>& list);
  static void AddNpcEntities(const std::vector<Ref<NpcEntity>>& list);
  static void AddPoolingObjects(const std::vector<Ref<IPoolDescriptor>>& list);
  template <class Effect>
  static void AddPoolingObjects(const std::vector<Ref<Effect>>& list) {  // GameEffect, AreaDamageEntity ...
    for (const Ref<Effect>& effect : list) AddPoolingObjects(std::vector{Ref<IPoolDescriptor>(effect)});
  }
  static void AddPoolingObjects(const std::vector<IPoolDescriptorCollection*>& list);
  static void AddPoolingWeaponLaunchEffects(const std::vector<EquipmentModel>& models);
  static void MigrateEquipmentEntities(const std::vector<EquipmentModel>& models);
  static void ClearData();
  static std::vector<std::string> GetGameMapIds();

  // The same for what designer records name: AddItems(startItems), AddDamageElements(increaseArmors) ...
  template <class Record>
    requires requires(Record r) { r.attribute; }
  static void AddAttributes(const std::vector<Record>& records) {
    for (const Record& r : records) AddAttributes({r.attribute});
  }
  template <class Record>
    requires requires(Record r) { r.currency; }
  static void AddCurrencies(const std::vector<Record>& records) {
    for (const Record& r : records) AddCurrencies({r.currency});
  }
  template <class Record>
    requires requires(Record r) { r.item; }
  static void AddItems(const std::vector<Record>& records) {
    for (const Record& r : records) AddItems({r.item});
  }
  template <class Record>
    requires requires(Record r) { r.skill; }
  static void AddSkills(const std::vector<Record>& records) {
    for (const Record& r : records) AddSkills({r.skill});
  }
  template <class Record>
    requires requires(Record r) { r.statusEffect; }
  static void AddStatusEffects(const std::vector<Record>& records) {
    for (const Record& r : records) AddStatusEffects({r.statusEffect});
  }
  template <class Record>
    requires requires(Record r) { r.damageElement; }
  static void AddDamageElements(const std::vector<Record>& records) {
    for (const Record& r : records) AddDamageElements({r.damageElement});
  }

  // ---- the slots: GameInstance.cpp
  static GameSlots& Slots();
  static auto& ClientCashShopHandlers() { return Slots().clientCashShopHandlers; }
  static auto& ClientMailHandlers() { return Slots().clientMailHandlers; }
  static auto& ClientCharacterHandlers() { return Slots().clientCharacterHandlers; }
  static auto& ClientInventoryHandlers() { return Slots().clientInventoryHandlers; }
  static auto& ClientStorageHandlers() { return Slots().clientStorageHandlers; }
  static auto& ClientPartyHandlers() { return Slots().clientPartyHandlers; }
  static auto& ClientGuildHandlers() { return Slots().clientGuildHandlers; }
  static auto& ClientFriendHandlers() { return Slots().clientFriendHandlers; }
  static auto& ClientBankHandlers() { return Slots().clientBankHandlers; }
  static auto& ClientOnlineCharacterHandlers() { return Slots().clientOnlineCharacterHandlers; }
  static auto& ClientChatHandlers() { return Slots().clientChatHandlers; }
  static auto& ServerMailHandlers() { return Slots().serverMailHandlers; }
  static auto& ServerUserHandlers() { return Slots().serverUserHandlers; }
  static auto& ServerBuildingHandlers() { return Slots().serverBuildingHandlers; }
  static auto& ServerGameMessageHandlers() { return Slots().serverGameMessageHandlers; }
  static auto& ServerCharacterHandlers() { return Slots().serverCharacterHandlers; }
  static auto& ServerStorageHandlers() { return Slots().serverStorageHandlers; }
  static auto& ServerPartyHandlers() { return Slots().serverPartyHandlers; }
  static auto& ServerGuildHandlers() { return Slots().serverGuildHandlers; }
  static auto& ServerChatHandlers() { return Slots().serverChatHandlers; }
  static auto& ItemUIVisibilityManager() { return Slots().itemUIVisibilityManager; }
  static auto& ItemsContainerUIVisibilityManager() { return Slots().itemsContainerUIVisibilityManager; }
  static auto& CustomSummonManager() { return Slots().customSummonManager; }
  static auto& UserId() { return Slots().userId; }
  static auto& UserToken() { return Slots().userToken; }
  static auto& SelectedCharacterId() { return Slots().selectedCharacterId; }
  static auto& JoinedParty() { return Slots().joinedParty; }
  static auto& JoinedGuild() { return Slots().joinedGuild; }
  static auto& OpenedStorageType() { return Slots().openedStorageType; }
  static auto& OpenedStorageOwnerId() { return Slots().openedStorageOwnerId; }
  // The character this program's player plays: its record, or its entity once it stands in the world.
  static IPlayerCharacterData* PlayingCharacter();
  static void SetPlayingCharacter(std::shared_ptr<IPlayerCharacterData> record);
  static void SetPlayingCharacter(BasePlayerCharacterEntity* entity);
  static Ref<BasePlayerCharacterEntity> PlayingCharacterEntity() { return Slots().playingCharacterEntity; }
};

}  // namespace Kalvora
