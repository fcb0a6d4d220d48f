#include "character/CharacterItem.h"

#include "character/CharacterStats.h"
#include "core/Ranges.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
#include "gamedata/EquipmentTypes.h"

namespace Kalvora {

float CharacterItem::GetEquipmentStatsRate() const { return Unbuilt(); }
std::pair<DamageElement*, float> CharacterItem::GetArmorAmount() const { return Unbuilt(); }
std::pair<DamageElement*, MinMaxFloat> CharacterItem::GetDamageAmount(const ICharacterData& character) const {
  return Unbuilt();
}
CharacterStats CharacterItem::GetIncreaseStats() const { return Unbuilt(); }
CharacterStats CharacterItem::GetIncreaseStatsRate() const { return Unbuilt(); }
AttributeMap CharacterItem::GetIncreaseAttributes() const { return Unbuilt(); }
AttributeMap CharacterItem::GetIncreaseAttributesRate() const { return Unbuilt(); }
ElementMap CharacterItem::GetIncreaseResistances() const { return Unbuilt(); }
ElementMap CharacterItem::GetIncreaseArmors() const { return Unbuilt(); }
DamageMap CharacterItem::GetIncreaseDamages() const { return Unbuilt(); }
SkillMap CharacterItem::GetIncreaseSkills() const { return Unbuilt(); }
CharacterStats CharacterItem::GetSocketsIncreaseStats() const { return Unbuilt(); }
CharacterStats CharacterItem::GetSocketsIncreaseStatsRate() const { return Unbuilt(); }
AttributeMap CharacterItem::GetSocketsIncreaseAttributes() const { return Unbuilt(); }
AttributeMap CharacterItem::GetSocketsIncreaseAttributesRate() const { return Unbuilt(); }
ElementMap CharacterItem::GetSocketsIncreaseResistances() const { return Unbuilt(); }
ElementMap CharacterItem::GetSocketsIncreaseArmors() const { return Unbuilt(); }
DamageMap CharacterItem::GetSocketsIncreaseDamages() const { return Unbuilt(); }
SkillMap CharacterItem::GetSocketsIncreaseSkills() const { return Unbuilt(); }

}  // namespace Kalvora
