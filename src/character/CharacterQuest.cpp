#include "character/CharacterQuest.h"

#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"

namespace Kalvora {

const CharacterQuestPtr CharacterQuest::Empty = std::make_shared<CharacterQuest>();

CharacterQuestPtr CharacterQuest::Create(const Quest& quest) { return Unbuilt(); }
Quest* CharacterQuest::GetQuest() const { return Unbuilt(); }
bool CharacterQuest::AddKillMonster(const BaseMonsterCharacterEntity& monster, int32_t killCount) { return Unbuilt(); }
bool CharacterQuest::AddKillMonster(int32_t monsterDataId, int32_t killCount) { return Unbuilt(); }
int32_t CharacterQuest::GetProgress(const IPlayerCharacterData& character, int32_t taskIndex, std::string& targetTitle,
                                    int32_t& targetProgress, bool& isComplete) const {
  return Unbuilt();
}
bool CharacterQuest::IsAllTasksDone(const IPlayerCharacterData& character) const { return Unbuilt(); }
bool CharacterQuest::IsAllTasksDoneAndIsCompletingTarget(const IPlayerCharacterData& character,
                                                         const NpcEntity* npc) const {
  return Unbuilt();
}
void CharacterQuest::Serialize(ByteWriter& writer) const { Unbuilt(); }
void CharacterQuest::Deserialize(ByteReader& reader) { Unbuilt(); }
std::string CharacterQuest::WriteKilledMonsters() const { return Unbuilt(); }
void CharacterQuest::ReadKilledMonsters(std::string_view text) { Unbuilt(); }
std::string CharacterQuest::WriteCompletedTasks() const { return Unbuilt(); }
void CharacterQuest::ReadCompletedTasks(std::string_view text) { Unbuilt(); }

}  // namespace Kalvora
