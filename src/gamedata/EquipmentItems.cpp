#include "gamedata/EquipmentItems.h"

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

namespace Kalvora {

static const engine::Register<ArmorItem, ShieldItem, WeaponItem, AmmoItem, SocketEnhancerItem, JunkItem> registered;

void BaseEquipmentItem::Describe(ClassBuilder<BaseEquipmentItem>& item) { DescribeEquipment(item); }
void BaseDefendEquipmentItem::Describe(ClassBuilder<BaseDefendEquipmentItem>& item) {
  item.Fields<&BaseDefendEquipmentItem::armorAmount>();
}
void ArmorItem::Describe(ClassBuilder<ArmorItem>& item) { item.Fields<&ArmorItem::armorType>(); }
void WeaponItem::Describe(ClassBuilder<WeaponItem>& item) {
  item.Fields<&WeaponItem::offHandEquipmentModels, &WeaponItem::launchClip, &WeaponItem::launchClips,
              &WeaponItem::reloadClip, &WeaponItem::reloadClips, &WeaponItem::emptyClip, &WeaponItem::emptyClips>();
  DescribeWeapon(item);
}
void AmmoItem::Describe(ClassBuilder<AmmoItem>& item) {
  item.Fields<&AmmoItem::ammoType, &AmmoItem::increaseDamages>();
}
void SocketEnhancerItem::Describe(ClassBuilder<SocketEnhancerItem>& item) {
  item.Fields<&SocketEnhancerItem::socketEnhanceEffect>();
  DescribeStatusEffects(item);
}

void BaseEquipmentItem::PrepareRelatesData() { Unbuilt(); }
void BaseDefendEquipmentItem::PrepareRelatesData() { Unbuilt(); }
std::string ArmorItem::TypeTitle() const { return Unbuilt(); }
void ArmorItem::PrepareRelatesData() { Unbuilt(); }
std::string ShieldItem::TypeTitle() const { return Unbuilt(); }
engine::AudioClip* WeaponItem::LaunchClip() const { return Unbuilt(); }
engine::AudioClip* WeaponItem::ReloadClip() const { return Unbuilt(); }
engine::AudioClip* WeaponItem::EmptyClip() const { return Unbuilt(); }
std::string WeaponItem::TypeTitle() const { return Unbuilt(); }
bool WeaponItem::Validate() { return Unbuilt(); }
void WeaponItem::PrepareRelatesData() { Unbuilt(); }
std::string AmmoItem::TypeTitle() const { return Unbuilt(); }
void AmmoItem::PrepareRelatesData() { Unbuilt(); }
std::string SocketEnhancerItem::TypeTitle() const { return Unbuilt(); }
void SocketEnhancerItem::PrepareRelatesData() { Unbuilt(); }
std::string JunkItem::TypeTitle() const { return Unbuilt(); }

}  // namespace Kalvora
