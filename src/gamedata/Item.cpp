#include "gamedata/Item.h"

#include "combat/BaseMonsterCharacterEntity.h"
#include "core/Amounts.h"
#include "core/GameInstance.h"
#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "engine/sound/AudioClip.h"
#include "gamedata/AimPosition.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/Buff.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/ItemUses.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/StatusEffect.h"
#include "gamedata/WeaponAbilities.h"
#include "inventory/PlayerProgress.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/VehicleEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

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

std::string Item::TypeTitle() const {
  switch (itemType) {
    case LegacyItemType::Junk:
      return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_JUNK);
    case LegacyItemType::Armor:
      return ArmorType() ? ArmorType()->Title() : LanguageManager::GetUnknowTitle();
    case LegacyItemType::Weapon:
      return WeaponType() ? WeaponType()->Title() : LanguageManager::GetUnknowTitle();
    case LegacyItemType::Shield:
      return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_SHIELD);
    case LegacyItemType::Potion:
    case LegacyItemType::AttributeIncrease:
    case LegacyItemType::AttributeReset:
    case LegacyItemType::SkillLearn:
    case LegacyItemType::SkillReset:
      return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_POTION);
    case LegacyItemType::Ammo:
      return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_AMMO);
    case LegacyItemType::Building:
      return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_BUILDING);
    case LegacyItemType::Pet:
      return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_PET);
    case LegacyItemType::SocketEnhancer:
      return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_SOCKET_ENHANCER);
    case LegacyItemType::Mount:
      return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_MOUNT);
    case LegacyItemType::Skill:
      return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_SKILL);
  }
  return LanguageManager::GetUnknowTitle();
}

class ArmorType* Item::ArmorType() const {
  const GameInstance* game = GameInstance::Singleton();
  return armorType || !game ? armorType : game->defaultArmorType;
}
class WeaponType* Item::WeaponType() const {
  const GameInstance* game = GameInstance::Singleton();
  return weaponType || !game ? weaponType : game->defaultWeaponType;
}

Item& Item::GenerateDefaultItem(class WeaponType& type) {
  SetName(std::string(GameDataConst::DEFAULT_WEAPON_ID));
  defaultTitle = GameDataConst::DEFAULT_WEAPON_TITLE;
  itemType = LegacyItemType::Weapon;
  weaponType = &type;
  damageAmount = {nullptr, {{1, 1}, {0, 0}}};
  harvestDamageAmount = {{1, 1}, {0, 0}};
  return *this;
}

void Item::PrepareRelatesData() {
  BaseItem::PrepareRelatesData();
  GameInstance::AddBuildingEntities({buildingEntity});
  GameInstance::AddCharacterEntities({Ref<BaseCharacterEntity>(petEntity)});
  GameInstance::AddVehicleEntities({mountEntity});
  RegisterEquipmentRelates();
  GameInstance::AddDamageElements({damageAmount.damageElement});
  GameInstance::AddSkills({skillLevel.skill});
  GameInstance::AddPoolingWeaponLaunchEffects(subEquipmentModels);
  GameInstance::AddArmorTypes({ArmorType()});
  GameInstance::AddWeaponTypes({WeaponType()});
  GameInstance::AddAmmoTypes({ammoType});
  buff.PrepareRelatesData();
  GameInstance::MigrateEquipmentEntities(subEquipmentModels);
}

// ---------------------------------------------------------------- using it

// Raises, teaches or gives back points; the character's rules take the item.
static void UseOnPoints(const Item& item, BasePlayerCharacterEntity& player, int16_t itemIndex) {
  using namespace PlayerCharacterDataExtension;
  if (!player.CanUseItem()) return;
  UITextKeys refusal = UITextKeys::NONE;
  bool isDone = true;
  if (item.itemType == LegacyItemType::AttributeReset) {
    ResetAttributes(player, itemIndex);
  } else if (item.itemType == LegacyItemType::SkillReset) {
    ResetSkills(player, itemIndex);
  } else if (item.itemType == LegacyItemType::AttributeIncrease && item.attributeAmount.attribute) {
    const auto [attribute, amount] = item.attributeAmount;
    isDone = AddAttribute(player, refusal, attribute->DataId(), engine::TruncateTo<int16_t>(amount), itemIndex);
  } else if (item.itemType == LegacyItemType::SkillLearn && item.skillLevel.skill) {
    const auto [skill, level] = item.skillLevel;
    isDone = AddSkill(player, refusal, skill->DataId(), level, itemIndex);
  }
  if (!isDone) player.SendGameMessage(refusal);
}

void Item::UseItem(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItemPtr& item) {
  switch (itemType) {
    case LegacyItemType::Potion:
      return ItemUses::Drink(character, itemIndex, *item);
    case LegacyItemType::Pet:
      return ItemUses::CallPet(character, itemIndex, *item);
    case LegacyItemType::Mount:
      return ItemUses::Mount(character, *item, mountEntity);
    case LegacyItemType::AttributeIncrease:
    case LegacyItemType::AttributeReset:
    case LegacyItemType::SkillLearn:
    case LegacyItemType::SkillReset:
      if (auto* player = engine::Cast<BasePlayerCharacterEntity>(&character)) UseOnPoints(*this, *player, itemIndex);
      return;
    default:
      return;  // buildings and skills: their components do it
  }
}

// ---------------------------------------------------------------- aiming it

static BaseSkill* AimedSkill(const Item& item) {
  return item.itemType == LegacyItemType::Skill ? item.skillLevel.skill : nullptr;
}

bool Item::HasCustomAimControls() const {
  const BaseSkill* skill = AimedSkill(*this);
  return itemType == LegacyItemType::Building || (skill && skill->HasCustomAimControls());
}
AimPosition Item::UpdateAimControls(const Vector2& aimAxes, int16_t) {
  if (BaseSkill* skill = AimedSkill(*this)) return skill->UpdateAimControls(aimAxes, skillLevel.level);
  auto* controller = BasePlayerCharacterController::Singleton();
  if (itemType != LegacyItemType::Building || !controller) return {};
  return controller->UpdateBuildAimControls(aimAxes, buildingEntity);
}
void Item::FinishAimControls(bool isCancel) {
  if (BaseSkill* skill = AimedSkill(*this)) return skill->FinishAimControls(isCancel);
  auto* controller = BasePlayerCharacterController::Singleton();
  if (itemType == LegacyItemType::Building && controller) controller->FinishBuildAimControls(isCancel);
}
bool Item::IsChanneledAbility() const {
  const BaseSkill* skill = AimedSkill(*this);
  return skill && skill->IsChanneledAbility();
}

}  // namespace Kalvora
