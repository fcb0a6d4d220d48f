// What can be asked of the database service, by name.
#include "online/database/DatabaseNetworkManager.h"

namespace Kalvora::MMO {

template <class Record>
using Answered = DatabaseNetworkManager::Answered<Record>;
using engine::EmptyMessage;

Answered<ValidateUserLoginResp> DatabaseNetworkManager::ValidateUserLoginAsync(ValidateUserLoginReq asked,
                                                                               std::string address) {
  return Ask(Types::RequestValidateUserLogin, std::move(asked), {.extra = [address](ByteWriter& writer) {
               writer.WriteBytes({reinterpret_cast<const uint8_t*>(address.data()), address.size()});
             }});
}
Answered<ValidateAccessTokenResp> DatabaseNetworkManager::ValidateAccessTokenAsync(ValidateAccessTokenReq asked) {
  return Ask(Types::RequestValidateAccessToken, std::move(asked));
}
Answered<GetUserLevelResp> DatabaseNetworkManager::GetUserLevelAsync(GetUserLevelReq asked) {
  return Ask(Types::RequestGetUserLevel, std::move(asked));
}
Answered<GoldResp> DatabaseNetworkManager::GetGoldAsync(GetGoldReq asked) {
  return Ask(Types::RequestGetGold, std::move(asked));
}
Answered<GoldResp> DatabaseNetworkManager::ChangeGoldAsync(ChangeGoldReq asked) {
  return Ask(Types::RequestChangeGold, std::move(asked));
}
Answered<CashResp> DatabaseNetworkManager::GetCashAsync(GetCashReq asked) {
  return Ask(Types::RequestGetCash, std::move(asked));
}
Answered<CashResp> DatabaseNetworkManager::ChangeCashAsync(ChangeCashReq asked) {
  return Ask(Types::RequestChangeCash, std::move(asked));
}
Answered<EmptyMessage> DatabaseNetworkManager::UpdateAccessTokenAsync(UpdateAccessTokenReq asked) {
  return Ask(Types::RequestUpdateAccessToken, std::move(asked));
}
Answered<EmptyMessage> DatabaseNetworkManager::CreateUserLoginAsync(CreateUserLoginReq asked) {
  return Ask(Types::RequestCreateUserLogin, std::move(asked));
}
Answered<FindUsernameResp> DatabaseNetworkManager::FindUsernameAsync(FindUsernameReq asked) {
  return Ask(Types::RequestFindUsername, std::move(asked));
}
Answered<CharacterResp> DatabaseNetworkManager::CreateCharacterAsync(CreateCharacterReq asked) {
  return Ask(Types::RequestCreateCharacter, std::move(asked));
}
Answered<CharacterResp> DatabaseNetworkManager::ReadCharacterAsync(ReadCharacterReq asked) {
  return Ask(Types::RequestReadCharacter, std::move(asked));
}
Answered<CharactersResp> DatabaseNetworkManager::ReadCharactersAsync(ReadCharactersReq asked) {
  return Ask(Types::RequestReadCharacters, std::move(asked));
}
Answered<CharacterResp> DatabaseNetworkManager::UpdateCharacterAsync(UpdateCharacterReq asked) {
  return Ask(Types::RequestUpdateCharacter, std::move(asked));
}
Answered<EmptyMessage> DatabaseNetworkManager::DeleteCharacterAsync(DeleteCharacterReq asked) {
  return Ask(Types::RequestDeleteCharacter, std::move(asked));
}
Answered<FindCharacterNameResp> DatabaseNetworkManager::FindCharacterNameAsync(FindCharacterNameReq asked) {
  return Ask(Types::RequestFindCharacterName, std::move(asked));
}
Answered<SocialCharactersResp> DatabaseNetworkManager::FindCharactersAsync(FindCharacterNameReq asked) {
  return Ask(Types::RequestFindCharacters, std::move(asked));
}
Answered<SocialCharactersResp> DatabaseNetworkManager::CreateFriendAsync(CreateFriendReq asked) {
  return Ask(Types::RequestCreateFriend, std::move(asked));
}
Answered<SocialCharactersResp> DatabaseNetworkManager::DeleteFriendAsync(DeleteFriendReq asked) {
  return Ask(Types::RequestDeleteFriend, std::move(asked));
}
Answered<SocialCharactersResp> DatabaseNetworkManager::ReadFriendsAsync(ReadFriendsReq asked) {
  return Ask(Types::RequestReadFriends, std::move(asked));
}
Answered<BuildingResp> DatabaseNetworkManager::CreateBuildingAsync(CreateBuildingReq asked) {
  return Ask(Types::RequestCreateBuilding, std::move(asked));
}
Answered<BuildingResp> DatabaseNetworkManager::UpdateBuildingAsync(UpdateBuildingReq asked) {
  return Ask(Types::RequestUpdateBuilding, std::move(asked));
}
Answered<EmptyMessage> DatabaseNetworkManager::DeleteBuildingAsync(DeleteBuildingReq asked) {
  return Ask(Types::RequestDeleteBuilding, std::move(asked));
}
Answered<BuildingsResp> DatabaseNetworkManager::ReadBuildingsAsync(ReadBuildingsReq asked) {
  return Ask(Types::RequestReadBuildings, std::move(asked));
}
Answered<PartyResp> DatabaseNetworkManager::CreatePartyAsync(CreatePartyReq asked) {
  return Ask(Types::RequestCreateParty, std::move(asked));
}
Answered<PartyResp> DatabaseNetworkManager::UpdatePartyAsync(UpdatePartyReq asked) {
  return Ask(Types::RequestUpdateParty, std::move(asked));
}
Answered<PartyResp> DatabaseNetworkManager::UpdatePartyLeaderAsync(UpdatePartyLeaderReq asked) {
  return Ask(Types::RequestUpdatePartyLeader, std::move(asked));
}
Answered<EmptyMessage> DatabaseNetworkManager::DeletePartyAsync(DeletePartyReq asked) {
  return Ask(Types::RequestDeleteParty, std::move(asked));
}
Answered<PartyResp> DatabaseNetworkManager::UpdateCharacterPartyAsync(UpdateCharacterPartyReq asked) {
  return Ask(Types::RequestUpdateCharacterParty, std::move(asked));
}
Answered<EmptyMessage> DatabaseNetworkManager::ClearCharacterPartyAsync(ClearCharacterPartyReq asked) {
  return Ask(Types::RequestClearCharacterParty, std::move(asked));
}
Answered<PartyResp> DatabaseNetworkManager::ReadPartyAsync(ReadPartyReq asked) {
  return Ask(Types::RequestReadParty, std::move(asked));
}
Answered<GuildResp> DatabaseNetworkManager::CreateGuildAsync(CreateGuildReq asked) {
  return Ask(Types::RequestCreateGuild, std::move(asked));
}
Answered<GuildResp> DatabaseNetworkManager::UpdateGuildLeaderAsync(UpdateGuildLeaderReq asked) {
  return Ask(Types::RequestUpdateGuildLeader, std::move(asked));
}
Answered<GuildResp> DatabaseNetworkManager::UpdateGuildMessageAsync(UpdateGuildMessageReq asked) {
  return Ask(Types::RequestUpdateGuildMessage, std::move(asked));
}
Answered<GuildResp> DatabaseNetworkManager::UpdateGuildRoleAsync(UpdateGuildRoleReq asked) {
  return Ask(Types::RequestUpdateGuildRole, std::move(asked));
}
Answered<GuildResp> DatabaseNetworkManager::UpdateGuildMemberRoleAsync(UpdateGuildMemberRoleReq asked) {
  return Ask(Types::RequestUpdateGuildMemberRole, std::move(asked));
}
Answered<EmptyMessage> DatabaseNetworkManager::DeleteGuildAsync(DeleteGuildReq asked) {
  return Ask(Types::RequestDeleteGuild, std::move(asked));
}
Answered<GuildResp> DatabaseNetworkManager::UpdateCharacterGuildAsync(UpdateCharacterGuildReq asked) {
  return Ask(Types::RequestUpdateCharacterGuild, std::move(asked));
}
Answered<EmptyMessage> DatabaseNetworkManager::ClearCharacterGuildAsync(ClearCharacterGuildReq asked) {
  return Ask(Types::RequestClearCharacterGuild, std::move(asked));
}
Answered<FindGuildNameResp> DatabaseNetworkManager::FindGuildNameAsync(FindGuildNameReq asked) {
  return Ask(Types::RequestFindGuildName, std::move(asked));
}
Answered<GuildResp> DatabaseNetworkManager::ReadGuildAsync(ReadGuildReq asked) {
  return Ask(Types::RequestReadGuild, std::move(asked));
}
Answered<GuildResp> DatabaseNetworkManager::IncreaseGuildExpAsync(IncreaseGuildExpReq asked) {
  return Ask(Types::RequestIncreaseGuildExp, std::move(asked));
}
Answered<GuildResp> DatabaseNetworkManager::AddGuildSkillAsync(AddGuildSkillReq asked) {
  return Ask(Types::RequestAddGuildSkill, std::move(asked));
}
Answered<GuildGoldResp> DatabaseNetworkManager::GetGuildGoldAsync(GetGuildGoldReq asked) {
  return Ask(Types::RequestGetGuildGold, std::move(asked));
}
Answered<GuildGoldResp> DatabaseNetworkManager::ChangeGuildGoldAsync(ChangeGuildGoldReq asked) {
  return Ask(Types::RequestChangeGuildGold, std::move(asked));
}
Answered<ReadStorageItemsResp> DatabaseNetworkManager::ReadStorageItemsAsync(ReadStorageItemsReq asked) {
  return Ask(Types::RequestReadStorageItems, std::move(asked));
}
Answered<MoveItemToStorageResp> DatabaseNetworkManager::MoveItemToStorageAsync(MoveItemToStorageReq asked) {
  return Ask(Types::RequestMoveItemToStorage, std::move(asked));
}
Answered<MoveItemFromStorageResp> DatabaseNetworkManager::MoveItemFromStorageAsync(MoveItemFromStorageReq asked) {
  return Ask(Types::RequestMoveItemFromStorage, std::move(asked));
}
Answered<SwapOrMergeStorageItemResp> DatabaseNetworkManager::SwapOrMergeStorageItemAsync(
    SwapOrMergeStorageItemReq asked) {
  return Ask(Types::RequestSwapOrMergeStorageItem, std::move(asked));
}
Answered<IncreaseStorageItemsResp> DatabaseNetworkManager::IncreaseStorageItemsAsync(IncreaseStorageItemsReq asked) {
  return Ask(Types::RequestIncreaseStorageItems, std::move(asked));
}
Answered<DecreaseStorageItemsResp> DatabaseNetworkManager::DecreaseStorageItemsAsync(DecreaseStorageItemsReq asked) {
  return Ask(Types::RequestDecreaseStorageItems, std::move(asked));
}
Answered<MailListResp> DatabaseNetworkManager::MailListAsync(MailListReq asked) {
  return Ask(Types::RequestMailList, std::move(asked));
}
Answered<UpdateReadMailStateResp> DatabaseNetworkManager::UpdateReadMailStateAsync(UpdateReadMailStateReq asked) {
  return Ask(Types::RequestUpdateReadMailState, std::move(asked));
}
Answered<UpdateClaimMailItemsStateResp> DatabaseNetworkManager::UpdateClaimMailItemsStateAsync(
    UpdateClaimMailItemsStateReq asked) {
  return Ask(Types::RequestUpdateClaimMailItemsState, std::move(asked));
}
Answered<UpdateDeleteMailStateResp> DatabaseNetworkManager::UpdateDeleteMailStateAsync(UpdateDeleteMailStateReq asked) {
  return Ask(Types::RequestUpdateDeleteMailState, std::move(asked));
}
Answered<SendMailResp> DatabaseNetworkManager::SendMailAsync(SendMailReq asked) {
  return Ask(Types::RequestSendMail, std::move(asked));
}
Answered<GetMailResp> DatabaseNetworkManager::GetMailAsync(GetMailReq asked) {
  return Ask(Types::RequestGetMail, std::move(asked));
}
Answered<GetIdByCharacterNameResp> DatabaseNetworkManager::GetIdByCharacterNameAsync(GetIdByCharacterNameReq asked) {
  return Ask(Types::RequestGetIdByCharacterName, std::move(asked));
}
Answered<GetUserIdByCharacterNameResp> DatabaseNetworkManager::GetUserIdByCharacterNameAsync(
    GetUserIdByCharacterNameReq asked) {
  return Ask(Types::RequestGetUserIdByCharacterName, std::move(asked));
}
Answered<GuildResp> DatabaseNetworkManager::UpdateGuildMessage2Async(UpdateGuildMessageReq asked) {
  return Ask(Types::RequestUpdateGuildMessage2, std::move(asked));
}
Answered<GuildResp> DatabaseNetworkManager::UpdateGuildOptionsAsync(UpdateGuildOptionsReq asked) {
  return Ask(Types::RequestUpdateGuildOptions, std::move(asked));
}
Answered<GuildResp> DatabaseNetworkManager::UpdateGuildAutoAcceptRequestsAsync(UpdateGuildAutoAcceptRequestsReq asked) {
  return Ask(Types::RequestUpdateGuildAutoAcceptRequests, std::move(asked));
}
Answered<GetMailNotificationCountResp> DatabaseNetworkManager::GetMailsCountAsync(GetMailNotificationCountReq asked) {
  return Ask(Types::RequestGetMailNotificationCount, std::move(asked));
}
Answered<GetUserUnbanTimeResp> DatabaseNetworkManager::GetUserUnbanTimeAsync(GetUserUnbanTimeReq asked) {
  return Ask(Types::RequestGetUserUnbanTime, std::move(asked));
}
Answered<EmptyMessage> DatabaseNetworkManager::SetUserUnbanTimeByCharacterNameAsync(
    SetUserUnbanTimeByCharacterNameReq asked) {
  return Ask(Types::RequestSetUserUnbanTimeByCharacterName, std::move(asked));
}
Answered<EmptyMessage> DatabaseNetworkManager::SetCharacterUnmuteTimeByNameAsync(
    SetCharacterUnmuteTimeByNameReq asked) {
  return Ask(Types::RequestSetCharacterUnmuteTimeByName, std::move(asked));
}
Answered<GetSummonBuffsResp> DatabaseNetworkManager::GetSummonBuffsAsync(GetSummonBuffsReq asked) {
  return Ask(Types::RequestGetSummonBuffs, std::move(asked));
}
Answered<EmptyMessage> DatabaseNetworkManager::SetSummonBuffsAsync(SetSummonBuffsReq asked) {
  return Ask(Types::RequestSetSummonBuffs, std::move(asked));
}
Answered<ValidateEmailVerificationResp> DatabaseNetworkManager::ValidateEmailVerificationAsync(
    ValidateEmailVerificationReq asked) {
  return Ask(Types::RequestValidateEmailVerification, std::move(asked));
}
Answered<FindEmailResp> DatabaseNetworkManager::FindEmailAsync(FindEmailReq asked) {
  return Ask(Types::RequestFindEmail, std::move(asked));
}

}  // namespace Kalvora::MMO
