// A player's actions with items, guild skills, portals, chests and crafting queues. The client sends a request, the
// server checks it again and decides; the result is replicated with the character.
#include "character/BaseGameplayRule.h"
#include "character/PlayerCharacterDataExtension.h"
#include "combat/CharacterAction.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "entities/PlayerRateLimits.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/GuildSkill.h"
#include "gamedata/IItem.h"
#include "inventory/ICraftingQueueSource.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "world/buildings/StorageEntity.h"
#include "world/objects/WarpPortalEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/player/PlayerCharacterCraftingComponent.h"
#include "world/player/PlayerCharacterItemLockAndExpireComponent.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

namespace Kalvora {

// ---------------------------------------------------------------- items

bool BasePlayerCharacterEntity::ValidateRequestUseItem(int16_t index) {
  const double now = engine::App::Current().time.unscaledTime;
  const double delay = GameInstance::Singleton()->useItemDelay;
  if (!MayUseItem(index) || now - lastUseItemTime < delay || !KnowsPlaces() || !UpdateLastActionTime()) return false;
  lastUseItemTime = now;
  AwaitPlaces(index);
  return true;
}
bool BasePlayerCharacterEntity::CallServerUseItem(int16_t index) {
  return ValidateRequestUseItem(index) && Call<&Self::ServerUseItem>(index);
}

bool BasePlayerCharacterEntity::MayUseItem(int16_t index) const {
  return CanUseItem() && !Dealing().IsDealing() && nonEquipItems.HasIndex(index) && !nonEquipItems[index]->IsLock() &&
         nonEquipItems[index]->GetUsableItem();
}
void BasePlayerCharacterEntity::ServerUseItem(int16_t index) {
  if (!MayUseItem(index)) return;
  if (!IsOwnerClient()) {  // the owner's program has waited already
    const double now = engine::App::Current().time.unscaledTime;
    const double next = lastUseItemTime + double{GameInstance::Singleton()->useItemDelay};
    if (next > now + CharacterAction::EARLY_SECONDS) return;
    lastUseItemTime = std::max(next, now);
  }
  const CharacterItemPtr used = nonEquipItems[index];
  const int32_t usedDataId = used->dataId;  // it may be used up
  auto* locks = gameObject->GetComponent<PlayerCharacterItemLockAndExpireComponent>();
  if (const float rest = locks->RestOf(usedDataId); rest > 0) {  // it came into the bag since another one was used
    used->Lock(rest);
    return nonEquipItems.Set(index, used);
  }
  const float cooldown = used->GetUsableItem()->UseItemCooldown();
  used->GetUsableItem()->UseItem(*this, index, used);
  if (cooldown <= 0) return;
  locks->Rest(usedDataId, cooldown);
  for (int i = 0; i < nonEquipItems.Count(); ++i) {
    const CharacterItemPtr item = nonEquipItems[i];
    if (item->dataId != usedDataId) continue;
    item->Lock(cooldown);
    nonEquipItems.Set(i, item);
  }
}

// ---------------------------------------------------------------- skills of the guild

bool BasePlayerCharacterEntity::CallServerUseGuildSkill(int32_t skillDataId) {
  return !IsDead() && Call<&Self::ServerUseGuildSkill>(skillDataId);
}
void BasePlayerCharacterEntity::ServerUseGuildSkill(int32_t skillDataId) {
  if (IsDead()) return;
  if (const UITextKeys refusal = UseGuildSkill(skillDataId); refusal != UITextKeys::NONE) SendGameMessage(refusal);
}
UITextKeys BasePlayerCharacterEntity::UseGuildSkill(int32_t skillDataId) {
  const GuildSkill* skill = GameInstance::GuildSkills().Get(skillDataId);
  if (!skill || !skill->IsActive()) return UITextKeys::UI_ERROR_INVALID_GUILD_SKILL_DATA;
  const GuildData* guild = GuildOf(*this);
  if (!guild) return UITextKeys::UI_ERROR_NOT_JOINED_GUILD;
  const int16_t skillLevel = guild->GetSkillLevel(skillDataId);
  if (skillLevel <= 0) return UITextKeys::UI_ERROR_SKILL_LEVEL_IS_ZERO;
  if (CharacterDataExtension::IndexOfSkillUsage(*this, skillDataId, SkillUsageType::GuildSkill) >= 0)
    return UITextKeys::UI_ERROR_SKILL_IS_COOLING_DOWN;

  const CharacterSkillUsagePtr usage = CharacterSkillUsage::Create(SkillUsageType::GuildSkill, skillDataId);
  usage->Use(*this, skillLevel);
  skillUsages.Add(usage);
  const IServerUserHandlers* users = GameInstance::ServerUserHandlers();
  for (const auto& [memberId, member] : guild->members)
    if (BasePlayerCharacterEntity* online = users ? users->TryGetPlayerCharacterById(memberId) : nullptr)
      online->ApplyBuff(skillDataId, BuffType::GuildSkillBuff, skillLevel, GetInfo());
  return UITextKeys::NONE;
}

// ---------------------------------------------------------------- hotkeys

bool BasePlayerCharacterEntity::CallServerAssignHotkey(const std::string& hotkeyId, HotkeyType type,
                                                       const std::string& relateId) {
  return Call<&Self::ServerAssignHotkey>(hotkeyId, type, relateId);
}
// One piece of equipment is not like the other; of everything else any will do.
bool BasePlayerCharacterEntity::AssignItemHotkey(const std::string& hotkeyId, const CharacterItem& item) {
  const BaseItem* data = item.GetItem();
  const bool isOneOfItsKind = item.GetEquipmentItem() || !data;
  return CallServerAssignHotkey(hotkeyId, HotkeyType::Item, isOneOfItsKind ? item.id : data->Id());
}
bool BasePlayerCharacterEntity::AssignSkillHotkey(const std::string& hotkeyId, const BaseSkill& skill) {
  return CallServerAssignHotkey(hotkeyId, HotkeyType::Skill, skill.Id());
}
bool BasePlayerCharacterEntity::UnAssignHotkey(const std::string& hotkeyId) {
  return CallServerAssignHotkey(hotkeyId, HotkeyType::None, {});
}

void BasePlayerCharacterEntity::ServerAssignHotkey(const std::string& hotkeyId, HotkeyType type,
                                                   const std::string& relateId) {
  constexpr int MAX_HOTKEYS = 255;  // their number is a byte where characters are kept
  // Bytes, far beyond any id. All hotkeys are saved every few seconds, in one transaction with those of all players
  // that trade with each other.
  constexpr size_t MAX_TEXT_BYTES = 100, MAX_ALL_TEXT_BYTES = 10'000;
  if (type > HotkeyType::Item || hotkeyId.size() > MAX_TEXT_BYTES || relateId.size() > MAX_TEXT_BYTES) return;
  const auto hotkey = std::make_shared<CharacterHotkey>();
  hotkey->hotkeyId = hotkeyId;
  hotkey->type = type;
  hotkey->relateId = relateId;
  const int32_t index = PlayerCharacterDataExtension::IndexOfHotkey(*this, hotkeyId);
  size_t text = hotkeyId.size() + relateId.size();
  for (int i = 0; i < hotkeys.Count(); ++i)
    if (i != index) text += hotkeys[i]->hotkeyId.size() + hotkeys[i]->relateId.size();
  if (text > MAX_ALL_TEXT_BYTES) return;
  if (index >= 0) hotkeys.Set(index, hotkey);
  else if (hotkeys.Count() < MAX_HOTKEYS) hotkeys.Add(hotkey);
}

// ---------------------------------------------------------------- portals and chests

// Whether the player can reach it: a building can't be used through the wall of another one.
static bool CanInteract(const BasePlayerCharacterEntity& player, uint32_t objectId) {
  return GameInstance::Singleton()->gameplayRule->CanInteractEntity(const_cast<BasePlayerCharacterEntity&>(player),
                                                                    objectId);
}
bool BasePlayerCharacterEntity::IsNear(const BaseGameEntity& entity) const {
  if (!IsGameEntityInDistance(entity, GameInstance::Singleton()->conversationDistance, true) ||
      (engine::Cast<BuildingEntity>(&entity) && !CanInteract(*this, entity.ObjectId())))
    return SendGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR), false;
  return TryAcquire(*this, Limit::Act);
}

bool BasePlayerCharacterEntity::CallServerEnterWarp(uint32_t objectId) {
  return CanDoActions() && Call<&Self::ServerEnterWarp>(objectId);
}
void BasePlayerCharacterEntity::ServerEnterWarp(uint32_t objectId) {
  if (auto* portal = FindNear<WarpPortalEntity>(objectId)) portal->EnterWarp(*this);
}

bool BasePlayerCharacterEntity::CallServerOpenStorage(uint32_t objectId, const std::string& password) {
  if (GameInstance::Singleton()->gameplayRule->CanInteractEntity(*this, objectId))
    return Call<&Self::ServerOpenStorage>(objectId, password);
  ClientGenericActions::ClientReceiveGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
  return false;
}
void BasePlayerCharacterEntity::ServerOpenStorage(uint32_t objectId, const std::string& password) {
  const auto* chest = FindNear<StorageEntity>(objectId);
  IServerStorageHandlers* storages = GameInstance::ServerStorageHandlers();
  if (chest && storages && chest->OpensFor(*this, password))
    storages->OpenStorage(ConnectionId(), *this, chest->StorageId());
}

// ---------------------------------------------------------------- crafting queues

bool BasePlayerCharacterEntity::CallServerAppendCraftingQueueItem(uint32_t sourceObjectId, int32_t formulaDataId,
                                                                  int16_t amount) {
  return GameInstance::Singleton()->gameplayRule->CanInteractEntity(*this, sourceObjectId) &&
         Call<&Self::ServerAppendCraftingQueueItem>(sourceObjectId, formulaDataId, amount);
}
bool BasePlayerCharacterEntity::CallServerChangeCraftingQueueItem(uint32_t sourceObjectId, int32_t indexOfData,
                                                                  int16_t amount) {
  return GameInstance::Singleton()->gameplayRule->CanInteractEntity(*this, sourceObjectId) &&
         Call<&Self::ServerChangeCraftingQueueItem>(sourceObjectId, indexOfData, amount);
}
bool BasePlayerCharacterEntity::CallServerCancelCraftingQueueItem(uint32_t sourceObjectId, int32_t indexOfData) {
  return GameInstance::Singleton()->gameplayRule->CanInteractEntity(*this, sourceObjectId) &&
         Call<&Self::ServerCancelCraftingQueueItem>(sourceObjectId, indexOfData);
}

// The player's own hands or a workbench, never the hands of another player.
ICraftingQueueSource* BasePlayerCharacterEntity::FindCraftingQueueSource(uint32_t objectId) {
  if (objectId == ObjectId()) return &Crafting();
  auto* workbench = dynamic_cast<ICraftingQueueSource*>(FindByObjectId(objectId));
  return workbench && TryFreeHands() && CanInteract(*this, objectId) && TryAcquire(*this, Limit::Act) ? workbench
                                                                                                      : nullptr;
}
void BasePlayerCharacterEntity::ServerAppendCraftingQueueItem(uint32_t sourceObjectId, int32_t formulaDataId,
                                                              int16_t amount) {
  if (ICraftingQueueSource* source = FindCraftingQueueSource(sourceObjectId))
    CraftingQueueSourceExtension::AppendCraftingQueueItem(*source, ObjectId(), formulaDataId, amount);
}
void BasePlayerCharacterEntity::ServerChangeCraftingQueueItem(uint32_t sourceObjectId, int32_t indexOfData,
                                                              int16_t amount) {
  if (ICraftingQueueSource* source = FindCraftingQueueSource(sourceObjectId))
    CraftingQueueSourceExtension::ChangeCraftingQueueItem(*source, ObjectId(), indexOfData, amount);
}
void BasePlayerCharacterEntity::ServerCancelCraftingQueueItem(uint32_t sourceObjectId, int32_t indexOfData) {
  if (ICraftingQueueSource* source = FindCraftingQueueSource(sourceObjectId))
    CraftingQueueSourceExtension::CancelCraftingQueueItem(*source, ObjectId(), indexOfData);
}

}  // namespace Kalvora
