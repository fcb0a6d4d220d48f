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
// Only programs of this machine can reach the service, unless transportOptions.onlyFrom names others.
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
  Answered<ValidateUserLoginResp> ValidateUserLoginAsync(ValidateUserLoginReq asked, std::string address = {});
  Answered<ValidateAccessTokenResp> ValidateAccessTokenAsync(ValidateAccessTokenReq asked);
  Answered<GetUserLevelResp> GetUserLevelAsync(GetUserLevelReq asked);
  Answered<GoldResp> GetGoldAsync(GetGoldReq asked);
  Answered<GoldResp> ChangeGoldAsync(ChangeGoldReq asked);
  Answered<CashResp> GetCashAsync(GetCashReq asked);
  Answered<CashResp> ChangeCashAsync(ChangeCashReq asked);
  Answered<EmptyMessage> UpdateAccessTokenAsync(UpdateAccessTokenReq asked);
  Answered<EmptyMessage> CreateUserLoginAsync(CreateUserLoginReq asked);
  Answered<FindUsernameResp> FindUsernameAsync(FindUsernameReq asked);
  Answered<CharacterResp> CreateCharacterAsync(CreateCharacterReq asked);
  Answered<CharacterResp> ReadCharacterAsync(ReadCharacterReq asked);
  Answered<CharactersResp> ReadCharactersAsync(ReadCharactersReq asked);
  Answered<CharacterResp> UpdateCharacterAsync(UpdateCharacterReq asked);
  Answered<EmptyMessage> DeleteCharacterAsync(DeleteCharacterReq asked);
  Answered<FindCharacterNameResp> FindCharacterNameAsync(FindCharacterNameReq asked);
  Answered<SocialCharactersResp> FindCharactersAsync(FindCharacterNameReq asked);
  Answered<SocialCharactersResp> CreateFriendAsync(CreateFriendReq asked);
  Answered<SocialCharactersResp> DeleteFriendAsync(DeleteFriendReq asked);
  Answered<SocialCharactersResp> ReadFriendsAsync(ReadFriendsReq asked);
  Answered<BuildingResp> CreateBuildingAsync(CreateBuildingReq asked);
  Answered<BuildingResp> UpdateBuildingAsync(UpdateBuildingReq asked);
  Answered<EmptyMessage> DeleteBuildingAsync(DeleteBuildingReq asked);
  Answered<BuildingsResp> ReadBuildingsAsync(ReadBuildingsReq asked);
  Answered<PartyResp> CreatePartyAsync(CreatePartyReq asked);
  Answered<PartyResp> UpdatePartyAsync(UpdatePartyReq asked);
  Answered<PartyResp> UpdatePartyLeaderAsync(UpdatePartyLeaderReq asked);
  Answered<EmptyMessage> DeletePartyAsync(DeletePartyReq asked);
  Answered<PartyResp> UpdateCharacterPartyAsync(UpdateCharacterPartyReq asked);
  Answered<EmptyMessage> ClearCharacterPartyAsync(ClearCharacterPartyReq asked);
  Answered<PartyResp> ReadPartyAsync(ReadPartyReq asked);
  Answered<GuildResp> CreateGuildAsync(CreateGuildReq asked);
  Answered<GuildResp> UpdateGuildLeaderAsync(UpdateGuildLeaderReq asked);
  Answered<GuildResp> UpdateGuildMessageAsync(UpdateGuildMessageReq asked);
  Answered<GuildResp> UpdateGuildRoleAsync(UpdateGuildRoleReq asked);
  Answered<GuildResp> UpdateGuildMemberRoleAsync(UpdateGuildMemberRoleReq asked);
  Answered<EmptyMessage> DeleteGuildAsync(DeleteGuildReq asked);
  Answered<GuildResp> UpdateCharacterGuildAsync(UpdateCharacterGuildReq asked);
  Answered<EmptyMessage> ClearCharacterGuildAsync(ClearCharacterGuildReq asked);
  Answered<FindGuildNameResp> FindGuildNameAsync(FindGuildNameReq asked);
  Answered<GuildResp> ReadGuildAsync(ReadGuildReq asked);
  Answered<GuildResp> IncreaseGuildExpAsync(IncreaseGuildExpReq asked);
  Answered<GuildResp> AddGuildSkillAsync(AddGuildSkillReq asked);
  Answered<GuildGoldResp> GetGuildGoldAsync(GetGuildGoldReq asked);
  Answered<GuildGoldResp> ChangeGuildGoldAsync(ChangeGuildGoldReq asked);
  Answered<ReadStorageItemsResp> ReadStorageItemsAsync(ReadStorageItemsReq asked);
  Answered<MoveItemToStorageResp> MoveItemToStorageAsync(MoveItemToStorageReq asked);
  Answered<MoveItemFromStorageResp> MoveItemFromStorageAsync(MoveItemFromStorageReq asked);
  Answered<SwapOrMergeStorageItemResp> SwapOrMergeStorageItemAsync(SwapOrMergeStorageItemReq asked);
  Answered<IncreaseStorageItemsResp> IncreaseStorageItemsAsync(IncreaseStorageItemsReq asked);
  Answered<DecreaseStorageItemsResp> DecreaseStorageItemsAsync(DecreaseStorageItemsReq asked);
  Answered<MailListResp> MailListAsync(MailListReq asked);
  Answered<UpdateReadMailStateResp> UpdateReadMailStateAsync(UpdateReadMailStateReq asked);
  Answered<UpdateClaimMailItemsStateResp> UpdateClaimMailItemsStateAsync(UpdateClaimMailItemsStateReq asked);
  Answered<UpdateDeleteMailStateResp> UpdateDeleteMailStateAsync(UpdateDeleteMailStateReq asked);
  Answered<SendMailResp> SendMailAsync(SendMailReq asked);
  Answered<GetMailResp> GetMailAsync(GetMailReq asked);
  Answered<GetIdByCharacterNameResp> GetIdByCharacterNameAsync(GetIdByCharacterNameReq asked);
  Answered<GetUserIdByCharacterNameResp> GetUserIdByCharacterNameAsync(GetUserIdByCharacterNameReq asked);
  Answered<GuildResp> UpdateGuildMessage2Async(UpdateGuildMessageReq asked);
  Answered<GuildResp> UpdateGuildOptionsAsync(UpdateGuildOptionsReq asked);
  Answered<GuildResp> UpdateGuildAutoAcceptRequestsAsync(UpdateGuildAutoAcceptRequestsReq asked);
  Answered<GetMailNotificationCountResp> GetMailsCountAsync(GetMailNotificationCountReq asked);
  Answered<GetUserUnbanTimeResp> GetUserUnbanTimeAsync(GetUserUnbanTimeReq asked);
  Answered<EmptyMessage> SetUserUnbanTimeByCharacterNameAsync(SetUserUnbanTimeByCharacterNameReq asked);
  Answered<EmptyMessage> SetCharacterUnmuteTimeByNameAsync(SetCharacterUnmuteTimeByNameReq asked);
  Answered<GetSummonBuffsResp> GetSummonBuffsAsync(GetSummonBuffsReq asked);
  Answered<EmptyMessage> SetSummonBuffsAsync(SetSummonBuffsReq asked);
  Answered<ValidateEmailVerificationResp> ValidateEmailVerificationAsync(ValidateEmailVerificationReq asked);
  Answered<FindEmailResp> FindEmailAsync(FindEmailReq asked);

 protected:
  void Awake() override;
  void Update() override;
  void RegisterMessages() override;
  void OnStartServer() override;

 private:
  engine::Task<> Keep(std::string address, int32_t port);

  std::unique_ptr<DatabaseService> service_;
  engine::Task<> keeping_;
};

}  // namespace Kalvora::MMO
