#include "character/CharacterItem.h"

#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"

namespace Kalvora {

const CharacterItemPtr CharacterItem::Empty = std::make_shared<CharacterItem>();

CharacterItemPtr CharacterItem::Create(int32_t dataId, int16_t level, int16_t amount) { return Unbuilt(); }
CharacterItemPtr CharacterItem::Create(const BaseItem& item, int16_t level, int16_t amount) { return Unbuilt(); }
CharacterItemPtr CharacterItem::CreateEmptySlot() { return Unbuilt(); }
CharacterItemPtr CharacterItem::Clone(bool generateNewId) const { return Unbuilt(); }
void CharacterItem::Serialize(ByteWriter& writer) const { Unbuilt(); }
void CharacterItem::Deserialize(ByteReader& reader) { Unbuilt(); }
int16_t CharacterItem::GetMaxStack() const { return Unbuilt(); }
float CharacterItem::GetMaxDurability() const { return Unbuilt(); }
bool CharacterItem::IsAmmoEmpty() const { return Unbuilt(); }
bool CharacterItem::IsAmmoFull() const { return Unbuilt(); }
int32_t CharacterItem::GetNextLevelExp() const { return Unbuilt(); }
std::string CharacterItem::WriteSockets(char separator) const { return Unbuilt(); }
void CharacterItem::ReadSockets(std::string_view text, char separator) { Unbuilt(); }
const CharacterItem::Views& CharacterItem::GetViews() const { return Neutral<const CharacterItem::Views>(); }

}  // namespace Kalvora
