#include "character/PlayerCharacterDataExtension.h"

#include "core/Unbuilt.h"

namespace Kalvora::PlayerCharacterDataExtension {

void SerializeCharacterData(const IPlayerCharacterData& character, ByteWriter& writer,
                            const CharacterSections& sections) {
  Unbuilt();
}
bool DeserializeCharacterData(IPlayerCharacterData& character, ByteReader& reader, const CharacterSections& sections) {
  return Unbuilt();
}
void CloneTo(const IPlayerCharacterData& from, IPlayerCharacterData& to) { Unbuilt(); }
int32_t IndexOfHotkey(const IPlayerCharacterData& character, std::string_view hotkeyId) { return Unbuilt(); }
int32_t IndexOfQuest(const IPlayerCharacterData& character, int32_t dataId) { return Unbuilt(); }
int32_t IndexOfCurrency(const IPlayerCharacterData& character, int32_t dataId) { return Unbuilt(); }
void ClearParty(IPlayerCharacterData& character) { Unbuilt(); }
void ClearGuild(IPlayerCharacterData& character) { Unbuilt(); }
bool IsMuting(const IPlayerCharacterData& character) { return Unbuilt(); }

}  // namespace Kalvora::PlayerCharacterDataExtension
