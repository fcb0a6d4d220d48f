// What a hit leaves behind: worn weapons and armour, hit points drained, status effects on both sides.
#include <array>

#include "character/CharacterDataCache.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/DefaultGameplayRule.h"
#include "core/GameInstance.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/ItemExtension.h"
#include "world/objects/HarvestableEntity.h"

namespace Kalvora {

// ---------------------------------------------------------------- wear

namespace {

struct Wear {
  float weapon, shield, armor;
};
Wear GetWear(const DefaultGameplayRule& rule, CombatAmountType type) {
  switch (type) {
    case CombatAmountType::Miss:
      return {rule.missDecreaseWeaponDurability, rule.missDecreaseShieldDurability, rule.missDecreaseArmorDurability};
    case CombatAmountType::CriticalDamage:
      return {rule.criticalDecreaseWeaponDurability, rule.criticalDecreaseShieldDurability,
              rule.criticalDecreaseArmorDurability};
    case CombatAmountType::BlockedDamage:
      return {rule.blockedDecreaseWeaponDurability, rule.blockedDecreaseShieldDurability,
              rule.blockedDecreaseArmorDurability};
    default:
      return {rule.normalDecreaseWeaponDurability, rule.normalDecreaseShieldDurability,
              rule.normalDecreaseArmorDurability};
  }
}

// Tells whether it is gone.
bool DecreaseDurability(CharacterItem& item, float amount) {
  const bool isBroken = item.durability - amount <= 0;
  item.durability = std::max(item.durability - amount, 0.0f);
  return isBroken && item.GetEquipmentItem()->DestroyIfBroken();
}

// Of what is in the hands and of this kind: weapons, or shields.
template <class Item>
void DecreaseHandsDurability(ICharacterData& character, float amount, Item* (CharacterItem::*kind)() const) {
  const EquipWeaponsPtr hands = character.EquipWeapons();
  if (amount == 0) return;
  bool isWorn = false;
  for (CharacterItemPtr* hand : {&hands->rightHand, &hands->leftHand}) {
    if (IsEmptySlot(*hand) || !((**hand).*kind)() || (*hand)->GetMaxDurability() <= 0) continue;
    if (DecreaseDurability(**hand, amount)) *hand = std::make_shared<CharacterItem>();
    isWorn = true;
  }
  if (isWorn) character.SetEquipWeapons(hands);  // tells the others
}
void DecreaseWeaponsDurability(ICharacterData& character, float amount) {
  DecreaseHandsDurability(character, amount, &CharacterItem::GetWeaponItem);
}
void DecreaseShieldsDurability(ICharacterData& character, float amount) {
  DecreaseHandsDurability(character, amount, &CharacterItem::GetShieldItem);
}

void DecreaseEquipItemsDurability(ICharacterData& character, float amount) {
  CharacterItemList& items = character.EquipItems();
  if (amount == 0) return;
  for (int i = items.Count() - 1; i >= 0; --i) {
    const CharacterItemPtr item = items[i];
    if (!item || item->GetMaxDurability() <= 0) continue;
    if (DecreaseDurability(*item, amount)) items.RemoveAt(i);
    else items.Set(i, item);
  }
}

// ---------------------------------------------------------------- leech

int32_t Within(int64_t value, int32_t max) {
  return engine::SaturateTo<int32_t>(std::max<int64_t>(0, std::min<int64_t>(value, max)));
}

// Hit points come from nowhere; mana and stamina go from one to the other.
void Leech(BaseCharacterEntity& attacker, BaseCharacterEntity& receiver, int32_t damage) {
  const CharacterStats stats = CharacterDataCacheManager::GetCaches(attacker).stats;
  const auto share = [&](float rate) { return engine::CeilToInt(rate * static_cast<float>(damage)); };
  if (const int64_t hp = share(stats.hpLeechRate))
    attacker.SetCurrentHp(Within(attacker.CurrentHp() + hp, attacker.MaxHp()));
  if (const int64_t mp = share(stats.mpLeechRate)) {
    attacker.SetCurrentMp(Within(attacker.CurrentMp() + mp, attacker.MaxMp()));
    receiver.SetCurrentMp(Within(receiver.CurrentMp() - mp, receiver.MaxMp()));
  }
  if (const int64_t stamina = share(stats.staminaLeechRate)) {
    attacker.SetCurrentStamina(Within(attacker.CurrentStamina() + stamina, attacker.MaxStamina()));
    receiver.SetCurrentStamina(Within(receiver.CurrentStamina() - stamina, receiver.MaxStamina()));
  }
  if (attacker.IsDead()) attacker.ValidateRecovery(receiver.GetInfo());  // a negative one has cost its life
}

// ---------------------------------------------------------------- status effects

// What one side of a fight brings may give status effects to that side and to the other.
class Side {
 public:
  Side(BaseCharacterEntity& owner, BaseCharacterEntity& other, bool isAttacker)
      : owner_(owner), other_(other), isAttacker_(isAttacker) {}

  // Walks copies: a status effect may change the very lists it comes from.
  void GiveStatusEffects() const {
    for (const CharacterItemPtr& item : std::vector(owner_.EquipItems().Items())) Give(item);
    const EquipWeaponsPtr hands = owner_.EquipWeapons();
    for (const CharacterItemPtr& item : std::array{hands->rightHand, hands->leftHand}) Give(item);
    for (const CharacterBuffPtr& buff : std::vector(owner_.Buffs().Items())) Give(buff->GetBuff(), buff->level);
    for (const auto& [skill, level] : SkillMap(CharacterDataCacheManager::GetCaches(owner_).skills))
      if (skill->IsPassive()) Give(skill->Buff(), level);
  }

 private:
  void Give(const CharacterItemPtr& item) const {
    const IEquipmentItem* equipment = NotEmptySlot(item) ? item->GetEquipmentItem() : nullptr;
    if (!equipment) return;
    if (isAttacker_) {
      ItemExtension::ApplySelfStatusEffectsWhenAttacking(equipment, item->level, info_, &owner_);
      ItemExtension::ApplyEnemyStatusEffectsWhenAttacking(equipment, item->level, info_, &other_);
    } else {
      ItemExtension::ApplySelfStatusEffectsWhenAttacked(equipment, item->level, info_, &owner_);
      ItemExtension::ApplyEnemyStatusEffectsWhenAttacked(equipment, item->level, info_, &other_);
    }
    for (const int32_t socket : std::vector(item->sockets))
      if (const auto* enhancer = dynamic_cast<const ISocketEnhancerItem*>(GameInstance::Items().Get(socket)))
        Give(*enhancer);
  }
  void Give(const ISocketEnhancerItem& enhancer) const {
    if (isAttacker_) {
      ItemExtension::ApplySelfStatusEffectsWhenAttacking(&enhancer, info_, &owner_);
      ItemExtension::ApplyEnemyStatusEffectsWhenAttacking(&enhancer, info_, &other_);
    } else {
      ItemExtension::ApplySelfStatusEffectsWhenAttacked(&enhancer, info_, &owner_);
      ItemExtension::ApplyEnemyStatusEffectsWhenAttacked(&enhancer, info_, &other_);
    }
  }
  void Give(const Buff& buff, int16_t level) const {
    if (isAttacker_) {
      BuffExtension::ApplySelfStatusEffectsWhenAttacking(buff, level, info_, &owner_);
      BuffExtension::ApplyEnemyStatusEffectsWhenAttacking(buff, level, info_, &other_);
    } else {
      BuffExtension::ApplySelfStatusEffectsWhenAttacked(buff, level, info_, &owner_);
      BuffExtension::ApplyEnemyStatusEffectsWhenAttacked(buff, level, info_, &other_);
    }
  }

  BaseCharacterEntity& owner_;
  BaseCharacterEntity& other_;
  const bool isAttacker_;
  const EntityInfo info_ = owner_.GetInfo();
};

}  // namespace

// ---------------------------------------------------------------- the hit is done

void DefaultGameplayRule::OnCharacterReceivedDamage(BaseCharacterEntity* attacker, BaseCharacterEntity& damageReceiver,
                                                    CombatAmountType combatAmountType, int32_t damage, const HitWith&) {
  const Wear wear = GetWear(*this, combatAmountType);
  if (attacker) {
    DecreaseWeaponsDurability(*attacker, wear.weapon);
    if (!attacker->IsDead()) Leech(*attacker, damageReceiver, damage);  // its last arrow must not raise it
    const Side attacking(*attacker, damageReceiver, true), attacked(damageReceiver, *attacker, false);
    attacking.GiveStatusEffects();
    attacked.GiveStatusEffects();
  }
  DecreaseShieldsDurability(damageReceiver, wear.shield);
  DecreaseEquipItemsDurability(damageReceiver, wear.armor);
}

void DefaultGameplayRule::OnHarvestableReceivedDamage(BaseCharacterEntity* attacker, HarvestableEntity&,
                                                      CombatAmountType combatAmountType, int32_t, const HitWith&) {
  if (attacker) DecreaseWeaponsDurability(*attacker, GetWear(*this, combatAmountType).weapon);
}

}  // namespace Kalvora
