#include "character/CharacterDataExtension.h"
#include "character/CharacterItem.h"
#include "character/CharacterRecords.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/Buff.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/IItem.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientInventoryHandlersExtensions.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/framework/UIBlockController.h"
#include "world/buildings/DoorEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

namespace Kalvora {

int32_t BasePlayerCharacterController::IndexOfItem(const std::string& itemId) const {
  const BasePlayerCharacterEntity* character = PlayerCharacterEntity();
  return character && !itemId.empty() ? CharacterDataExtension::IndexOfNonEquipItem(*character, itemId) : -1;
}

// ---------------------------------------------------------------- hotkeys

void BasePlayerCharacterController::UseHotkey(HotkeyType type, const std::string& relateId,
                                              const AimPosition& aimPosition) {
  if (type != HotkeyType::Item) ClearQueueUsingSkill();  // a potion doesn't cancel a queued skill
  if (!PlayerCharacterEntity()) return;
  if (type == HotkeyType::Skill) UseSkill(relateId, aimPosition);
  if (type == HotkeyType::Item) UseItem(relateId, aimPosition);
}

void BasePlayerCharacterController::UseSkill(const std::string& id, const AimPosition& aimPosition) {
  BaseSkill* skill = GameInstance::Skills().Get(BaseGameData::MakeDataId(id));
  const SkillMap& learned = PlayerCharacterEntity()->Caches().skills;
  if (const int16_t* level = learned.Find(skill)) SetQueueUsingSkill(aimPosition, skill, *level);
}

// Whether a potion would restore only what is full already. Its hotkey also answers questions in dialogs, so the player
// may have pressed it for that.
static bool IsWasted(const CharacterItem& item, const BasePlayerCharacterEntity& character) {
  const IPotionItem* potion = item.GetPotionItem();
  if (!potion || potion->Buff().duration.GetAmount(item.level) > 0) return false;
  const Buff& buff = potion->Buff();
  bool restores = false, isNeeded = false;
  const auto look = [&](const IncrementalInt& recovery, int32_t now, int32_t full) {
    const int32_t amount = recovery.GetAmount(item.level);
    restores |= amount != 0;
    isNeeded |= amount < 0 || (amount > 0 && now < full);
  };
  look(buff.recoveryHp, character.CurrentHp(), character.MaxHp());
  look(buff.recoveryMp, character.CurrentMp(), character.MaxMp());
  look(buff.recoveryStamina, character.CurrentStamina(), character.MaxStamina());
  look(buff.recoveryFood, character.CurrentFood(), character.MaxFood());
  look(buff.recoveryWater, character.CurrentWater(), character.MaxWater());
  return restores && !isNeeded;
}

// The id is that of an item, for the first stack of it, or of one piece.
void BasePlayerCharacterController::UseItem(const std::string& id, const AimPosition& aimPosition) {
  BasePlayerCharacterEntity& character = *PlayerCharacterEntity();
  IClientInventoryHandlers* inventory = GameInstance::ClientInventoryHandlers();
  int32_t index = -1;
  bool isAnyOfItsKind = false;  // as on a key; in the bag a piece is chosen
  if (const int32_t dataId = BaseGameData::MakeDataId(id); GameInstance::Items().Find(dataId)) {
    isAnyOfItsKind = true;
    index = CharacterDataExtension::IndexOfNonEquipItem(character, dataId);
  } else if (CharacterDataExtension::FoundItem worn; CharacterDataExtension::IsEquipped(character, id, worn)) {
    if (inventory)
      ClientInventoryHandlersExtensions::RequestUnEquipItem(
          *inventory, worn.inventoryType, static_cast<int16_t>(worn.itemIndex), worn.equipWeaponSet, -1);
    return;
  } else {
    index = IndexOfItem(id);
  }
  if (index < 0) return;

  const CharacterItemPtr piece = character.NonEquipItems()[static_cast<size_t>(index)];
  if (piece->GetEquipmentItem()) {
    if (inventory)
      ClientInventoryHandlersExtensions::RequestEquipItem(*inventory, character, static_cast<int16_t>(index));
  } else if (const ISkillItem* skillItem = piece->GetSkillItem()) {
    SetQueueUsingSkill(aimPosition, skillItem->UsingSkill(), skillItem->UsingSkillLevel(), piece->id);
  } else if (piece->GetBuildingItem()) {
    buildingItemId = piece->id;
    buildingDataId = piece->dataId;
    UseBuildingItem();
  } else if (!isAnyOfItsKind || !IsWasted(*piece, character)) {
    waitingItemId_ = piece->id;
    waitingItemSince_ = engine::App::Current().time.unscaledTime;
    UseWaitingItem();
  }
}

// Items can't be used in the moment in which an attack begins. So the request is repeated for a short time, and
// one key press is enough.
void BasePlayerCharacterController::UseWaitingItem() {
  constexpr double MAX_WAIT = 0.3;  // seconds: longer than a blow or another item keeps it waiting
  const double now = engine::App::Current().time.unscaledTime;
  if (!PlayerCharacterEntity()->KnowsPlaces()) waitingItemSince_ = now;
  const int32_t index = IndexOfItem(waitingItemId_);
  if (index < 0 || now - waitingItemSince_ > MAX_WAIT ||
      PlayerCharacterEntity()->CallServerUseItem(static_cast<int16_t>(index)))
    waitingItemId_.clear();
}

// ---------------------------------------------------------------- with the hands

void BasePlayerCharacterController::Activate(BaseGameEntity& entity) {
  BasePlayerCharacterEntity& character = *PlayerCharacterEntity();
  const uint32_t id = entity.ObjectId();
  const Use use = UseOf(&entity, ACTIVATIONS | Uses(Use::PickUp));
  if ((Uses(use) & Uses(Use::Talk, Use::Operate, Use::Travel)) && !character.CanDoActions()) {
    character.wishes.Add([entity = Ref(&entity)] {
      if (entity && Singleton()) Singleton()->Activate(*entity);
    });
    return;
  }
  if (IsBehindWall(entity, use)) return character.QueueGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
  if (use == Use::Talk || (use == Use::Operate && !engine::Cast<DoorEntity>(&entity))) AwaitWindow();
  switch (use) {
    case Use::Talk:
      character.NpcAction().CallServerNpcActivate(id);
      break;
    case Use::Operate:
      ActivateBuilding(static_cast<BuildingEntity&>(entity));
      break;
    case Use::Ride:
      character.CallServerEnterVehicle(id);
      break;
    case Use::Travel:
      character.CallServerEnterWarp(id);
      break;
    case Use::Loot:
      ShowItemsContainerDialog(static_cast<ItemsContainerEntity&>(entity));
      break;
    case Use::Meet:
      if (uiSceneGameplay) uiSceneGameplay->SetActivePlayerCharacter(static_cast<BasePlayerCharacterEntity*>(&entity));
      break;
    case Use::PickUp:
      character.CallServerPickupItem(id);
      break;
    default:
      break;
  }
}

void BasePlayerCharacterController::AwaitWindow() {
  constexpr double MAX_WAIT = 1;  // seconds: it may be refused
  opensWindowUntil_ = engine::App::Current().time.unscaledTime + MAX_WAIT;
}
Vector3 BasePlayerCharacterController::SteeredTo(const Vector3& direction) {
  const bool isOpen = engine::App::Current().time.unscaledTime < opensWindowUntil_ || UINeedsPointer::IsAnyOpen();
  if (!isOpen || direction == Vector3::Zero()) opensWindowUntil_ = 0;
  return opensWindowUntil_ > 0 ? Vector3() : direction;
}

static int32_t IndexOfUsage(const BaseSkill& skill) {
  const BasePlayerCharacterEntity* character = GameInstance::PlayingCharacterEntity();
  return character ? CharacterDataExtension::IndexOfSkillUsage(*character, skill.DataId(), SkillUsageType::Skill) : -1;
}
bool BasePlayerCharacterController::IsReadySoon(const BaseSkill& skill) {
  constexpr float MAX_COOLDOWN = 0.5f;  // seconds
  const int32_t usage = IndexOfUsage(skill);
  return usage < 0 ||
         GameInstance::PlayingCharacterEntity()->SkillUsages()[usage]->coolDownRemainsDuration <= MAX_COOLDOWN;
}

// In a fight an enemy is selected: a heal then goes to the party member in reach with the least health, the player
// included.
static const BaseGameEntity* FindHealTarget(const BasePlayerCharacterEntity& helper, const BaseSkill& skill,
                                            int16_t level, const BaseGameEntity* selected) {
  const auto* chosen = engine::Cast<BaseCharacterEntity>(selected);
  if (skill.IsAttack() || BuffExtension::GetRecoveryHp(skill.Buff(), level) <= 0 ||
      (chosen && !chosen->IsEnemy(helper.GetInfo())))
    return selected;
  const BaseCharacterEntity* neediest = &helper;
  for (const BaseCharacterEntity* one :
       helper.FindCharacters(skill.GetCastDistance(helper, level, false), {.alive = true, .ally = true})) {
    const auto* player = engine::Cast<BasePlayerCharacterEntity>(one);
    const bool isInParty = player && helper.PartyId() > 0 && player->PartyId() == helper.PartyId();
    if (isInParty && one->HpRate() < neediest->HpRate()) neediest = one;
  }
  return neediest == &helper ? selected : neediest;  // the server knows that no foe is meant
}

bool BasePlayerCharacterController::LaunchQueuedSkill(bool isLeftHand) {
  BasePlayerCharacterEntity* character = PlayerCharacterEntity();
  if (character && character->Dealing().IsDealing()) ClearQueueUsingSkill();
  if (character && (!character->CanDoActions() || !character->CanDoNextAction() || character->wishes.NeedHands()))
    return false;
  if (character && !queueUsingSkill.itemId.empty() && !character->KnowsPlaces()) return false;
  if (const BaseSkill* skill = queueUsingSkill.skill;
      skill && queueUsingSkill.itemId.empty() && IndexOfUsage(*skill) >= 0 && IsReadySoon(*skill))
    return false;
  if (character && queueUsingSkill.skill && queueUsingSkill.skill->IsAttack() && IsWastedHere(true, FindSkillFoe())) {
    ClearQueueUsingSkill();
    return false;
  }
  const UsingSkillData used = std::exchange(queueUsingSkill, {});
  if (!used.skill || !character) return false;
  if (used.itemId.empty()) {
    const BaseGameEntity* target = FindHealTarget(*character, *used.skill, used.level, selectedEntity);
    return character->UseSkill(used.skill->DataId(), isLeftHand, target ? target->ObjectId() : 0, used.aimPosition);
  }
  const int32_t index = IndexOfItem(used.itemId);
  if (index >= 0)
    return character->UseSkillItem(static_cast<int16_t>(index), isLeftHand, SelectedEntityObjectId(), used.aimPosition);
  character->QueueGameMessage(UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS);
  return false;
}

// Attacks pass through a foe that a rule protects, so one behind it may be selected.
const BaseGameEntity* BasePlayerCharacterController::FindFoe() {
  const auto* selected = engine::Cast<BaseCharacterEntity>(selectedEntity.Get());
  return selected && AttackErrorOf(selected) == UITextKeys::NONE ? selected : FindFarther(Uses(Use::Strike));
}

const BaseGameEntity* BasePlayerCharacterController::FindSkillFoe() {
  constexpr float AREA = 3;  // metres around the place
  const auto& [aim, skill, level, itemId] = queueUsingSkill;
  if (!skill->HasCustomAimControls() || aim.type != AimPositionType::Position) return FindFoe();
  const BasePlayerCharacterEntity& character = *PlayerCharacterEntity();
  const float distance = Distance(character.transform->Position(), aim.position) + AREA;
  const BaseGameEntity* foe = nullptr;
  for (const BaseCharacterEntity* one : character.FindCharacters(distance, {.alive = true, .enemy = true}))
    if (Distance(one->transform->Position(), aim.position) < AREA && (!foe || AttackErrorOf(one) == UITextKeys::NONE))
      foe = one;
  return foe;
}

// A fallen body lies beside its collider, and in a fight monsters are in the way of the pointer.
BaseCharacterEntity* BasePlayerCharacterController::SelectFallen(
    float distance, const std::function<float(const Vector3& place)>& farness) {
  const auto hasFallen = [](const auto* one) { return one && one->IsDead(); };
  auto* selected = engine::Cast<BasePlayerCharacterEntity>(selectedEntity.Get());
  if (hasFallen(selected)) return selected;
  BaseCharacterEntity* closest = nullptr;
  for (BaseCharacterEntity* one : PlayerCharacterEntity()->FindCharacters(distance, {.ally = true, .neutral = true}))
    if (hasFallen(engine::Cast<BasePlayerCharacterEntity>(one)) &&
        (!closest || farness(one->transform->Position()) < farness(closest->transform->Position())))
      closest = one;
  if (closest) selectedEntity = closest;
  return closest;
}

bool BasePlayerCharacterController::IsWastedHere(bool costsSomething, const BaseGameEntity* foe) {
  constexpr double REPEAT_AFTER = 3;  // seconds: repeated presses without effect show the reason again
  BasePlayerCharacterEntity& character = *PlayerCharacterEntity();
  const UITextKeys rule = AttackErrorOf(foe);
  if (rule == UITextKeys::NONE && !character.IsInSafeArea()) {
    toldOfPeaceAt_ = 0;
    return false;
  }
  const double now = engine::App::Current().time.unscaledTime;
  const bool isRepeated = costsSomething || rule != UITextKeys::NONE;
  if (toldOfPeaceAt_ == 0 || (isRepeated && now - toldOfPeaceAt_ > REPEAT_AFTER)) {
    toldOfPeaceAt_ = now;
    character.QueueGameMessage(rule != UITextKeys::NONE ? rule : UITextKeys::UI_ERROR_NOBODY_FIGHTS_HERE);
  }
  return costsSomething;
}

bool BasePlayerCharacterController::CostsAmmo(bool isLeftHand) const {
  const CharacterItemPtr held = CharacterDataExtension::GetAvailableWeapon(*PlayerCharacterEntity(), isLeftHand);
  const IWeaponItem* weapon = held ? held->GetWeaponItem() : nullptr;
  return weapon && weapon->WeaponType() && weapon->WeaponType()->requireAmmoType;
}

static bool CanBeLoaded(const CharacterItem& weapon, const BasePlayerCharacterEntity& character) {
  const WeaponType* kind = weapon.IsAmmoFull() ? nullptr : weapon.GetWeaponItem()->WeaponType();
  return kind && CharacterDataExtension::CountAmmos(character, kind->requireAmmoType) > 0;
}

// Of two guns, one that there is nothing left for doesn't keep the other empty.
void BasePlayerCharacterController::ReloadAmmo() {
  BasePlayerCharacterEntity& character = *PlayerCharacterEntity();
  const EquipWeaponsPtr weapons = character.EquipWeapons();
  if (CanBeLoaded(*weapons->rightHand, character)) character.Reload(false);
  else if (CanBeLoaded(*weapons->leftHand, character)) character.Reload(true);
}

bool BasePlayerCharacterController::MustReload(bool isLeftHand) const {
  const BasePlayerCharacterEntity& character = *PlayerCharacterEntity();
  const EquipWeaponsPtr weapons = character.EquipWeapons();
  const CharacterItemPtr& held = isLeftHand ? weapons->leftHand : weapons->rightHand;
  return held->IsAmmoEmpty() && CanBeLoaded(*held, character);
}

// The server begins again with the first set after the last one.
void BasePlayerCharacterController::SwitchEquipWeaponSet() {
  IClientInventoryHandlers* inventory = GameInstance::ClientInventoryHandlers();
  if (inventory && GameInstance::Singleton()->maxEquipWeaponSet > 1)
    ClientInventoryHandlersExtensions::RequestSwitchEquipWeaponSet(
        *inventory, static_cast<uint8_t>(PlayerCharacterEntity()->EquipWeaponSet() + 1));
}

}  // namespace Kalvora
