// Parties of the online game.
#pragma once

#include "online/map/SharedGroups.h"
#include "server/BaseServerPartyMessageHandlers.h"

namespace Kalvora::MMO {

class MMOServerPartyMessageHandlers
    : public Described<MMOServerPartyMessageHandlers,
                       SharedGroups<BaseServerPartyMessageHandlers, PartyKind, MMOMessageTypes::UpdateParty,
                                    MMOMessageTypes::UpdatePartyMember>> {
 protected:
  engine::Task<int32_t> SaveNew(PartyData party, Ref<Player> leader, UITextKeys& refusal) override;
  Done Save(UpdatePartyMessage& change, UITextKeys& refusal) override;
  Done Save(UpdateSocialMemberMessage& change, UITextKeys& refusal) override;
  engine::Task<PartyData> Read(int32_t id) override;
  void PutIntoMemory(const PartyData& party) override;
};

}  // namespace Kalvora::MMO
