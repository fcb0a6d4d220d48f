#include "online/map/MMOServerPartyMessageHandlers.h"

namespace Kalvora::MMO {

using engine::Task;
using enum UITextKeys;

static const engine::Register<MMOServerPartyMessageHandlers> registered;

Task<int32_t> MMOServerPartyMessageHandlers::SaveNew(PartyData party, Ref<Player>, UITextKeys& refusal) {
  MapPersistence& persistence = Map().Persistence();
  refusal = persistence.IsReady() ? UI_ERROR_JOINED_ANOTHER_PARTY : UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (!persistence.IsReady()) co_return 0;
  const auto made = co_await persistence.Ask(
      Ref<Player>(), Types::RequestCreateParty,
      {.ShareExp = party.shareExp, .ShareItem = party.shareItem, .LeaderCharacterId = party.leaderId});
  co_return made.code == engine::AckCode::Success ? made.response.PartyData.id : 0;
}

Task<bool> MMOServerPartyMessageHandlers::Save(UpdatePartyMessage& change, UITextKeys& refusal) {
  using enum UpdatePartyMessage::UpdateType;
  bool isSaved = false;
  if (change.type == ChangeLeader)
    isSaved = co_await AskDatabase(Types::RequestUpdatePartyLeader, {change.id, change.characterId}, refusal);
  else if (change.type == Setting)
    isSaved = co_await AskDatabase(Types::RequestUpdateParty, {change.id, change.shareExp, change.shareItem}, refusal);
  else if (change.type == Terminate) isSaved = co_await AskDatabase(Types::RequestDeleteParty, {change.id}, refusal);
  if (isSaved) Tell(change);
  co_return isSaved;
}

Task<bool> MMOServerPartyMessageHandlers::Save(UpdateSocialMemberMessage& change, UITextKeys& refusal) {
  const bool joins = change.type == MemberChange::UpdateType::Add;
  const bool isSaved =
      joins ? co_await AskDatabase(Types::RequestUpdateCharacterParty, {change.socialId, change.character}, refusal)
            : co_await AskDatabase(Types::RequestClearCharacterParty, {change.character.id, change.socialId}, refusal);
  co_return co_await Settle(isSaved, change, UI_ERROR_PARTY_MEMBER_REACHED_LIMIT, UI_ERROR_JOINED_ANOTHER_PARTY,
                            refusal);
}

Task<PartyData> MMOServerPartyMessageHandlers::Read(int32_t id) {
  co_return (co_await Map().Persistence().Ask(Ref<Player>(), Types::RequestReadParty, {id})).response.PartyData;
}
void MMOServerPartyMessageHandlers::PutIntoMemory(const PartyData& party) {
  GameInstance::ServerPartyHandlers()->SetParty(party.id, party);
}

}  // namespace Kalvora::MMO
