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
void BasePlayerCharacterEntity::CallOwnerShowQuestRewardItemSelection(int32_t questDataId) { Unbuilt(); }
void BasePlayerCharacterEntity::CallOwnerShowNpcRefineItem() { Unbuilt(); }
void BasePlayerCharacterEntity::CallOwnerShowNpcDismantleItem() { Unbuilt(); }
void BasePlayerCharacterEntity::CallOwnerShowNpcRepairItem() { Unbuilt(); }

BasePlayerCharacterEntity::BasePlayerCharacterEntity() {
  currencies.onOperation.Add(
      this, [this](engine::ListOperation operation, int index) { onCurrenciesOperation.Raise(operation, index); });
}
BasePlayerCharacterEntity::~BasePlayerCharacterEntity() = default;

}  // namespace Kalvora
