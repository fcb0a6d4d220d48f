// What a character wears and holds, shoots, and puts into its sockets; and what it can only sell.
#pragma once

#include "gamedata/BaseItem.h"
#include "gamedata/EquipmentParts.h"

namespace Kalvora {

// Joins the item base with EquipmentPart, which holds the equipment fields and answers the
// interface from them. What is left here is wiring: Describe names the part's fields, and
// PrepareRelatesData registers what they refer to.
class BaseEquipmentItem : public Described<BaseEquipmentItem, BaseItem>, public EquipmentPart {
 public:
  static void Describe(ClassBuilder<BaseEquipmentItem>& item);
  void PrepareRelatesData() override;
};

// Has no PrepareRelatesData of its own, so armour and shields reach the one in BaseEquipmentItem
// through it.
class BaseDefendEquipmentItem : public Described<BaseDefendEquipmentItem, BaseEquipmentItem>,
                                public virtual IDefendEquipmentItem {
 public:
  static void Describe(ClassBuilder<BaseDefendEquipmentItem>& item);
  ArmorIncremental armorAmount;

  const ArmorIncremental& ArmorAmount() const override { return armorAmount; }
};

class ArmorItem : public Described<ArmorItem, BaseDefendEquipmentItem>, public virtual IArmorItem {
 public:
  static void Describe(ClassBuilder<ArmorItem>& item);
  // The class keyword is needed because the accessor below bears the type's name and hides it
  // inside this class. The enum keyword before ItemType is there for the same reason.
  class ArmorType* armorType = nullptr;

  class ArmorType* ArmorType() const override { return armorType; }
  std::string TypeTitle() const override;
  enum ItemType ItemType() const override { return ItemType::Armor; }
  void PrepareRelatesData() override;
};

// Adds no fields and so has no Describe; the armour amount and the equipment fields come from its
// bases.
class ShieldItem : public Described<ShieldItem, BaseDefendEquipmentItem>, public virtual IShieldItem {
 public:
  std::string TypeTitle() const override;
  enum ItemType ItemType() const override { return ItemType::Shield; }
};

// Takes the weapon figures from WeaponPart and adds the off-hand models and sounds, which that
// part does not hold.
class WeaponItem : public Described<WeaponItem, BaseEquipmentItem>, public WeaponPart {
 public:
  static void Describe(ClassBuilder<WeaponItem>& item);
  std::vector<EquipmentModel> offHandEquipmentModels;
  // One of each is played, any of them. The single clips are an older form and move into the lists.
  engine::AudioClip* launchClip = nullptr;
  // LaunchClip() picks from this list and does not look at launchClip; the reload and empty lists
  // work the same way.
  std::vector<engine::AudioClip*> launchClips;
  engine::AudioClip* reloadClip = nullptr;
  std::vector<engine::AudioClip*> reloadClips;
  engine::AudioClip* emptyClip = nullptr;
  std::vector<engine::AudioClip*> emptyClips;

  const std::vector<EquipmentModel>& OffHandEquipmentModels() const override { return offHandEquipmentModels; }
  engine::AudioClip* LaunchClip() const override;
  engine::AudioClip* ReloadClip() const override;
  engine::AudioClip* EmptyClip() const override;
  std::string TypeTitle() const override;
  enum ItemType ItemType() const override { return ItemType::Weapon; }
  // Returns true if the base reported a change or a single clip was set. Run again at once, it
  // finds no single clip to move.
  bool Validate() override;
  void PrepareRelatesData() override;
};

class AmmoItem : public Described<AmmoItem, BaseItem>, public virtual IAmmoItem {
 public:
  static void Describe(ClassBuilder<AmmoItem>& item);
  class AmmoType* ammoType = nullptr;
  std::vector<DamageIncremental> increaseDamages;

  class AmmoType* AmmoType() const override { return ammoType; }
  const std::vector<DamageIncremental>& IncreaseDamages() const override { return increaseDamages; }
  std::string TypeTitle() const override;
  enum ItemType ItemType() const override { return ItemType::Ammo; }
  void PrepareRelatesData() override;
};

// Uses StatusEffectsPart directly, without EquipmentPart, so it has to describe and register the
// status effects itself.
class SocketEnhancerItem : public Described<SocketEnhancerItem, BaseItem>,
                           public virtual ISocketEnhancerItem,
                           public StatusEffectsPart {
 public:
  static void Describe(ClassBuilder<SocketEnhancerItem>& item);
  EquipmentBonus socketEnhanceEffect;

  const EquipmentBonus& SocketEnhanceEffect() const override { return socketEnhanceEffect; }
  std::string TypeTitle() const override;
  enum ItemType ItemType() const override { return ItemType::SocketEnhancer; }
  void PrepareRelatesData() override;
};

// Holds no data beyond BaseItem, so it needs neither Describe nor registration.
class JunkItem : public Described<JunkItem, BaseItem> {
 public:
  std::string TypeTitle() const override;
  enum ItemType ItemType() const override { return ItemType::Junk; }
};

}  // namespace Kalvora
