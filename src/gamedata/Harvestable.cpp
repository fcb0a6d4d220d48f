#include "gamedata/Harvestable.h"

#include "core/GameInstance.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"

namespace Kalvora {

static const engine::Register<Harvestable> registered;

void HarvestEffectiveness::Describe(ClassBuilder<HarvestEffectiveness>& effectiveness) {
  effectiveness.Fields<&HarvestEffectiveness::weaponType, &HarvestEffectiveness::damageEffectiveness,
                       &HarvestEffectiveness::items>();
}
void SkillHarvestEffectiveness::Describe(ClassBuilder<SkillHarvestEffectiveness>& effectiveness) {
  effectiveness.Fields<&SkillHarvestEffectiveness::skill, &SkillHarvestEffectiveness::damageEffectiveness,
                       &SkillHarvestEffectiveness::items>();
}
void Harvestable::Describe(ClassBuilder<Harvestable>& harvestable) {
  harvestable.Fields<&Harvestable::harvestEffectivenesses, &Harvestable::skillHarvestEffectivenesses,
                     &Harvestable::expPerDamage>();
}

const OrderedMap<WeaponType*, const HarvestEffectiveness*>& Harvestable::CacheHarvestEffectivenesses() const {
  return GetCaches().weapons;
}
const OrderedMap<WeaponType*, Harvestable::Drops>& Harvestable::CacheHarvestItems() const {
  return GetCaches().weaponItems;
}
const OrderedMap<BaseSkill*, const SkillHarvestEffectiveness*>& Harvestable::CacheSkillHarvestEffectivenesses() const {
  return GetCaches().skills;
}
const OrderedMap<BaseSkill*, Harvestable::Drops>& Harvestable::CacheSkillHarvestItems() const {
  return GetCaches().skillItems;
}

// What can drop at all; a line written twice counts once.
static Harvestable::Drops GetDrops(const std::vector<ItemDropByWeight>& items) {
  Harvestable::Drops drops;
  for (const ItemDropByWeight& item : items) {
    const auto isSame = [&](const auto& drop) {
      return drop.first->item == item.item && drop.first->amountPerDamage == item.amountPerDamage &&
             drop.first->randomWeight == item.randomWeight;
    };
    if (item.item && item.amountPerDamage > 0 && item.randomWeight >= 1 && std::ranges::none_of(drops, isSame))
      drops.TryAdd(&item, item.randomWeight);
  }
  return drops;
}

const Harvestable::Caches& Harvestable::GetCaches() const {
  if (caches_) return *caches_;
  caches_.emplace();
  for (const HarvestEffectiveness& entry : harvestEffectivenesses) {
    if (!entry.weaponType || entry.damageEffectiveness <= 0) continue;
    caches_->weapons[entry.weaponType] = &entry;
    caches_->weaponItems[entry.weaponType] = GetDrops(entry.items);
  }
  for (const SkillHarvestEffectiveness& entry : skillHarvestEffectivenesses) {
    if (!entry.skill || entry.damageEffectiveness <= 0) continue;
    caches_->skills[entry.skill] = &entry;
    caches_->skillItems[entry.skill] = GetDrops(entry.items);
  }
  return *caches_;
}

void Harvestable::PrepareRelatesData() {
  BaseGameData::PrepareRelatesData();
  for (const HarvestEffectiveness& entry : harvestEffectivenesses) GameInstance::AddItems(entry.items);
  for (const SkillHarvestEffectiveness& entry : skillHarvestEffectivenesses) GameInstance::AddItems(entry.items);
  GameInstance::AddSkills(skillHarvestEffectivenesses);
}

}  // namespace Kalvora
