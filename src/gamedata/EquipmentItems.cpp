/*
 * Gives the item classes their type titles, their field lists for the class builder and the
 * registration of the game data they refer to. Every PrepareRelatesData here calls its base class
 * first and then adds its own references, so an armour item goes through the shared equipment
 * registration before its armour type is added. Weapon sounds are answered from the clip lists
 * alone; Validate moves a single clip into its list, so it has to run before such a clip can be
 * picked.
 */
#include "gamedata/EquipmentItems.h"

#include <algorithm>

#include "core/Amounts.h"
#include "core/GameInstance.h"
#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "engine/sound/AudioClip.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/Equipment.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/StatusEffect.h"
#include "gamedata/WeaponAbilities.h"
#include "presentation/control/settings/AudioManager.h"

namespace Kalvora {

// The constructor of this file-local object runs during static initialization. The two Base
// classes are not in the list; here they serve as bases for the others.
static const engine::Register<ArmorItem, ShieldItem, WeaponItem, AmmoItem, SocketEnhancerItem, JunkItem> registered;

void BaseEquipmentItem::Describe(ClassBuilder<BaseEquipmentItem>& item) { DescribeEquipment(item); }
void BaseDefendEquipmentItem::Describe(ClassBuilder<BaseDefendEquipmentItem>& item) {
  item.Fields<&BaseDefendEquipmentItem::armorAmount>();
}
void ArmorItem::Describe(ClassBuilder<ArmorItem>& item) { item.Fields<&ArmorItem::armorType>(); }
void WeaponItem::Describe(ClassBuilder<WeaponItem>& item) {
  item.Fields<&WeaponItem::offHandEquipmentModels, &WeaponItem::launchClip, &WeaponItem::launchClips,
              &WeaponItem::reloadClip, &WeaponItem::reloadClips, &WeaponItem::emptyClip, &WeaponItem::emptyClips>();
  // Adds the fields that come from WeaponPart. Those of EquipmentPart are named in
  // BaseEquipmentItem::Describe, with that class's own builder.
  DescribeWeapon(item);
}
void AmmoItem::Describe(ClassBuilder<AmmoItem>& item) {
  item.Fields<&AmmoItem::ammoType, &AmmoItem::increaseDamages>();
}
void SocketEnhancerItem::Describe(ClassBuilder<SocketEnhancerItem>& item) {
  item.Fields<&SocketEnhancerItem::socketEnhanceEffect>();
  DescribeStatusEffects(item);
}

// ---------------------------------------------------------------- armour and shields

template <class Type>
static std::string TitleOf(const Type* type) {
  // An item whose type is not set gets the fallback title instead of a null access.
  return type ? type->Title() : LanguageManager::GetUnknowTitle();
}

void BaseEquipmentItem::PrepareRelatesData() {
  BaseItem::PrepareRelatesData();
  RegisterEquipmentRelates();
}

std::string ArmorItem::TypeTitle() const { return TitleOf(armorType); }
void ArmorItem::PrepareRelatesData() {
  BaseDefendEquipmentItem::PrepareRelatesData();
  GameInstance::AddArmorTypes({armorType});
}

std::string ShieldItem::TypeTitle() const { return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_SHIELD); }

// ---------------------------------------------------------------- weapons

engine::AudioClip* WeaponItem::LaunchClip() const { return AudioManager::OneOf(launchClips); }
engine::AudioClip* WeaponItem::ReloadClip() const { return AudioManager::OneOf(reloadClips); }
engine::AudioClip* WeaponItem::EmptyClip() const { return AudioManager::OneOf(emptyClips); }

std::string WeaponItem::TypeTitle() const { return TitleOf(weaponType); }

// Appends the single clip unless the list already has it, and clears the field either way. With
// clips {a, b} and single c the list becomes {a, b, c}; a second call finds null and returns
// false.
static bool MoveInto(std::vector<engine::AudioClip*>& clips, engine::AudioClip*& single) {
  if (!single) return false;
  if (std::ranges::find(clips, single) == clips.end()) clips.push_back(single);
  single = nullptr;
  return true;
}
bool WeaponItem::Validate() {
  bool isChanged = BaseItem::Validate();
  // The |= operator evaluates its right side even when isChanged is already true, so each of the
  // three moves takes place. A short-circuiting || would skip the later ones.
  isChanged |= MoveInto(launchClips, launchClip);
  isChanged |= MoveInto(reloadClips, reloadClip);
  isChanged |= MoveInto(emptyClips, emptyClip);
  return isChanged;
}

void WeaponItem::PrepareRelatesData() {
  BaseEquipmentItem::PrepareRelatesData();
  GameInstance::AddDamageElements({damageAmount.damageElement});
  // The base call has already handled equipmentModels; the off-hand models are known only to this
  // class.
  GameInstance::AddPoolingWeaponLaunchEffects(offHandEquipmentModels);
  GameInstance::AddWeaponTypes({weaponType});
  GameInstance::MigrateEquipmentEntities(offHandEquipmentModels);
}

// ---------------------------------------------------------------- what goes with them

std::string AmmoItem::TypeTitle() const { return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_AMMO); }
void AmmoItem::PrepareRelatesData() {
  BaseItem::PrepareRelatesData();
  GameInstance::AddAmmoTypes({ammoType});
}

std::string SocketEnhancerItem::TypeTitle() const {
  return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_SOCKET_ENHANCER);
}
void SocketEnhancerItem::PrepareRelatesData() {
  BaseItem::PrepareRelatesData();
  RegisterStatusEffects();
}

std::string JunkItem::TypeTitle() const { return LanguageManager::GetText(UIItemTypeKeys::UI_ITEM_TYPE_JUNK); }

}  // namespace Kalvora
