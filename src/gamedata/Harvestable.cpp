#include "gamedata/Harvestable.h"

#include "core/Amounts.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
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
  return Neutral<const OrderedMap<WeaponType*, const HarvestEffectiveness*>>();
}
const OrderedMap<WeaponType*, Harvestable::Drops>& Harvestable::CacheHarvestItems() const {
  return Neutral<const OrderedMap<WeaponType*, Harvestable::Drops>>();
}
const OrderedMap<BaseSkill*, const SkillHarvestEffectiveness*>& Harvestable::CacheSkillHarvestEffectivenesses() const {
  return Neutral<const OrderedMap<BaseSkill*, const SkillHarvestEffectiveness*>>();
}
const OrderedMap<BaseSkill*, Harvestable::Drops>& Harvestable::CacheSkillHarvestItems() const {
  return Neutral<const OrderedMap<BaseSkill*, Harvestable::Drops>>();
}
void Harvestable::PrepareRelatesData() { Unbuilt(); }
const Harvestable::Caches& Harvestable::GetCaches() const { return Neutral<const Harvestable::Caches>(); }

}  // namespace Kalvora
