#include "world/BasePlayerCharacterEntity.h"

#include "core/Unbuilt.h"
#include "entities/EntityInfo.h"

namespace Kalvora {

static const engine::Register<BasePlayerCharacterEntity> registered;

EntityInfo BasePlayerCharacterEntity::GetInfo() const {
  return {.type = std::string(EntityTypes::Player),
          .objectId = ObjectId(),
          .id = Id(),
          .dataId = DataId(),
          .factionId = FactionId(),
          .partyId = PartyId(),
          .guildId = GuildId(),
          .isInSafeArea = IsInSafeArea()};
}
void BasePlayerCharacterEntity::AcceptQuest(int32_t questDataId) { Unbuilt(); }
void BasePlayerCharacterEntity::AbandonQuest(int32_t questDataId) { Unbuilt(); }
bool BasePlayerCharacterEntity::CompleteQuest(int32_t questDataId, uint8_t selectedRewardIndex) { return Unbuilt(); }
void BasePlayerCharacterEntity::CallOwnerShowQuestRewardItemSelection(int32_t questDataId) { Unbuilt(); }
void BasePlayerCharacterEntity::CallOwnerShowNpcRefineItem() { Unbuilt(); }
void BasePlayerCharacterEntity::CallOwnerShowNpcDismantleItem() { Unbuilt(); }
void BasePlayerCharacterEntity::CallOwnerShowNpcRepairItem() { Unbuilt(); }

}  // namespace Kalvora
