#include "combat/CharacterBuff.h"

#include "core/Unbuilt.h"

namespace Kalvora {

const CharacterBuffPtr CharacterBuff::Empty = std::make_shared<CharacterBuff>();

CharacterBuffPtr CharacterBuff::Create(BuffType type, int32_t dataId, int16_t level) { return Unbuilt(); }
void CharacterBuff::Apply(const EntityInfo& applier) { Unbuilt(); }
void CharacterBuff::Serialize(ByteWriter& writer) const { Unbuilt(); }
void CharacterBuff::Deserialize(ByteReader& reader) { Unbuilt(); }
const CharacterBuff::Cache& CharacterBuff::MakeCache() const { return Neutral<const CharacterBuff::Cache>(); }

}  // namespace Kalvora
