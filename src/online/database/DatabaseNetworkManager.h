// The database service of the online game, and its client in the other servers. One program runs it as a server; all
// others as a client, which reconnects by itself:
//
//   database->KeepConnected(address, port);
//   const auto found = co_await database->GetGoldAsync({.UserId = userId});
//   if (found.code != AckCode::Success) ...                                  its values mean nothing then
//
// Always check the code: a response that never came is as empty as one without results. Error means that the service
// has refused and nothing has changed, Timeout that the result is unknown: ask again later.
//
// Only programs of this machine can reach the service, unless transportOptions.onlyFrom names others; and both ends
// first authenticate with the cluster's secret.
#pragma once

#include "engine/net/NetworkManager.h"
#include "online/database/BaseDatabase.h"
#include "online/database/DatabaseRequestTypes.h"
#include "online/database/SaveTransaction.h"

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

  // ---- in the programs that call the service
  void KeepConnected(const std::string& address, int32_t port);
  bool IsReady() const { return isWelcome_ && client.IsConnected(); }  // otherwise requests fail at once, or soon

  // Any request, with what has to be saved in the same transaction. Its response is followed by a SaveResult.
  template <class Asked, class Record>
  Answered<Record> Ask(engine::Request<Asked, Record> request, Asked asked, const SaveTransaction* together = nullptr) {
    engine::RequestOptions options;
    if (together) options.extra = [together = *together](ByteWriter& writer) { engine::WriteWire(writer, together); };
    return Ask(request, std::move(asked), options);
  }
  template <class Asked, class Record>
  Answered<Record> Ask(engine::Request<Asked, Record> request, Asked asked, engine::RequestOptions options) {
    while (client.IsConnected() && !isWelcome_) co_await engine::NextFrame();
    auto answer = co_await client.Ask(engine::SERVER_CONNECTION, request, std::move(asked), options);
    if (answer.code != engine::AckCode::Success) answer.response = {};
    co_return answer;
  }

  // ---- the same by name
  template <auto REQUEST, class Type = decltype(REQUEST)>
  class Call;
  template <auto REQUEST, class Asked, class Record>
  class Call<REQUEST, engine::Request<Asked, Record>> {
   public:
    explicit Call(DatabaseNetworkManager& database) : database_(database) {}
    Call(const Call&) = delete;
    Answered<Record> operator()(Asked asked) const { return database_.Ask(REQUEST, std::move(asked)); }

   private:
    DatabaseNetworkManager& database_;
  };

  // ---- players who log in
  // address: the player's, in any form. When the code is Error, a UITextKeys behind the response has the reason.
  Answered<ValidateUserLoginResp> ValidateUserLoginAsync(ValidateUserLoginReq asked, std::string address) {
    return Ask(Types::RequestValidateUserLogin, std::move(asked),
               {.extra = [address](ByteWriter& writer) { WriteAddress(writer, address); }});
  }
  Answered<EmptyMessage> CreateUserLoginAsync(CreateUserLoginReq asked, std::string address) {
    return Ask(Types::RequestCreateUserLogin, std::move(asked),
               {.extra = [address](ByteWriter& writer) { WriteAddress(writer, address); }});
  }
  // challenge: the map server's, when a client proves to it that it has the token (AccessTokens.h).
  Answered<ValidateAccessTokenResp> ValidateAccessTokenAsync(ValidateAccessTokenReq asked, std::string address,
                                                             std::string challenge = {}) {
    return Ask(Types::RequestValidateAccessToken, std::move(asked), {.extra = [challenge, address](ByteWriter& writer) {
                 writer.Write(challenge);
                 WriteAddress(writer, address);
               }});
  }

  // accounts
  Call<Types::RequestUpdateAccessToken> UpdateAccessTokenAsync{*this};
  Call<Types::RequestGetUserLevel> GetUserLevelAsync{*this};
  Call<Types::RequestGetGold> GetGoldAsync{*this};
  Call<Types::RequestChangeGold> ChangeGoldAsync{*this};
  Call<Types::RequestGetCash> GetCashAsync{*this};
  Call<Types::RequestChangeCash> ChangeCashAsync{*this};
  Call<Types::RequestFindUsername> FindUsernameAsync{*this};
  Call<Types::RequestFindEmail> FindEmailAsync{*this};
  Call<Types::RequestValidateEmailVerification> ValidateEmailVerificationAsync{*this};
  Call<Types::RequestGetUserUnbanTime> GetUserUnbanTimeAsync{*this};
  Call<Types::RequestSetUserUnbanTimeByCharacterName> SetUserUnbanTimeByCharacterNameAsync{*this};

  // characters
  Call<Types::RequestCreateCharacter> CreateCharacterAsync{*this};
  Call<Types::RequestReadCharacter> ReadCharacterAsync{*this};
  Call<Types::RequestReadCharacters> ReadCharactersAsync{*this};
  Call<Types::RequestUpdateCharacter> UpdateCharacterAsync{*this};
  Call<Types::RequestDeleteCharacter> DeleteCharacterAsync{*this};
  Call<Types::RequestFindCharacterName> FindCharacterNameAsync{*this};
  Call<Types::RequestFindCharacters> FindCharactersAsync{*this};
  Call<Types::RequestFindGuilds> FindGuildsAsync{*this};
  Call<Types::RequestGetIdByCharacterName> GetIdByCharacterNameAsync{*this};
  Call<Types::RequestGetUserIdByCharacterName> GetUserIdByCharacterNameAsync{*this};
  Call<Types::RequestSetCharacterUnmuteTimeByName> SetCharacterUnmuteTimeByNameAsync{*this};
  Call<Types::RequestGetSummonBuffs> GetSummonBuffsAsync{*this};
  Call<Types::RequestSetSummonBuffs> SetSummonBuffsAsync{*this};
  Call<Types::RequestCreateFriend> CreateFriendAsync{*this};
  Call<Types::RequestDeleteFriend> DeleteFriendAsync{*this};
  Call<Types::RequestReadFriends> ReadFriendsAsync{*this};

  // parties and guilds
  Call<Types::RequestCreateParty> CreatePartyAsync{*this};
  Call<Types::RequestUpdateParty> UpdatePartyAsync{*this};
  Call<Types::RequestUpdatePartyLeader> UpdatePartyLeaderAsync{*this};
  Call<Types::RequestDeleteParty> DeletePartyAsync{*this};
  Call<Types::RequestUpdateCharacterParty> UpdateCharacterPartyAsync{*this};
  Call<Types::RequestClearCharacterParty> ClearCharacterPartyAsync{*this};
  Call<Types::RequestReadParty> ReadPartyAsync{*this};
  Call<Types::RequestCreateGuild> CreateGuildAsync{*this};
  Call<Types::RequestUpdateGuildLeader> UpdateGuildLeaderAsync{*this};
  Call<Types::RequestUpdateGuildMessage> UpdateGuildMessageAsync{*this};
  Call<Types::RequestUpdateGuildRole> UpdateGuildRoleAsync{*this};
  Call<Types::RequestUpdateGuildMemberRole> UpdateGuildMemberRoleAsync{*this};
  Call<Types::RequestDeleteGuild> DeleteGuildAsync{*this};
  Call<Types::RequestUpdateCharacterGuild> UpdateCharacterGuildAsync{*this};
  Call<Types::RequestClearCharacterGuild> ClearCharacterGuildAsync{*this};
  Call<Types::RequestFindGuildName> FindGuildNameAsync{*this};
  Call<Types::RequestReadGuild> ReadGuildAsync{*this};
  Call<Types::RequestIncreaseGuildExp> IncreaseGuildExpAsync{*this};
  Call<Types::RequestAddGuildSkill> AddGuildSkillAsync{*this};
  Call<Types::RequestGetGuildGold> GetGuildGoldAsync{*this};
  Call<Types::RequestChangeGuildGold> ChangeGuildGoldAsync{*this};
  Call<Types::RequestUpdateGuildMessage2> UpdateGuildMessage2Async{*this};
  Call<Types::RequestUpdateGuildOptions> UpdateGuildOptionsAsync{*this};
  Call<Types::RequestUpdateGuildAutoAcceptRequests> UpdateGuildAutoAcceptRequestsAsync{*this};

  // buildings and storages
  Call<Types::RequestCreateBuilding> CreateBuildingAsync{*this};
  Call<Types::RequestUpdateBuilding> UpdateBuildingAsync{*this};
  Call<Types::RequestDeleteBuilding> DeleteBuildingAsync{*this};
  Call<Types::RequestReadBuildings> ReadBuildingsAsync{*this};
  Call<Types::RequestReadStorageItems> ReadStorageItemsAsync{*this};
  Call<Types::RequestMoveItemToStorage> MoveItemToStorageAsync{*this};
  Call<Types::RequestMoveItemFromStorage> MoveItemFromStorageAsync{*this};
  Call<Types::RequestSwapOrMergeStorageItem> SwapOrMergeStorageItemAsync{*this};
  Call<Types::RequestIncreaseStorageItems> IncreaseStorageItemsAsync{*this};
  Call<Types::RequestDecreaseStorageItems> DecreaseStorageItemsAsync{*this};

  // letters
  Call<Types::RequestMailList> MailListAsync{*this};
  Call<Types::RequestUpdateReadMailState> UpdateReadMailStateAsync{*this};
  Call<Types::RequestUpdateClaimMailItemsState> UpdateClaimMailItemsStateAsync{*this};
  Call<Types::RequestUpdateDeleteMailState> UpdateDeleteMailStateAsync{*this};
  Call<Types::RequestSendMail> SendMailAsync{*this};
  Call<Types::RequestGetMail> GetMailAsync{*this};
  Call<Types::RequestGetMailNotificationCount> GetMailsCountAsync{*this};

 protected:
  void Awake() override;
  void Update() override;
  void RegisterMessages() override;
  void OnStartServer() override;
  void OnStopServer() override;
  void OnClientConnected() override;

 private:
  engine::Task<> Reconnect(std::string address, int32_t port);
  engine::Task<> Introduce();
  static void WriteAddress(ByteWriter& writer, const std::string& address) {  // any bytes, not only text
    writer.WriteBytes({reinterpret_cast<const uint8_t*>(address.data()), address.size()});
  }

  std::unique_ptr<DatabaseService> service_;
  engine::Task<> connecting_;
  bool isWelcome_ = false, hasComplained_ = false;
};

}  // namespace Kalvora::MMO
