#include "gamedata/SkillAttackPart.h"

#include "core/Ranges.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
#include "gamedata/EquipmentTypes.h"

namespace Kalvora {

const AttributeMap& SkillAttackPart::CacheEffectivenessAttributes() const { return Neutral<const AttributeMap>(); }
std::pair<DamageElement*, MinMaxFloat> SkillAttackPart::OwnDamageAmount(const ICharacterData& skillUser,
                                                                        int16_t level) const {
  return Unbuilt();
}

}  // namespace Kalvora
