#include "combat/SimulateLaunchDamageEntityData.h"

#include "core/GameInstance.h"

namespace Kalvora {

using State = SimulateLaunchDamageEntityState;

BaseSkill* SimulateLaunchDamageEntityData::GetSkill() const {
  return Has(State::IsSkill) ? GameInstance::Skills().Get(skillDataId) : nullptr;
}

void SimulateLaunchDamageEntityData::Serialize(ByteWriter& writer) const {
  writer.Write(state);
  writer.Write(randomSeed);
  if (Has(State::IsSkill)) {
    writer.WritePackedInt(skillDataId);
    writer.WritePackedShort(skillLevel);
    writer.WritePackedUInt(targetObjectId);
  }
  aimPosition.Serialize(writer);
  writer.WritePackedLong(time);
}

void SimulateLaunchDamageEntityData::Deserialize(ByteReader& reader) {
  *this = {};
  state = reader.Read<State>();
  randomSeed = reader.Read<uint8_t>();
  if (Has(State::IsSkill)) {
    skillDataId = reader.ReadPackedInt();
    skillLevel = reader.ReadPackedShort();
    targetObjectId = reader.ReadPackedUInt();
  }
  aimPosition.Deserialize(reader);
  time = reader.ReadPackedLong();
}

}  // namespace Kalvora
