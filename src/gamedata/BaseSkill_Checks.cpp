#include "character/CharacterDataCache.h"
#include "character/CharacterDataExtension.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/localisation/Refusal.h"
#include "gamedata/BaseCharacter.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "inventory/ItemStacks.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using namespace CharacterDataExtension;

bool BaseSkill::IsAvailable(const ICharacterData& character) const {
  return CharacterDataCacheManager::GetCaches(character).skills.Get(const_cast<BaseSkill*>(this)) > 0;
}

// ---------------------------------------------------------------- may it be learned

bool BaseSkill::CanLevelUp(const IPlayerCharacterData& character, int16_t level, UITextKeys& gameMessage,
                           bool checkSkillPoint) const {
  gameMessage = UITextKeys::NONE;
  const Refusal refuse(gameMessage);
  const BaseCharacter* database = GetDatabase(character);
  if (!database || !database->CacheSkillLevels().Has(const_cast<BaseSkill*>(this))) return false;
  if (character.Level() < GetRequireCharacterLevel(level)) return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_LEVEL);
  if (maxLevel >= 1 && level >= maxLevel) return refuse(UITextKeys::UI_ERROR_SKILL_REACHED_MAX_LEVEL);
  if (checkSkillPoint && character.SkillPoint() <= 0) return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_SKILL_POINT);

  const CharacterTotals own = GetStats(character, {});
  for (const auto& [skill, required] : CacheRequireSkillLevels())
    if (!own.skills.Has(skill) || own.skills.Get(skill) < required)
      return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_SKILL_LEVELS);
  for (const auto& [attribute, required] : CacheRequireAttributeAmounts())
    if (!own.attributes.Has(attribute) || own.attributes.Get(attribute) < required)
      return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_ATTRIBUTE_AMOUNTS);
  return true;
}

// ---------------------------------------------------------------- may it be used

static bool HoldsOneOf(const std::set<WeaponType*>& types, const ICharacterData& character) {
  const EquipWeaponsPtr hands = character.EquipWeapons();
  const IWeaponItem *right = GetRightHandWeaponItem(hands), *left = GetLeftHandWeaponItem(hands);
  if (right && types.contains(right->WeaponType())) return true;
  if (left) return types.contains(left->WeaponType());
  const IWeaponItem* bare = GameInstance::Singleton()->DefaultWeaponItem();
  return !right && bare && types.contains(bare->WeaponType());
}

static bool WearsOneOf(const std::set<ArmorType*>& types, const ICharacterData& character) {
  return std::ranges::any_of(character.EquipItems(), [&](const CharacterItemPtr& item) {
    const IArmorItem* armor = NotEmptySlot(item) ? item->GetArmorItem() : nullptr;
    return armor && types.contains(armor->ArmorType());
  });
}

static bool DrivesOneOf(const std::set<VehicleType*>& types, const BaseCharacterEntity& character) {
  VehicleType* vehicle = character.PassengingVehicleType();
  return vehicle && character.PassengingVehicleSeatIndex() == 0 && types.contains(vehicle);
}

// What only players are asked for: having learned it, the right equipment, and the means.
bool BaseSkill::CanPlayerUse(const BasePlayerCharacterEntity& player, bool isLeftHand, UITextKeys& gameMessage,
                             bool isItem) const {
  const Refusal refuse(gameMessage);
  if (!isItem && !IsAvailable(player)) return refuse(UITextKeys::UI_ERROR_SKILL_IS_NOT_LEARNED);
  if (IsCraftItem()) return ItemCraft().CanCraft(player, gameMessage);
  if (!IsActive()) return false;

  if (requireShield && !GetLeftHandShieldItem(player.EquipWeapons()))
    return refuse(UITextKeys::UI_ERROR_CANNOT_USE_SKILL_WITHOUT_SHIELD);
  if (!CacheAvailableWeapons().empty() && !HoldsOneOf(CacheAvailableWeapons(), player))
    return refuse(UITextKeys::UI_ERROR_CANNOT_USE_SKILL_BY_CURRENT_WEAPON);
  if (!CacheAvailableArmors().empty() && !WearsOneOf(CacheAvailableArmors(), player))
    return refuse(UITextKeys::UI_ERROR_CANNOT_USE_SKILL_BY_CURRENT_ARMOR);
  if (!CacheAvailableVehicles().empty() && !DrivesOneOf(CacheAvailableVehicles(), player))
    return refuse(UITextKeys::UI_ERROR_CANNOT_USE_SKILL_BY_CURRENT_VEHICLE);

  int32_t itemDataId = 0;
  int16_t amount = 0;
  AmmoType* ammoType = nullptr;
  if (!HasEnoughItems(player, itemDataId, amount)) return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS);
  if (!HasEnoughAmmos(player, isLeftHand, ammoType, amount)) return refuse(UITextKeys::UI_ERROR_NO_AMMO);
  return true;
}

bool BaseSkill::CanUse(BaseCharacterEntity& character, int16_t level, bool isLeftHand, uint32_t targetObjectId,
                       UITextKeys& gameMessage, bool isItem) const {
  gameMessage = UITextKeys::NONE;
  const Refusal refuse(gameMessage);
  if (level <= 0) return refuse(UITextKeys::UI_ERROR_SKILL_LEVEL_IS_ZERO);
  if (const auto* player = engine::Cast<BasePlayerCharacterEntity>(&character))
    if (!CanPlayerUse(*player, isLeftHand, gameMessage, isItem)) return false;

  // The shares of the maximum are paid, but not asked for here.
  if (character.CurrentHp() < consumeHp.GetAmount(level)) return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_HP);
  if (character.CurrentMp() < consumeMp.GetAmount(level)) return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_MP);
  if (character.CurrentStamina() < consumeStamina.GetAmount(level))
    return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_STAMINA);
  const int32_t usage = IndexOfSkillUsage(character, DataId(), SkillUsageType::Skill);
  if (usage >= 0 && character.SkillUsages()[usage]->coolDownRemainsDuration > 0)
    return refuse(UITextKeys::UI_ERROR_SKILL_IS_COOLING_DOWN);

  if (!RequiredTarget()) return true;
  const auto* target = engine::Cast<BaseCharacterEntity>(BaseGameEntity::FindByObjectId(targetObjectId));
  if (!target) return refuse(UITextKeys::UI_ERROR_NO_SKILL_TARGET);
  if (!character.IsGameEntityInDistance(*target, GetCastDistance(character, level, isLeftHand)))
    return refuse(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
  return true;
}

// ---------------------------------------------------------------- items and ammunition

bool BaseSkill::HasEnoughItems(const ICharacterData& character, int32_t& itemDataId, int16_t& amount) const {
  itemDataId = 0;
  amount = 0;
  if (requireItems.empty()) return true;
  for (const ItemAmount& required : requireItems) {
    if (!required.item || CountNonEquipItems(character, required.item->DataId()) < required.amount) continue;
    itemDataId = required.item->DataId();
    amount = required.amount;
    return true;
  }
  return false;
}

bool BaseSkill::HasEnoughAmmos(const BaseCharacterEntity& character, bool isLeftHand, class AmmoType*& ammoType,
                               int16_t& amount) const {
  ammoType = nullptr;
  amount = 0;
  if (requireAmmoType == RequireAmmoType::BasedOnWeapon)
    return character.ValidateAmmo(GetAvailableWeapon(character, isLeftHand), requireAmmoAmount);
  if (requireAmmoType == RequireAmmoType::None || requireAmmos.empty()) return true;
  for (const AmmoTypeAmount& required : requireAmmos) {
    if (!required.ammoType || CountAmmos(character, required.ammoType) < required.amount) continue;
    ammoType = required.ammoType;
    amount = required.amount;
    return true;
  }
  return false;
}

bool BaseSkill::DecreaseItems(BaseCharacterEntity& character) const {
  int32_t itemDataId = 0;
  int16_t amount = 0;
  if (!HasEnoughItems(character, itemDataId, amount)) return false;
  if (itemDataId == 0 || amount <= 0) return true;
  if (!CharacterDataExtension::DecreaseItems(character, itemDataId, amount)) return false;
  FillEmptySlots(character);
  return true;
}

bool BaseSkill::DecreaseAmmos(BaseCharacterEntity& character, bool isLeftHand, DamageMap& increaseDamages) const {
  increaseDamages.Clear();
  if (requireAmmoType == RequireAmmoType::BasedOnWeapon) {
    const CharacterItemPtr weapon = GetAvailableWeapon(character, isLeftHand);
    return character.DecreaseAmmos(weapon, isLeftHand, requireAmmoAmount, increaseDamages);
  }
  AmmoType* ammoType = nullptr;
  int16_t amount = 0;
  if (!HasEnoughAmmos(character, isLeftHand, ammoType, amount)) return false;
  if (!ammoType || amount <= 0) return true;
  if (!CharacterDataExtension::DecreaseAmmos(character, ammoType, amount, increaseDamages)) return false;
  FillEmptySlots(character);
  return true;
}

}  // namespace Kalvora
