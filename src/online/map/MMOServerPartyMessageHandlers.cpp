#include "online/map/MMOServerPartyMessageHandlers.h"

namespace Kalvora::MMO {

using engine::Task;

static const engine::Register<MMOServerPartyMessageHandlers> registered;

Task<int32_t> MMOServerPartyMessageHandlers::KeepNew(PartyData party, Ref<Player>) {
  const auto made = co_await Map().Keeper().Ask(
      Ref<Player>(), Types::RequestCreateParty,
      {.ShareExp = party.shareExp, .ShareItem = party.shareItem, .LeaderCharacterId = party.leaderId});
  co_return made.code == engine::AckCode::Success ? made.response.PartyData.id : 0;
}

Task<bool> MMOServerPartyMessageHandlers::Keep(UpdatePartyMessage change) {
  using enum UpdatePartyMessage::UpdateType;
  bool isKept = false;
  if (change.type == ChangeLeader)
    isKept = co_await Does(Types::RequestUpdatePartyLeader, {change.id, change.characterId});
  else if (change.type == Setting)
    isKept = co_await Does(Types::RequestUpdateParty, {change.id, change.shareExp, change.shareItem});
  else if (change.type == Terminate) isKept = co_await Does(Types::RequestDeleteParty, {change.id});
  if (isKept) Tell(change);
  co_return isKept;
}

Task<bool> MMOServerPartyMessageHandlers::Keep(UpdateSocialMemberMessage change) {
  const bool isKept = change.type == MemberChange::UpdateType::Add
                          ? co_await Does(Types::RequestUpdateCharacterParty, {change.socialId, change.character})
                          : co_await Does(Types::RequestClearCharacterParty, {change.character.id, change.socialId});
  if (isKept) Tell(change);
  co_return isKept;
}

Task<PartyData> MMOServerPartyMessageHandlers::Read(int32_t id) {
  co_return (co_await Map().Keeper().Ask(Ref<Player>(), Types::RequestReadParty, {id})).response.PartyData;
}
void MMOServerPartyMessageHandlers::Know(const PartyData& party) {
  GameInstance::ServerPartyHandlers()->SetParty(party.id, party);
}

}  // namespace Kalvora::MMO
