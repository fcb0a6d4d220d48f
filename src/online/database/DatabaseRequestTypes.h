// All requests of the database service. The numbers are sent over the network: never change or reuse one.
#pragma once

#include "engine/net/NetworkLink.h"
#include "online/database/DatabaseRecords.h"

namespace Kalvora::MMO {

struct DatabaseRequestTypes {
  template <class Asked, class Answered>
  using Request = engine::Request<Asked, Answered>;
  using EmptyMessage = engine::EmptyMessage;

  static constexpr Request<ValidateUserLoginReq, ValidateUserLoginResp> RequestValidateUserLogin{1};
  static constexpr Request<ValidateAccessTokenReq, ValidateAccessTokenResp> RequestValidateAccessToken{2};
  static constexpr Request<GetUserLevelReq, GetUserLevelResp> RequestGetUserLevel{3};
  static constexpr Request<GetGoldReq, GoldResp> RequestGetGold{4};
  static constexpr Request<ChangeGoldReq, GoldResp> RequestChangeGold{5};
  static constexpr Request<GetCashReq, CashResp> RequestGetCash{6};
  static constexpr Request<ChangeCashReq, CashResp> RequestChangeCash{7};
  static constexpr Request<UpdateAccessTokenReq, EmptyMessage> RequestUpdateAccessToken{8};
  static constexpr Request<CreateUserLoginReq, EmptyMessage> RequestCreateUserLogin{9};
  static constexpr Request<FindUsernameReq, FindUsernameResp> RequestFindUsername{10};
  static constexpr Request<CreateCharacterReq, CharacterResp> RequestCreateCharacter{11};
  static constexpr Request<ReadCharacterReq, CharacterResp> RequestReadCharacter{12};
  static constexpr Request<ReadCharactersReq, CharactersResp> RequestReadCharacters{13};
  static constexpr Request<UpdateCharacterReq, CharacterResp> RequestUpdateCharacter{14};
  static constexpr Request<DeleteCharacterReq, EmptyMessage> RequestDeleteCharacter{15};
  static constexpr Request<FindCharacterNameReq, FindCharacterNameResp> RequestFindCharacterName{16};
  static constexpr Request<FindCharacterNameReq, SocialCharactersResp> RequestFindCharacters{17};
  static constexpr Request<CreateFriendReq, SocialCharactersResp> RequestCreateFriend{18};
  static constexpr Request<DeleteFriendReq, SocialCharactersResp> RequestDeleteFriend{19};
  static constexpr Request<ReadFriendsReq, SocialCharactersResp> RequestReadFriends{20};
  static constexpr Request<CreateBuildingReq, BuildingResp> RequestCreateBuilding{21};
  static constexpr Request<UpdateBuildingReq, BuildingResp> RequestUpdateBuilding{22};
  static constexpr Request<DeleteBuildingReq, EmptyMessage> RequestDeleteBuilding{23};
  static constexpr Request<ReadBuildingsReq, BuildingsResp> RequestReadBuildings{24};
  static constexpr Request<CreatePartyReq, PartyResp> RequestCreateParty{25};
  static constexpr Request<UpdatePartyReq, PartyResp> RequestUpdateParty{26};
  static constexpr Request<UpdatePartyLeaderReq, PartyResp> RequestUpdatePartyLeader{27};
  static constexpr Request<DeletePartyReq, EmptyMessage> RequestDeleteParty{28};
  static constexpr Request<UpdateCharacterPartyReq, PartyResp> RequestUpdateCharacterParty{29};
  static constexpr Request<ClearCharacterPartyReq, EmptyMessage> RequestClearCharacterParty{30};
  static constexpr Request<ReadPartyReq, PartyResp> RequestReadParty{31};
  static constexpr Request<CreateGuildReq, GuildResp> RequestCreateGuild{32};
  static constexpr Request<UpdateGuildLeaderReq, GuildResp> RequestUpdateGuildLeader{33};
  static constexpr Request<UpdateGuildMessageReq, GuildResp> RequestUpdateGuildMessage{34};
  static constexpr Request<UpdateGuildRoleReq, GuildResp> RequestUpdateGuildRole{35};
  static constexpr Request<UpdateGuildMemberRoleReq, GuildResp> RequestUpdateGuildMemberRole{36};
  static constexpr Request<DeleteGuildReq, EmptyMessage> RequestDeleteGuild{37};
  static constexpr Request<UpdateCharacterGuildReq, GuildResp> RequestUpdateCharacterGuild{38};
  static constexpr Request<ClearCharacterGuildReq, EmptyMessage> RequestClearCharacterGuild{39};
  static constexpr Request<FindGuildNameReq, FindGuildNameResp> RequestFindGuildName{40};
  static constexpr Request<ReadGuildReq, GuildResp> RequestReadGuild{41};
  static constexpr Request<IncreaseGuildExpReq, GuildResp> RequestIncreaseGuildExp{42};
  static constexpr Request<AddGuildSkillReq, GuildResp> RequestAddGuildSkill{43};
  static constexpr Request<GetGuildGoldReq, GuildGoldResp> RequestGetGuildGold{44};
  static constexpr Request<ChangeGuildGoldReq, GuildGoldResp> RequestChangeGuildGold{45};
  static constexpr Request<ReadStorageItemsReq, ReadStorageItemsResp> RequestReadStorageItems{46};
  static constexpr Request<MoveItemToStorageReq, MoveItemToStorageResp> RequestMoveItemToStorage{47};
  static constexpr Request<MoveItemFromStorageReq, MoveItemFromStorageResp> RequestMoveItemFromStorage{48};
  static constexpr Request<SwapOrMergeStorageItemReq, SwapOrMergeStorageItemResp> RequestSwapOrMergeStorageItem{49};
  static constexpr Request<IncreaseStorageItemsReq, IncreaseStorageItemsResp> RequestIncreaseStorageItems{50};
  static constexpr Request<DecreaseStorageItemsReq, DecreaseStorageItemsResp> RequestDecreaseStorageItems{51};
  static constexpr Request<MailListReq, MailListResp> RequestMailList{52};
  static constexpr Request<UpdateReadMailStateReq, UpdateReadMailStateResp> RequestUpdateReadMailState{53};
  static constexpr Request<UpdateClaimMailItemsStateReq, UpdateClaimMailItemsStateResp>
      RequestUpdateClaimMailItemsState{54};
  static constexpr Request<UpdateDeleteMailStateReq, UpdateDeleteMailStateResp> RequestUpdateDeleteMailState{55};
  static constexpr Request<SendMailReq, SendMailResp> RequestSendMail{56};
  static constexpr Request<GetMailReq, GetMailResp> RequestGetMail{57};
  static constexpr Request<GetIdByCharacterNameReq, GetIdByCharacterNameResp> RequestGetIdByCharacterName{58};
  static constexpr Request<GetUserIdByCharacterNameReq, GetUserIdByCharacterNameResp> RequestGetUserIdByCharacterName{
      59};
  static constexpr Request<UpdateGuildMessageReq, GuildResp> RequestUpdateGuildMessage2{60};
  static constexpr Request<UpdateGuildScoreReq, GuildResp> RequestUpdateGuildScore{61};
  static constexpr Request<UpdateGuildOptionsReq, GuildResp> RequestUpdateGuildOptions{62};
  static constexpr Request<UpdateGuildAutoAcceptRequestsReq, GuildResp> RequestUpdateGuildAutoAcceptRequests{67};
  static constexpr Request<UpdateGuildRankReq, GuildResp> RequestUpdateGuildRank{68};
  static constexpr Request<GetMailNotificationCountReq, GetMailNotificationCountResp> RequestGetMailNotificationCount{
      69};
  static constexpr Request<GetUserUnbanTimeReq, GetUserUnbanTimeResp> RequestGetUserUnbanTime{70};
  static constexpr Request<SetUserUnbanTimeByCharacterNameReq, EmptyMessage> RequestSetUserUnbanTimeByCharacterName{71};
  static constexpr Request<SetCharacterUnmuteTimeByNameReq, EmptyMessage> RequestSetCharacterUnmuteTimeByName{72};
  static constexpr Request<GetSummonBuffsReq, GetSummonBuffsResp> RequestGetSummonBuffs{73};
  static constexpr Request<SetSummonBuffsReq, EmptyMessage> RequestSetSummonBuffs{74};
  static constexpr Request<ValidateEmailVerificationReq, ValidateEmailVerificationResp>
      RequestValidateEmailVerification{75};
  static constexpr Request<FindEmailReq, FindEmailResp> RequestFindEmail{76};
  static constexpr Request<FindGuildsReq, GuildListResp> RequestFindGuilds{77};
  static constexpr Request<EmptyMessage, EmptyMessage> RequestSave{78};  // SaveTransaction.h
};

}  // namespace Kalvora::MMO
