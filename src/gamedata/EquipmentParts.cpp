#include "gamedata/EquipmentParts.h"

#include "core/Unbuilt.h"

namespace Kalvora {

const AttributeMap& EquipmentPart::RequireAttributeAmounts() const { return Neutral<const AttributeMap>(); }
void EquipmentPart::RegisterEquipmentRelates() const { Unbuilt(); }

}  // namespace Kalvora
