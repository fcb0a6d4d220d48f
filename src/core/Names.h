// What every header of the game begins with: the engine's everyday types without their prefix, and the names of the
// game's own classes, for headers that only point at them. Designer data is pointed at directly (it lives as long as
// its App), templates and whatever stands in a scene by Ref, the records of a character by their ...Ptr.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/OrderedMap.h"
#include "engine/data/RecordList.h"
#include "engine/object/ClassInfo.h"

namespace engine {
class Asset;
class AudioClip;
class Camera;
class Collider;
class Component;
class GameObject;
class Light;
class Sprite;
class Transform;
}  // namespace engine

namespace Kalvora {

// Texts by their keys, and the codes of the rules: a source that names one includes core/localisation/UITextKeys.h.
enum class UITextKeys : uint16_t;
enum class UIFormatKeys : uint16_t;

using engine::Asset;
using engine::ByteReader;
using engine::ByteWriter;
using engine::ClassBuilder;
using engine::Color;
using engine::Component;
using engine::Described;
using engine::Event;
using engine::GameObject;
using engine::OrderedMap;
using engine::Quaternion;
using engine::RecordList;
using engine::Ref;
using engine::Vector2;
using engine::Vector3;

// ---- core
class BaseGameData;
class BaseGameDatabase;
class BaseDayNightTimeUpdater;
class GameInstance;
class IGameData;
class IPoolDescriptor;
class IPoolDescriptorCollection;
struct LanguageData;
struct MinMaxFloat;
struct MinMaxInt;

// ---- gamedata
class AmmoType;
class ArmorType;
class Attribute;
class BaseCharacter;
class BaseCustomQuestTask;
class BaseItem;
class BaseMapInfo;
class BaseNpcDialog;
class BaseSkill;
class BaseWeaponAbility;
class CashShopDatabase;
class CashShopItem;
class CharacterRace;
class Currency;
class DamageElement;
class EquipmentSet;
class Faction;
class GuildIcon;
class GuildSkill;
class Harvestable;
class IAmmoItem;
class IArmorItem;
class IBuildingItem;
class ICustomAimController;
class IDefendEquipmentItem;
class IEquipmentItem;
class IItem;
class IMountItem;
class IPetItem;
class IPotionItem;
class IShieldItem;
class ISkillItem;
class ISocketEnhancerItem;
class IUsableItem;
class IWeaponItem;
class ItemCraftFormula;
class ItemDropTable;
class ItemRefine;
class MonsterCharacter;
class NewCharacterSetting;
class NpcDatabase;
class NpcDialogGraph;
class PlayerCharacter;
class Quest;
class StatusEffect;
class VehicleType;
class WarpPortalDatabase;
class WeaponType;
struct AimPosition;
struct DamageHitObjectInfo;
struct EquipmentModel;
struct ItemCraft;
struct ItemRefineLevel;
struct ItemRepairPrice;
struct NpcSellItem;
struct SkillMount;

// ---- character
class BaseGameplayRule;
class CharacterAttribute;
class CharacterBuff;
class CharacterCurrency;
class CharacterDataCache;
class CharacterHotkey;
class CharacterItem;
class CharacterQuest;
class CharacterSkill;
class CharacterSkillUsage;
class CharacterSummon;
class EquipWeapons;
class ICharacterData;
class IPlayerCharacterData;
class PlayerCharacterData;
struct CharacterStats;
struct Reward;
struct StorageId;

// ---- entities, combat, world
class AreaBuffEntity;
class AreaDamageEntity;
class BaseCharacterEntity;
class BaseCustomDamageInfo;
class BaseGameEntity;
class BaseMonsterCharacterEntity;
class BasePlayerCharacterEntity;
class BuildingEntity;
class DamageableEntity;
class HarvestableEntity;
class ICustomSummonManager;
class IGameEntity;
class ItemDropEntity;
class ItemsContainerEntity;
class MissileDamageEntity;
class NpcEntity;
class ThrowableDamageEntity;
class VehicleEntity;
class WarpPortalEntity;
struct Buff;
struct DamageInfo;
struct EntityInfo;
struct SkillSummon;

// ---- net and server
class BaseGMCommands;
class BaseGameNetworkManager;
class BaseGameSaveSystem;
class GuildData;
class IClientBankHandlers;
class IClientCashShopHandlers;
class IClientCharacterHandlers;
class IClientChatHandlers;
class IClientFriendHandlers;
class IClientGuildHandlers;
class IClientInventoryHandlers;
class IClientMailHandlers;
class IClientOnlineCharacterHandlers;
class IClientPartyHandlers;
class IClientStorageHandlers;
class IServerBuildingHandlers;
class IServerCharacterHandlers;
class IServerChatHandlers;
class IServerGameMessageHandlers;
class IServerGuildHandlers;
class IServerMailHandlers;
class IServerPartyHandlers;
class IServerStorageHandlers;
class IServerUserHandlers;
class NetworkSetting;
class PartyData;
class ServerCharacter;
class SocialSystemSetting;

// ---- presentation and ui
class BaseCharacterModel;
class BasePlayerCharacterController;
class BaseUISceneGameplay;
class GameEffect;
class IItemUIVisibilityManager;
class IItemsContainerUIVisibilityManager;
class ImpactEffects;
class NpcQuestIndicator;
class ProjectileEffect;
class UICharacterEntity;
class UINpcDialog;
class UINpcEntity;

// ---- the records of a character: held by several lists at once, copied by Clone alone
using CharacterAttributePtr = std::shared_ptr<CharacterAttribute>;
using CharacterBuffPtr = std::shared_ptr<CharacterBuff>;
using CharacterCurrencyPtr = std::shared_ptr<CharacterCurrency>;
using CharacterHotkeyPtr = std::shared_ptr<CharacterHotkey>;
using CharacterItemPtr = std::shared_ptr<CharacterItem>;
using CharacterQuestPtr = std::shared_ptr<CharacterQuest>;
using CharacterSkillPtr = std::shared_ptr<CharacterSkill>;
using CharacterSkillUsagePtr = std::shared_ptr<CharacterSkillUsage>;
using CharacterSummonPtr = std::shared_ptr<CharacterSummon>;
using EquipWeaponsPtr = std::shared_ptr<EquipWeapons>;
using CharacterItemList = RecordList<CharacterItemPtr>;

// ---- totals by what they are totals of, in the order first added
using AttributeMap = OrderedMap<Attribute*, float>;
using ElementMap = OrderedMap<DamageElement*, float>;  // resistances, armours, inflictions
using DamageMap = OrderedMap<DamageElement*, MinMaxFloat>;
using SkillMap = OrderedMap<BaseSkill*, int16_t>;
using ItemMap = OrderedMap<BaseItem*, int32_t>;  // wide, so that no sum of designer amounts overflows
using AmmoTypeMap = OrderedMap<AmmoType*, int32_t>;
using CurrencyMap = OrderedMap<Currency*, int32_t>;
using EquipmentSetMap = OrderedMap<EquipmentSet*, int32_t>;

}  // namespace Kalvora
