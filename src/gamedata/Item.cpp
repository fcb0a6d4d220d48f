#include "gamedata/Item.h"

#include "combat/BaseMonsterCharacterEntity.h"
#include "combat/Buff.h"
#include "core/Amounts.h"
#include "core/Unbuilt.h"
#include "engine/sound/AudioClip.h"
#include "gamedata/AimPosition.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/Equipment.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/StatusEffect.h"
#include "gamedata/WeaponAbilities.h"
#include "world/BuildingEntity.h"
#include "world/VehicleEntity.h"

namespace Kalvora {

static const engine::Register<Item> registered;

void Item::Describe(ClassBuilder<Item>& item) {
  item.Fields<&Item::itemType, &Item::useItemCooldown, &Item::subEquipmentModels, &Item::armorType, &Item::armorAmount,
              &Item::launchClip, &Item::reloadClip, &Item::emptyClip, &Item::buff, &Item::ammoType,
              &Item::buildingEntity, &Item::petEntity, &Item::mountEntity, &Item::socketEnhanceEffect,
              &Item::attributeAmount, &Item::skillLevel>();
  DescribeEquipment(item);
  DescribeWeapon(item);
}

Item::Item() { crosshairSetting = {false, 3, 5, 8, 0, 10, 50, 0, 0}; }

enum ItemType Item::ItemType() const {
  switch (itemType) {
    case LegacyItemType::Armor:
      return ItemType::Armor;
    case LegacyItemType::Weapon:
      return ItemType::Weapon;
    case LegacyItemType::Shield:
      return ItemType::Shield;
    case LegacyItemType::Potion:
    case LegacyItemType::AttributeIncrease:
    case LegacyItemType::AttributeReset:
    case LegacyItemType::SkillLearn:
    case LegacyItemType::SkillReset:
      return ItemType::Potion;
    case LegacyItemType::Ammo:
      return ItemType::Ammo;
    case LegacyItemType::Building:
      return ItemType::Building;
    case LegacyItemType::Pet:
      return ItemType::Pet;
    case LegacyItemType::SocketEnhancer:
      return ItemType::SocketEnhancer;
    case LegacyItemType::Mount:
      return ItemType::Mount;
    case LegacyItemType::Skill:
      return ItemType::Skill;
    case LegacyItemType::Junk:
      break;
  }
  return ItemType::Junk;
}
Item& Item::GenerateDefaultItem(class WeaponType& type) { return Neutral<Item>(); }
std::string Item::TypeTitle() const { return Unbuilt(); }
void Item::PrepareRelatesData() { Unbuilt(); }
class ArmorType* Item::ArmorType() const { return Unbuilt(); }
class WeaponType* Item::WeaponType() const { return Unbuilt(); }
void Item::UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) { Unbuilt(); }
bool Item::HasCustomAimControls() const { return Unbuilt(); }
AimPosition Item::UpdateAimControls(const Vector2& aimAxes, int16_t level) { return Unbuilt(); }
void Item::FinishAimControls(bool isCancel) { Unbuilt(); }
bool Item::IsChanneledAbility() const { return Unbuilt(); }

}  // namespace Kalvora
