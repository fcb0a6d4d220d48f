// A tree, a rock, a field: what hitting it yields, by the weapon or the skill that hits.
#pragma once

#include <optional>

#include "core/Amounts.h"
#include "core/BaseGameData.h"

namespace Kalvora {

struct HarvestEffectiveness {
  WeaponType* weaponType = nullptr;
  float damageEffectiveness = 0;
  std::vector<ItemDropByWeight> items;
  static void Describe(ClassBuilder<HarvestEffectiveness>& effectiveness);
};

struct SkillHarvestEffectiveness {
  BaseSkill* skill = nullptr;
  float damageEffectiveness = 0;
  std::vector<ItemDropByWeight> items;
  static void Describe(ClassBuilder<SkillHarvestEffectiveness>& effectiveness);
};

class Harvestable : public Described<Harvestable, BaseGameData> {
 public:
  static void Describe(ClassBuilder<Harvestable>& harvestable);
  std::vector<HarvestEffectiveness> harvestEffectivenesses;
  std::vector<SkillHarvestEffectiveness> skillHarvestEffectivenesses;
  int32_t expPerDamage = 0;

  // By weapon type and by skill, made when first asked for. The drops are weights to draw from.
  using Drops = OrderedMap<const ItemDropByWeight*, int32_t>;
  const OrderedMap<WeaponType*, const HarvestEffectiveness*>& CacheHarvestEffectivenesses() const;
  const OrderedMap<WeaponType*, Drops>& CacheHarvestItems() const;
  const OrderedMap<BaseSkill*, const SkillHarvestEffectiveness*>& CacheSkillHarvestEffectivenesses() const;
  const OrderedMap<BaseSkill*, Drops>& CacheSkillHarvestItems() const;
  void PrepareRelatesData() override;

 private:
  struct Caches {
    OrderedMap<WeaponType*, const HarvestEffectiveness*> weapons;
    OrderedMap<WeaponType*, Drops> weaponItems;
    OrderedMap<BaseSkill*, const SkillHarvestEffectiveness*> skills;
    OrderedMap<BaseSkill*, Drops> skillItems;
  };
  const Caches& GetCaches() const;
  mutable std::optional<Caches> caches_;
};

}  // namespace Kalvora
