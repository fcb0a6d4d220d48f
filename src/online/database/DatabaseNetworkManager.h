// The database service of the online game, and how the other servers call it. One program runs it as a server; all
// others as a client, which stays connected by itself:
//
//   database->KeepConnected(address, port);
//   const auto found = co_await database->GetGoldAsync({.UserId = userId});
//   if (found.code != AckCode::Success) ...                                  its values mean nothing then
//
// Always look at the code: an answer that never came is as empty as that of somebody who has nothing. Error means that
// the service has refused and nothing has changed, Timeout that nobody knows: ask again later.
//
// Only programs of this machine can reach the service, unless transportOptions.onlyFrom names others; and it answers
// only those who know the cluster's secret.
#pragma once

#include "engine/net/NetworkManager.h"
#include "online/database/BaseDatabase.h"
#include "online/database/DatabaseRequestTypes.h"
#include "online/database/KeptTogether.h"

namespace Kalvora::MMO {

class DatabaseService;

class DatabaseNetworkManager : public engine::Described<DatabaseNetworkManager, engine::NetworkManager> {
 public:
  using Types = DatabaseRequestTypes;
  using EmptyMessage = engine::EmptyMessage;
  template <class Record>
  using Answered = engine::Task<engine::Answer<Record>>;
  static void Describe(ClassBuilder<DatabaseNetworkManager>& manager);
  DatabaseNetworkManager();
  ~DatabaseNetworkManager() override;

  // ---- the service
  Ref<BaseDatabase> database;                      // the one in use
  std::vector<Ref<BaseDatabase>> databaseOptions;  // to choose from

  // ---- for whoever calls it
  void KeepConnected(const std::string& address, int32_t port);

  // Any request, with what has to be kept together with it. Its answer's reader goes on with a KeptAnswer.
  template <class Asked, class Record>
  Answered<Record> Ask(engine::Request<Asked, Record> request, Asked asked, const KeptTogether* together = nullptr) {
    engine::RequestOptions options;
    if (together) options.extra = [together = *together](ByteWriter& writer) { engine::WriteWire(writer, together); };
    return Ask(request, std::move(asked), options);
  }
  template <class Asked, class Record>
  Answered<Record> Ask(engine::Request<Asked, Record> request, Asked asked, engine::RequestOptions options) {
    auto answer = co_await client.Ask(engine::SERVER_CONNECTION, request, std::move(asked), options);
    if (answer.code != engine::AckCode::Success) answer.response = {};
    co_return answer;
  }

  // address: where he comes from, in whatever form. Who has logged in from there before needn't wait for strangers.
  Answered<ValidateUserLoginResp> ValidateUserLoginAsync(ValidateUserLoginReq asked, std::string address = {}) {
    return Ask(Types::RequestValidateUserLogin, std::move(asked), {.extra = [address](ByteWriter& writer) {
                 writer.WriteBytes({reinterpret_cast<const uint8_t*>(address.data()), address.size()});
               }});
  }
  Answered<ValidateAccessTokenResp> ValidateAccessTokenAsync(ValidateAccessTokenReq asked) {
    return Ask(Types::RequestValidateAccessToken, std::move(asked));
  }
  Answered<GetUserLevelResp> GetUserLevelAsync(GetUserLevelReq asked) {
    return Ask(Types::RequestGetUserLevel, std::move(asked));
  }
  Answered<GoldResp> GetGoldAsync(GetGoldReq asked) { return Ask(Types::RequestGetGold, std::move(asked)); }
  Answered<GoldResp> ChangeGoldAsync(ChangeGoldReq asked) { return Ask(Types::RequestChangeGold, std::move(asked)); }
  Answered<CashResp> GetCashAsync(GetCashReq asked) { return Ask(Types::RequestGetCash, std::move(asked)); }
  Answered<CashResp> ChangeCashAsync(ChangeCashReq asked) { return Ask(Types::RequestChangeCash, std::move(asked)); }
  Answered<EmptyMessage> UpdateAccessTokenAsync(UpdateAccessTokenReq asked) {
    return Ask(Types::RequestUpdateAccessToken, std::move(asked));
  }
  Answered<EmptyMessage> CreateUserLoginAsync(CreateUserLoginReq asked) {
    return Ask(Types::RequestCreateUserLogin, std::move(asked));
  }
  Answered<FindUsernameResp> FindUsernameAsync(FindUsernameReq asked) {
    return Ask(Types::RequestFindUsername, std::move(asked));
  }
  Answered<CharacterResp> CreateCharacterAsync(CreateCharacterReq asked) {
    return Ask(Types::RequestCreateCharacter, std::move(asked));
  }
  Answered<CharacterResp> ReadCharacterAsync(ReadCharacterReq asked) {
    return Ask(Types::RequestReadCharacter, std::move(asked));
  }
  Answered<CharactersResp> ReadCharactersAsync(ReadCharactersReq asked) {
    return Ask(Types::RequestReadCharacters, std::move(asked));
  }
  Answered<CharacterResp> UpdateCharacterAsync(UpdateCharacterReq asked) {
    return Ask(Types::RequestUpdateCharacter, std::move(asked));
  }
  Answered<EmptyMessage> DeleteCharacterAsync(DeleteCharacterReq asked) {
    return Ask(Types::RequestDeleteCharacter, std::move(asked));
  }
  Answered<FindCharacterNameResp> FindCharacterNameAsync(FindCharacterNameReq asked) {
    return Ask(Types::RequestFindCharacterName, std::move(asked));
  }
  Answered<SocialCharactersResp> FindCharactersAsync(FindCharacterNameReq asked) {
    return Ask(Types::RequestFindCharacters, std::move(asked));
  }
  Answered<SocialCharactersResp> CreateFriendAsync(CreateFriendReq asked) {
    return Ask(Types::RequestCreateFriend, std::move(asked));
  }
  Answered<SocialCharactersResp> DeleteFriendAsync(DeleteFriendReq asked) {
    return Ask(Types::RequestDeleteFriend, std::move(asked));
  }
  Answered<SocialCharactersResp> ReadFriendsAsync(ReadFriendsReq asked) {
    return Ask(Types::RequestReadFriends, std::move(asked));
  }
  Answered<BuildingResp> CreateBuildingAsync(CreateBuildingReq asked) {
    return Ask(Types::RequestCreateBuilding, std::move(asked));
  }
  Answered<BuildingResp> UpdateBuildingAsync(UpdateBuildingReq asked) {
    return Ask(Types::RequestUpdateBuilding, std::move(asked));
  }
  Answered<EmptyMessage> DeleteBuildingAsync(DeleteBuildingReq asked) {
    return Ask(Types::RequestDeleteBuilding, std::move(asked));
  }
  Answered<BuildingsResp> ReadBuildingsAsync(ReadBuildingsReq asked) {
    return Ask(Types::RequestReadBuildings, std::move(asked));
  }
  Answered<PartyResp> CreatePartyAsync(CreatePartyReq asked) {
    return Ask(Types::RequestCreateParty, std::move(asked));
  }
  Answered<PartyResp> UpdatePartyAsync(UpdatePartyReq asked) {
    return Ask(Types::RequestUpdateParty, std::move(asked));
  }
  Answered<PartyResp> UpdatePartyLeaderAsync(UpdatePartyLeaderReq asked) {
    return Ask(Types::RequestUpdatePartyLeader, std::move(asked));
  }
  Answered<EmptyMessage> DeletePartyAsync(DeletePartyReq asked) {
    return Ask(Types::RequestDeleteParty, std::move(asked));
  }
  Answered<PartyResp> UpdateCharacterPartyAsync(UpdateCharacterPartyReq asked) {
    return Ask(Types::RequestUpdateCharacterParty, std::move(asked));
  }
  Answered<EmptyMessage> ClearCharacterPartyAsync(ClearCharacterPartyReq asked) {
    return Ask(Types::RequestClearCharacterParty, std::move(asked));
  }
  Answered<PartyResp> ReadPartyAsync(ReadPartyReq asked) { return Ask(Types::RequestReadParty, std::move(asked)); }
  Answered<GuildResp> CreateGuildAsync(CreateGuildReq asked) {
    return Ask(Types::RequestCreateGuild, std::move(asked));
  }
  Answered<GuildResp> UpdateGuildLeaderAsync(UpdateGuildLeaderReq asked) {
    return Ask(Types::RequestUpdateGuildLeader, std::move(asked));
  }
  Answered<GuildResp> UpdateGuildMessageAsync(UpdateGuildMessageReq asked) {
    return Ask(Types::RequestUpdateGuildMessage, std::move(asked));
  }
  Answered<GuildResp> UpdateGuildRoleAsync(UpdateGuildRoleReq asked) {
    return Ask(Types::RequestUpdateGuildRole, std::move(asked));
  }
  Answered<GuildResp> UpdateGuildMemberRoleAsync(UpdateGuildMemberRoleReq asked) {
    return Ask(Types::RequestUpdateGuildMemberRole, std::move(asked));
  }
  Answered<EmptyMessage> DeleteGuildAsync(DeleteGuildReq asked) {
    return Ask(Types::RequestDeleteGuild, std::move(asked));
  }
  Answered<GuildResp> UpdateCharacterGuildAsync(UpdateCharacterGuildReq asked) {
    return Ask(Types::RequestUpdateCharacterGuild, std::move(asked));
  }
  Answered<EmptyMessage> ClearCharacterGuildAsync(ClearCharacterGuildReq asked) {
    return Ask(Types::RequestClearCharacterGuild, std::move(asked));
  }
  Answered<FindGuildNameResp> FindGuildNameAsync(FindGuildNameReq asked) {
    return Ask(Types::RequestFindGuildName, std::move(asked));
  }
  Answered<GuildResp> ReadGuildAsync(ReadGuildReq asked) { return Ask(Types::RequestReadGuild, std::move(asked)); }
  Answered<GuildResp> IncreaseGuildExpAsync(IncreaseGuildExpReq asked) {
    return Ask(Types::RequestIncreaseGuildExp, std::move(asked));
  }
  Answered<GuildResp> AddGuildSkillAsync(AddGuildSkillReq asked) {
    return Ask(Types::RequestAddGuildSkill, std::move(asked));
  }
  Answered<GuildGoldResp> GetGuildGoldAsync(GetGuildGoldReq asked) {
    return Ask(Types::RequestGetGuildGold, std::move(asked));
  }
  Answered<GuildGoldResp> ChangeGuildGoldAsync(ChangeGuildGoldReq asked) {
    return Ask(Types::RequestChangeGuildGold, std::move(asked));
  }
  Answered<ReadStorageItemsResp> ReadStorageItemsAsync(ReadStorageItemsReq asked) {
    return Ask(Types::RequestReadStorageItems, std::move(asked));
  }
  Answered<MoveItemToStorageResp> MoveItemToStorageAsync(MoveItemToStorageReq asked) {
    return Ask(Types::RequestMoveItemToStorage, std::move(asked));
  }
  Answered<MoveItemFromStorageResp> MoveItemFromStorageAsync(MoveItemFromStorageReq asked) {
    return Ask(Types::RequestMoveItemFromStorage, std::move(asked));
  }
  Answered<SwapOrMergeStorageItemResp> SwapOrMergeStorageItemAsync(SwapOrMergeStorageItemReq asked) {
    return Ask(Types::RequestSwapOrMergeStorageItem, std::move(asked));
  }
  Answered<IncreaseStorageItemsResp> IncreaseStorageItemsAsync(IncreaseStorageItemsReq asked) {
    return Ask(Types::RequestIncreaseStorageItems, std::move(asked));
  }
  Answered<DecreaseStorageItemsResp> DecreaseStorageItemsAsync(DecreaseStorageItemsReq asked) {
    return Ask(Types::RequestDecreaseStorageItems, std::move(asked));
  }
  Answered<MailListResp> MailListAsync(MailListReq asked) { return Ask(Types::RequestMailList, std::move(asked)); }
  Answered<UpdateReadMailStateResp> UpdateReadMailStateAsync(UpdateReadMailStateReq asked) {
    return Ask(Types::RequestUpdateReadMailState, std::move(asked));
  }
  Answered<UpdateClaimMailItemsStateResp> UpdateClaimMailItemsStateAsync(UpdateClaimMailItemsStateReq asked) {
    return Ask(Types::RequestUpdateClaimMailItemsState, std::move(asked));
  }
  Answered<UpdateDeleteMailStateResp> UpdateDeleteMailStateAsync(UpdateDeleteMailStateReq asked) {
    return Ask(Types::RequestUpdateDeleteMailState, std::move(asked));
  }
  Answered<SendMailResp> SendMailAsync(SendMailReq asked) { return Ask(Types::RequestSendMail, std::move(asked)); }
  Answered<GetMailResp> GetMailAsync(GetMailReq asked) { return Ask(Types::RequestGetMail, std::move(asked)); }
  Answered<GetIdByCharacterNameResp> GetIdByCharacterNameAsync(GetIdByCharacterNameReq asked) {
    return Ask(Types::RequestGetIdByCharacterName, std::move(asked));
  }
  Answered<GetUserIdByCharacterNameResp> GetUserIdByCharacterNameAsync(GetUserIdByCharacterNameReq asked) {
    return Ask(Types::RequestGetUserIdByCharacterName, std::move(asked));
  }
  Answered<GuildResp> UpdateGuildMessage2Async(UpdateGuildMessageReq asked) {
    return Ask(Types::RequestUpdateGuildMessage2, std::move(asked));
  }
  Answered<GuildResp> UpdateGuildOptionsAsync(UpdateGuildOptionsReq asked) {
    return Ask(Types::RequestUpdateGuildOptions, std::move(asked));
  }
  Answered<GuildResp> UpdateGuildAutoAcceptRequestsAsync(UpdateGuildAutoAcceptRequestsReq asked) {
    return Ask(Types::RequestUpdateGuildAutoAcceptRequests, std::move(asked));
  }
  Answered<GetMailNotificationCountResp> GetMailsCountAsync(GetMailNotificationCountReq asked) {
    return Ask(Types::RequestGetMailNotificationCount, std::move(asked));
  }
  Answered<GetUserUnbanTimeResp> GetUserUnbanTimeAsync(GetUserUnbanTimeReq asked) {
    return Ask(Types::RequestGetUserUnbanTime, std::move(asked));
  }
  Answered<EmptyMessage> SetUserUnbanTimeByCharacterNameAsync(SetUserUnbanTimeByCharacterNameReq asked) {
    return Ask(Types::RequestSetUserUnbanTimeByCharacterName, std::move(asked));
  }
  Answered<EmptyMessage> SetCharacterUnmuteTimeByNameAsync(SetCharacterUnmuteTimeByNameReq asked) {
    return Ask(Types::RequestSetCharacterUnmuteTimeByName, std::move(asked));
  }
  Answered<GetSummonBuffsResp> GetSummonBuffsAsync(GetSummonBuffsReq asked) {
    return Ask(Types::RequestGetSummonBuffs, std::move(asked));
  }
  Answered<EmptyMessage> SetSummonBuffsAsync(SetSummonBuffsReq asked) {
    return Ask(Types::RequestSetSummonBuffs, std::move(asked));
  }
  Answered<ValidateEmailVerificationResp> ValidateEmailVerificationAsync(ValidateEmailVerificationReq asked) {
    return Ask(Types::RequestValidateEmailVerification, std::move(asked));
  }
  Answered<FindEmailResp> FindEmailAsync(FindEmailReq asked) { return Ask(Types::RequestFindEmail, std::move(asked)); }

 protected:
  void Awake() override;
  void Update() override;
  void RegisterMessages() override;
  void OnStartServer() override;
  void OnClientConnected() override;

 private:
  engine::Task<> Keep(std::string address, int32_t port);

  std::unique_ptr<DatabaseService> service_;
  engine::Task<> keeping_;
};

}  // namespace Kalvora::MMO
