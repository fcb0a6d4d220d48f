// The queries behind the database service: a method for each request, which runs inside a transaction of the service's
// (DatabaseService.h). An exception rolls back all that it did: StoreRefusal, or the database's own error. Requests
// whose response has an Error may refuse with that.
//
// Names are compared without case and outer spaces: "Ada" is " ada ".
#pragma once

#include <functional>
#include <set>
#include <unordered_map>

#include "engine/net/Messages.h"
#include "online/database/BaseDatabase.h"
#include "online/database/SaveTransaction.h"

namespace Kalvora::MMO {

// Rolls back a request, with this reason.
struct StoreRefusal : std::runtime_error {
  explicit StoreRefusal(const std::string& why) : std::runtime_error(why) {}
  explicit StoreRefusal(std::vector<std::string> taken)
      : std::runtime_error("another server has the lease now"), taken(std::move(taken)) {}
  std::vector<std::string> taken;  // by another map server, as in SaveResult
};

class DatabaseStore {
 public:
  using EmptyMessage = engine::EmptyMessage;
  explicit DatabaseStore(BaseDatabase& database) : database_(database) {}
  static std::string KeyOf(const std::string& name);  // normalised, for comparison
  void MakeTables();                                  // those that are missing: Store_Tables.cpp

  // ---- the save transaction of a request: Store_Together.cpp
  struct Together {
    const SaveTransaction& asked;
    std::function<bool(ByteWriter&)> work;   // writes the answer; false when that refuses
    std::function<bool(ByteWriter&)> again;  // the response when it was done before; none: the same as then
  };
  bool Do(const Together& together, ByteWriter& answer, PendingGrant& given);
  // A batch of requests that only save characters, with three statements for all. When it fails or is refused, each has
  // to be done by itself: one of them may be taken, or have been done before.
  bool SaveAll(const std::vector<const SaveTransaction*>& saves);
  void Hear(const std::string& session);           // a heartbeat of that map server
  void ForgetUncommitted() { hasNames_ = false; }  // rolls back the cache since the last commit
  void Awake();                                    // restarts the heartbeat timeout of all map servers

  // ---- logging in: Store_Accounts.cpp
  struct StoredLogin {
    std::string userId, password;  // as PasswordHashing gave it; both empty when there is no such account
  };
  StoredLogin FindLogin(const std::string& username);
  void ReplacePassword(const StoredLogin& login, const std::string& passwordHash);  // unless it was changed meanwhile
  EmptyMessage CreateUserLogin(const CreateUserLoginReq& asked, const std::string& passwordHash);
  // The accounts and addresses of the last month's logins, as keys of FailedLogins.
  void SaveOpened(const std::string& opened);
  std::vector<std::string> ReadOpened();

  // ---- accounts: Store_Accounts.cpp
  ValidateAccessTokenResp ValidateAccessToken(const ValidateAccessTokenReq& asked, const std::string& challenge);
  EmptyMessage UpdateAccessToken(const UpdateAccessTokenReq& asked);
  GetUserLevelResp GetUserLevel(const GetUserLevelReq& asked);
  GoldResp GetGold(const GetGoldReq& asked);
  GoldResp ChangeGold(const ChangeGoldReq& asked);
  CashResp GetCash(const GetCashReq& asked);
  CashResp ChangeCash(const ChangeCashReq& asked);
  FindUsernameResp FindUsername(const FindUsernameReq& asked);
  FindEmailResp FindEmail(const FindEmailReq& asked);
  ValidateEmailVerificationResp ValidateEmailVerification(const ValidateEmailVerificationReq& asked);
  GetUserUnbanTimeResp GetUserUnbanTime(const GetUserUnbanTimeReq& asked);
  EmptyMessage SetUserUnbanTimeByCharacterName(const SetUserUnbanTimeByCharacterNameReq& asked);

  // ---- characters: Store_Characters.cpp
  CharacterResp CreateCharacter(const CreateCharacterReq& asked);
  CharacterResp ReadCharacter(const ReadCharacterReq& asked);
  CharactersResp ReadCharacters(const ReadCharactersReq& asked);
  CharacterResp UpdateCharacter(const UpdateCharacterReq& asked);
  EmptyMessage DeleteCharacter(const DeleteCharacterReq& asked);
  FindCharacterNameResp FindCharacterName(const FindCharacterNameReq& asked);
  GetIdByCharacterNameResp GetIdByCharacterName(const GetIdByCharacterNameReq& asked);
  GetUserIdByCharacterNameResp GetUserIdByCharacterName(const GetUserIdByCharacterNameReq& asked);
  EmptyMessage SetCharacterUnmuteTimeByName(const SetCharacterUnmuteTimeByNameReq& asked);
  GetSummonBuffsResp GetSummonBuffs(const GetSummonBuffsReq& asked);
  EmptyMessage SetSummonBuffs(const SetSummonBuffsReq& asked);
  EmptyMessage Save(const EmptyMessage&) { return {}; }  // its save transaction is all it is for

  // ---- friends: Store_Friends.cpp
  SocialCharactersResp FindCharacters(const FindCharacterNameReq& asked);
  SocialCharactersResp CreateFriend(const CreateFriendReq& asked);
  SocialCharactersResp DeleteFriend(const DeleteFriendReq& asked);
  SocialCharactersResp ReadFriends(const ReadFriendsReq& asked);

  // ---- parties: Store_Parties.cpp
  PartyResp CreateParty(const CreatePartyReq& asked);
  PartyResp UpdateParty(const UpdatePartyReq& asked);
  PartyResp UpdatePartyLeader(const UpdatePartyLeaderReq& asked);
  EmptyMessage DeleteParty(const DeletePartyReq& asked);
  PartyResp UpdateCharacterParty(const UpdateCharacterPartyReq& asked);
  EmptyMessage ClearCharacterParty(const ClearCharacterPartyReq& asked);
  PartyResp ReadParty(const ReadPartyReq& asked);

  // ---- guilds: Store_Guilds.cpp
  GuildResp CreateGuild(const CreateGuildReq& asked);
  GuildResp UpdateGuildLeader(const UpdateGuildLeaderReq& asked);
  GuildResp UpdateGuildMessage(const UpdateGuildMessageReq& asked);
  GuildResp UpdateGuildMessage2(const UpdateGuildMessageReq& asked);
  GuildResp UpdateGuildScore(const UpdateGuildScoreReq& asked);
  GuildResp UpdateGuildOptions(const UpdateGuildOptionsReq& asked);
  GuildResp UpdateGuildAutoAcceptRequests(const UpdateGuildAutoAcceptRequestsReq& asked);
  GuildResp UpdateGuildRank(const UpdateGuildRankReq& asked);
  GuildResp UpdateGuildRole(const UpdateGuildRoleReq& asked);
  GuildResp UpdateGuildMemberRole(const UpdateGuildMemberRoleReq& asked);
  EmptyMessage DeleteGuild(const DeleteGuildReq& asked);
  GuildResp UpdateCharacterGuild(const UpdateCharacterGuildReq& asked);
  EmptyMessage ClearCharacterGuild(const ClearCharacterGuildReq& asked);
  FindGuildNameResp FindGuildName(const FindGuildNameReq& asked);
  GuildListResp FindGuilds(const FindGuildsReq& asked);
  GuildResp ReadGuild(const ReadGuildReq& asked);
  GuildResp IncreaseGuildExp(const IncreaseGuildExpReq& asked);
  GuildResp AddGuildSkill(const AddGuildSkillReq& asked);
  GuildGoldResp GetGuildGold(const GetGuildGoldReq& asked);
  GuildGoldResp ChangeGuildGold(const ChangeGuildGoldReq& asked);

  // ---- storages: Store_Storages.cpp
  ReadStorageItemsResp ReadStorageItems(const ReadStorageItemsReq& asked);
  MoveItemToStorageResp MoveItemToStorage(const MoveItemToStorageReq& asked);
  MoveItemFromStorageResp MoveItemFromStorage(const MoveItemFromStorageReq& asked);
  SwapOrMergeStorageItemResp SwapOrMergeStorageItem(const SwapOrMergeStorageItemReq& asked);
  IncreaseStorageItemsResp IncreaseStorageItems(const IncreaseStorageItemsReq& asked);
  DecreaseStorageItemsResp DecreaseStorageItems(const DecreaseStorageItemsReq& asked);

  // ---- mails: Store_Mails.cpp
  MailListResp MailList(const MailListReq& asked);
  GetMailNotificationCountResp GetMailNotificationCount(const GetMailNotificationCountReq& asked);
  GetMailResp GetMail(const GetMailReq& asked);
  UpdateReadMailStateResp UpdateReadMailState(const UpdateReadMailStateReq& asked);
  UpdateClaimMailItemsStateResp UpdateClaimMailItemsState(const UpdateClaimMailItemsStateReq& asked);
  UpdateDeleteMailStateResp UpdateDeleteMailState(const UpdateDeleteMailStateReq& asked);
  SendMailResp SendMail(const SendMailReq& asked);

  // ---- buildings: Store_Buildings.cpp
  BuildingResp CreateBuilding(const CreateBuildingReq& asked);
  BuildingResp UpdateBuilding(const UpdateBuildingReq& asked);
  EmptyMessage DeleteBuilding(const DeleteBuildingReq& asked);
  BuildingsResp ReadBuildings(const ReadBuildingsReq& asked);

 private:
  void FinishFirstTables();  // Store_FirstTables.cpp
  void ForgetOlder(const std::string& table, int64_t days);

  // ---- names: Store_Names.cpp
  using Looks = std::unordered_multimap<std::string, std::string>;  // the keys of names, by how they look
  void ReadNames();
  void ForgetName(const std::string& nameKey);
  void ReadLooks();
  static void AddLook(Looks& looks, const std::string& name);
  static std::set<std::string> KeysLike(const Looks& looks, const std::string& name);
  std::set<std::string> KeysOf(const std::string& characterName) const;

  RowsReader Run(std::string_view sql, std::initializer_list<SqlValue> values = {}) {
    return database_.Run(sql, values);
  }
  // The first row; without one the request is refused.
  RowsReader Find(const char* what, std::string_view sql, std::initializer_list<SqlValue> values);
  // Changes one row; the request is refused when there is none.
  void Change(const char* what, std::string_view sql, std::initializer_list<SqlValue> values);
  int32_t NewNumber(const char* counter);
  static int64_t Today();  // in days since 1970

  // ---- characters
  PlayerCharacterPtr Character(const RowsReader& row) const;
  void SaveCharacter(const PlayerCharacterData& character, std::vector<std::string>& taken);
  void SaveSummonBuffs(const SavedSummonBuffs& buffs, std::vector<std::string>& taken);
  bool SaveCharacters(const std::vector<const SaveTransaction*>& saves);             // false: some are taken
  std::string CallerSession() const { return together_ ? together_->Session : ""; }  // of the calling map server
  std::vector<SocialCharacterData> People(RowsReader rows) const;
  SocialCharacterData Person(const std::string& characterId);
  void LeaveGroups(const std::string& characterId);

  // ---- groups
  // Refuses unless the character is in that guild: its map server may not know yet that it was removed.
  void ExpectMember(const std::string& characterId, int32_t guildId);
  PartyData Party(int32_t partyId);
  GuildData Guild(int32_t guildId);
  void ForgetGuildRequests(const std::string& characterId);  // the character has joined one
  void SetGuildRoleOf(const std::string& characterId, uint8_t guildRole);
  void SaveGuildRole(int32_t guildId, uint8_t guildRole, const GuildRoleData& role);

  // ---- storages
  CharacterItemList StorageItems(StorageType storageType, const std::string& storageOwnerId);
  void SaveStorageItems(StorageType storageType, const std::string& storageOwnerId,
                        const std::vector<CharacterItemPtr>& items);
  template <class Answered, class Asked, class Rule>
  Answered ChangeStorage(const Asked& asked, const Rule& rule);
  template <class Answered, class Asked, class Rule>
  Answered MoveItem(const Asked& asked, const Rule& rule);

  // ---- mails
  Mail FindMail(const std::string& mailId, const std::string& userId);
  void SendBack(const ReturnedItems& returned);

  // ---- buildings
  void SaveBuilding(const std::string& mapName, const BuildingSaveData& building);
  void RemoveBuilding(const std::string& mapName, const std::string& buildingId);

  // ---- leases, and the save transactions of map servers
  struct Session {
    double heardAt = 0;
    int64_t answeredBelow = 0, forgottenBelow = 0;
    bool isKnown = false;
  };
  Session& FindSession(const SaveTransaction& asked);
  void ForgetAnswers(const SaveTransaction& asked);
  bool IsSilent(const std::string& session) const;
  bool MayTake(const std::string& leaseHolder) const {
    return leaseHolder.empty() || leaseHolder == CallerSession() || IsSilent(leaseHolder);
  }
  void TakeCharacter(const std::string& characterId, std::vector<std::string>& taken);
  void TakeMap(const std::string& mapName, std::vector<std::string>& taken);
  void PutDuesInto(const std::string& characterId);
  void SaveMap(const SaveTransaction& asked, std::vector<std::string>& taken);
  void TakeAndSave(const SaveTransaction& asked);
  void WriteDue(const SaveTransaction& asked, const PendingGrant& due);
  const PlayerCharacterData* Sent(const std::string& characterId) const;  // with the request

  BaseDatabase& database_;
  std::string names_;                  // of all characters, normalised: Store_Friends.cpp
  bool hasNames_ = false;              // as the database has them
  Looks characterLooks_, guildLooks_;  // also of deleted characters
  std::unordered_map<std::string, Session> sessions_;
  double awakeSince_ = 0;

  // ---- of the current request
  const SaveTransaction* together_ = nullptr;
  PendingGrant* given_ = nullptr;  // none: it grants nothing to a character
};

}  // namespace Kalvora::MMO
