// Requests to the database service, and its responses. The fields of each record are in wire order;
// DatabaseRequestTypes.h lists which request has which records.
#pragma once

#include "character/CharacterBuff.h"
#include "character/CharacterData.h"
#include "character/CharacterItem.h"
#include "core/StorageId.h"
#include "inventory/BuildingSaveData.h"
#include "net/messages/Mail.h"
#include "net/social/SocialGroups.h"

namespace Kalvora::MMO {

using engine::Packed;
using engine::WireTie;
using PlayerCharacterPtr = std::shared_ptr<PlayerCharacterData>;

// A code in one byte. One above 255 would arrive as another: storages and letters are refused with none of those.
struct CodeByte {
  explicit CodeByte(UITextKeys& code) : code(code) {}
  UITextKeys& code;
  void Serialize(ByteWriter& writer) const { writer.Write(static_cast<uint8_t>(code)); }
  void Deserialize(ByteReader& reader) const { code = static_cast<UITextKeys>(reader.Read<uint8_t>()); }
};

// Two characters are friends when each has been linked to the other. A link may also lead to a guild that the character
// wants to join, "guild:7". Besides a character's id, ReadFriends accepts
//   "asking:ID"    for the characters that have asked this one, or this guild, and wait for an answer
//   "played"       for those that the calling map server has leased
// Game masters name the player to ban or mute. Besides a character's name, those requests accept
//   "former" NAME  for the account that has deleted the last character of that name
//   "seen" NAME    for characters whose names look like it, since game masters type what they see
// The separator is a line feed, which no character's name can have.
inline constexpr std::string_view OF_GUILD = "guild:", ASKING = "asking:", PLAYED = "played", FORMER = "former\n",
                                  SEEN = "seen\n";

// ================================================================ requests

// ---- by one key

struct GetGoldReq {
  std::string UserId;
  auto WireFields() { return std::tie(UserId); }
};

struct GetCashReq {
  std::string UserId;
  auto WireFields() { return std::tie(UserId); }
};

struct GetUserLevelReq {
  std::string UserId;
  auto WireFields() { return std::tie(UserId); }
};

struct ReadCharactersReq {
  std::string UserId;
  auto WireFields() { return std::tie(UserId); }
};

struct GetMailNotificationCountReq {
  std::string UserId;
  auto WireFields() { return std::tie(UserId); }
};

struct GetUserUnbanTimeReq {
  std::string UserId;
  auto WireFields() { return std::tie(UserId); }
};

struct ValidateEmailVerificationReq {
  std::string UserId;
  auto WireFields() { return std::tie(UserId); }
};

struct ReadFriendsReq {
  std::string CharacterId;
  auto WireFields() { return std::tie(CharacterId); }
};

struct GetSummonBuffsReq {
  std::string CharacterId;
  auto WireFields() { return std::tie(CharacterId); }
};

struct FindUsernameReq {
  std::string Username;
  auto WireFields() { return std::tie(Username); }
};

struct FindEmailReq {
  std::string Email;
  auto WireFields() { return std::tie(Email); }
};

struct FindCharacterNameReq {
  std::string CharacterName;
  auto WireFields() { return std::tie(CharacterName); }
};

struct GetIdByCharacterNameReq {
  std::string CharacterName;
  auto WireFields() { return std::tie(CharacterName); }
};

struct GetUserIdByCharacterNameReq {
  std::string CharacterName;
  auto WireFields() { return std::tie(CharacterName); }
};

struct FindGuildNameReq {
  std::string GuildName;
  auto WireFields() { return std::tie(GuildName); }
};

struct FindGuildsReq {
  std::string GuildName;  // a part of it
  int32_t Skip = 0, Take = 0;
  GuildListFieldOptions FieldOptions = GuildListFieldOptions::None;
  auto WireFields() { return std::tie(GuildName, Skip, Take, FieldOptions); }
};

struct ReadBuildingsReq {
  std::string MapName;
  auto WireFields() { return std::tie(MapName); }
};

struct ReadPartyReq {
  int32_t PartyId = 0;
  auto WireFields() { return std::tie(PartyId); }
};

struct DeletePartyReq {
  int32_t PartyId = 0;
  auto WireFields() { return std::tie(PartyId); }
};

struct ReadGuildReq {
  int32_t GuildId = 0;
  auto WireFields() { return std::tie(GuildId); }
};

struct DeleteGuildReq {
  int32_t GuildId = 0;
  auto WireFields() { return std::tie(GuildId); }
};

struct GetGuildGoldReq {
  int32_t GuildId = 0;
  auto WireFields() { return std::tie(GuildId); }
};

// ---- texts

struct ValidateUserLoginReq {
  std::string Username, Password;
  auto WireFields() { return std::tie(Username, Password); }
};

struct CreateUserLoginReq {
  std::string Username, Password, Email;
  auto WireFields() { return std::tie(Username, Password, Email); }
};

struct ValidateAccessTokenReq {
  std::string UserId, AccessToken;
  auto WireFields() { return std::tie(UserId, AccessToken); }
};

struct UpdateAccessTokenReq {
  std::string UserId, AccessToken;
  auto WireFields() { return std::tie(UserId, AccessToken); }
};

struct ReadCharacterReq {
  std::string UserId, CharacterId;
  auto WireFields() { return std::tie(UserId, CharacterId); }
};

struct DeleteCharacterReq {
  std::string UserId, CharacterId;
  auto WireFields() { return std::tie(UserId, CharacterId); }
};

struct CreateFriendReq {
  std::string Character1Id, Character2Id;
  auto WireFields() { return std::tie(Character1Id, Character2Id); }
};

struct DeleteFriendReq {
  std::string Character1Id, Character2Id;
  auto WireFields() { return std::tie(Character1Id, Character2Id); }
};

struct DeleteBuildingReq {
  std::string MapName, BuildingId;
  auto WireFields() { return std::tie(MapName, BuildingId); }
};

struct CreateGuildReq {
  std::string GuildName, LeaderCharacterId;
  auto WireFields() { return std::tie(GuildName, LeaderCharacterId); }
};

struct GetMailReq {
  std::string MailId, UserId;
  auto WireFields() { return std::tie(MailId, UserId); }
};

struct UpdateReadMailStateReq {
  std::string MailId, UserId;
  auto WireFields() { return std::tie(MailId, UserId); }
};

struct UpdateClaimMailItemsStateReq {
  std::string MailId, UserId;
  auto WireFields() { return std::tie(MailId, UserId); }
};

struct UpdateDeleteMailStateReq {
  std::string MailId, UserId;
  auto WireFields() { return std::tie(MailId, UserId); }
};

// ---- a key and values

struct ChangeGoldReq {
  std::string UserId;
  int32_t ChangeAmount = 0;
  auto WireFields() { return std::tie(UserId, ChangeAmount); }
};

struct ChangeCashReq {
  std::string UserId;
  int32_t ChangeAmount = 0;
  auto WireFields() { return std::tie(UserId, ChangeAmount); }
};

struct ClearCharacterPartyReq {
  std::string CharacterId;
  int32_t PartyId = 0;
  auto WireFields() { return std::tie(CharacterId, PartyId); }
};

struct ClearCharacterGuildReq {
  std::string CharacterId;
  int32_t GuildId = 0;
  auto WireFields() { return std::tie(CharacterId, GuildId); }
};

struct MailListReq {
  std::string UserId;
  bool OnlyNewMails = false;
  auto WireFields() { return std::tie(UserId, OnlyNewMails); }
};

struct SetUserUnbanTimeByCharacterNameReq {
  std::string CharacterName;
  int64_t UnbanTime = 0;
  auto WireFields() { return WireTie(CharacterName, Packed(UnbanTime)); }
};

struct SetCharacterUnmuteTimeByNameReq {
  std::string CharacterName;
  int64_t UnmuteTime = 0;
  auto WireFields() { return WireTie(CharacterName, Packed(UnmuteTime)); }
};

struct ChangeGuildGoldReq {
  int32_t GuildId = 0;
  int32_t ChangeAmount = 0;
  auto WireFields() { return std::tie(GuildId, ChangeAmount); }
};

struct IncreaseGuildExpReq {
  int32_t GuildId = 0;
  int32_t Exp = 0;
  auto WireFields() { return std::tie(GuildId, Exp); }
};

struct AddGuildSkillReq {
  int32_t GuildId = 0;
  int32_t SkillId = 0;
  auto WireFields() { return std::tie(GuildId, SkillId); }
};

struct UpdateGuildScoreReq {
  int32_t GuildId = 0;
  int32_t Score = 0;
  auto WireFields() { return std::tie(GuildId, Score); }
};

struct UpdateGuildRankReq {
  int32_t GuildId = 0;
  int32_t Rank = 0;
  auto WireFields() { return std::tie(GuildId, Rank); }
};

struct UpdateGuildLeaderReq {
  int32_t GuildId = 0;
  std::string LeaderCharacterId;
  auto WireFields() { return std::tie(GuildId, LeaderCharacterId); }
};

struct UpdateGuildMessageReq {
  int32_t GuildId = 0;
  std::string GuildMessage;
  auto WireFields() { return std::tie(GuildId, GuildMessage); }
};

struct UpdateGuildOptionsReq {
  int32_t GuildId = 0;
  std::string Options;
  auto WireFields() { return std::tie(GuildId, Options); }
};

struct UpdateGuildAutoAcceptRequestsReq {
  int32_t GuildId = 0;
  bool AutoAcceptRequests = false;
  auto WireFields() { return std::tie(GuildId, AutoAcceptRequests); }
};

struct UpdateGuildMemberRoleReq {
  int32_t GuildId = 0;
  uint8_t GuildRole = 0;
  std::string MemberCharacterId;
  auto WireFields() { return std::tie(GuildId, GuildRole, MemberCharacterId); }
};

struct UpdateGuildRoleReq {
  int32_t GuildId = 0;
  uint8_t GuildRole = 0;
  std::string RoleName;
  bool CanInvite = false;
  bool CanKick = false;
  uint8_t ShareExpPercentage = 0;
  auto WireFields() { return std::tie(GuildId, GuildRole, RoleName, CanInvite, CanKick, ShareExpPercentage); }
};

struct UpdatePartyLeaderReq {
  int32_t PartyId = 0;
  std::string LeaderCharacterId;
  auto WireFields() { return std::tie(PartyId, LeaderCharacterId); }
};

struct UpdatePartyReq {
  int32_t PartyId = 0;
  bool ShareExp = false;
  bool ShareItem = false;
  auto WireFields() { return std::tie(PartyId, ShareExp, ShareItem); }
};

struct CreatePartyReq {
  bool ShareExp = false;
  bool ShareItem = false;
  std::string LeaderCharacterId;
  auto WireFields() { return std::tie(ShareExp, ShareItem, LeaderCharacterId); }
};

// ---- whole records to save

struct CreateCharacterReq {
  std::string UserId;
  PlayerCharacterPtr CharacterData;
  auto WireFields() { return std::tie(UserId, CharacterData); }
};

struct UpdateCharacterReq {
  PlayerCharacterPtr CharacterData;
  auto WireFields() { return std::tie(CharacterData); }
};

struct CreateBuildingReq {
  std::string MapName;
  BuildingSaveData BuildingData;
  auto WireFields() { return std::tie(MapName, BuildingData); }
};

struct UpdateBuildingReq {
  std::string MapName;
  BuildingSaveData BuildingData;
  auto WireFields() { return std::tie(MapName, BuildingData); }
};

struct UpdateCharacterPartyReq {
  int32_t PartyId = 0;
  struct SocialCharacterData SocialCharacterData;
  auto WireFields() { return std::tie(PartyId, SocialCharacterData); }
};

struct UpdateCharacterGuildReq {
  int32_t GuildId = 0;
  uint8_t GuildRole = 0;
  struct SocialCharacterData SocialCharacterData;
  auto WireFields() { return std::tie(GuildId, GuildRole, SocialCharacterData); }
};

struct SendMailReq {
  std::string ReceiverId;
  class Mail Mail;
  auto WireFields() { return std::tie(ReceiverId, Mail); }
};

struct SetSummonBuffsReq {
  std::string CharacterId;
  std::vector<CharacterBuffPtr> SummonBuffs;
  auto WireFields() { return std::tie(CharacterId, SummonBuffs); }
};

// ---- storages: the caller knows their limits

struct ReadStorageItemsReq {
  enum StorageType StorageType = {};
  std::string StorageOwnerId;
  auto WireFields() { return std::tie(StorageType, StorageOwnerId); }
};

struct MoveItemToStorageReq {
  std::string CharacterId;
  enum StorageType StorageType = {};
  std::string StorageOwnerId;
  int32_t InventoryItemIndex = 0;
  int16_t InventoryItemAmount = 0;
  int32_t StorageItemIndex = 0;
  int16_t WeightLimit = 0;
  int16_t SlotLimit = 0;
  std::vector<CharacterItemPtr> Inventory;
  auto WireFields() {
    return std::tie(CharacterId, StorageType, StorageOwnerId, InventoryItemIndex, InventoryItemAmount, StorageItemIndex,
                    WeightLimit, SlotLimit, Inventory);
  }
};

struct MoveItemFromStorageReq {
  std::string CharacterId;
  enum StorageType StorageType = {};
  std::string StorageOwnerId;
  int32_t StorageItemIndex = 0;
  int16_t StorageItemAmount = 0;
  int32_t InventoryItemIndex = 0;
  int16_t WeightLimit = 0;
  int16_t SlotLimit = 0;
  std::vector<CharacterItemPtr> Inventory;
  auto WireFields() {
    return std::tie(CharacterId, StorageType, StorageOwnerId, StorageItemIndex, StorageItemAmount, InventoryItemIndex,
                    WeightLimit, SlotLimit, Inventory);
  }
};

struct SwapOrMergeStorageItemReq {
  std::string CharacterId;
  enum StorageType StorageType = {};
  std::string StorageOwnerId;
  int32_t FromIndex = 0;
  int32_t ToIndex = 0;
  int16_t WeightLimit = 0;
  int16_t SlotLimit = 0;
  auto WireFields() {
    return std::tie(CharacterId, StorageType, StorageOwnerId, FromIndex, ToIndex, WeightLimit, SlotLimit);
  }
};

struct IncreaseStorageItemsReq {
  enum StorageType StorageType = {};
  std::string StorageOwnerId;
  int16_t WeightLimit = 0;
  int16_t SlotLimit = 0;
  CharacterItemPtr Item;
  auto WireFields() { return std::tie(StorageType, StorageOwnerId, WeightLimit, SlotLimit, Item); }
};

struct DecreaseStorageItemsReq {
  enum StorageType StorageType = {};
  std::string StorageOwnerId;
  int16_t WeightLimit = 0;
  int16_t SlotLimit = 0;
  int32_t DataId = 0;
  int16_t Amount = 0;
  auto WireFields() { return std::tie(StorageType, StorageOwnerId, WeightLimit, SlotLimit, DataId, Amount); }
};

// ================================================================ answers

// What one slot of a storage has lost.
struct ItemIndexAmountMap {
  int32_t Index = 0;
  int16_t Amount = 0;
  auto WireFields() { return std::tie(Index, Amount); }
};

// ---- answers of one value

struct ValidateUserLoginResp {
  std::string UserId;
  auto WireFields() { return std::tie(UserId); }
};

struct ValidateAccessTokenResp {
  bool IsPass = false;
  auto WireFields() { return std::tie(IsPass); }
};

struct ValidateEmailVerificationResp {
  bool IsPass = false;
  auto WireFields() { return std::tie(IsPass); }
};

struct GetUserLevelResp {
  uint8_t UserLevel = 0;
  auto WireFields() { return std::tie(UserLevel); }
};

struct GoldResp {
  int32_t Gold = 0;
  auto WireFields() { return std::tie(Gold); }
};

struct CashResp {
  int32_t Cash = 0;
  auto WireFields() { return std::tie(Cash); }
};

struct GuildGoldResp {
  int32_t GuildGold = 0;
  auto WireFields() { return std::tie(GuildGold); }
};

struct GetMailNotificationCountResp {
  int32_t NotificationCount = 0;
  auto WireFields() { return std::tie(NotificationCount); }
};

struct FindUsernameResp {
  int64_t FoundAmount = 0;
  auto WireFields() { return std::tie(FoundAmount); }
};

struct FindEmailResp {
  int64_t FoundAmount = 0;
  auto WireFields() { return std::tie(FoundAmount); }
};

struct FindCharacterNameResp {
  int64_t FoundAmount = 0;
  auto WireFields() { return std::tie(FoundAmount); }
};

struct FindGuildNameResp {
  int64_t FoundAmount = 0;
  auto WireFields() { return std::tie(FoundAmount); }
};

struct GetIdByCharacterNameResp {
  std::string Id;
  auto WireFields() { return std::tie(Id); }
};

struct GetUserIdByCharacterNameResp {
  std::string UserId;
  auto WireFields() { return std::tie(UserId); }
};

struct GetUserUnbanTimeResp {
  int64_t UnbanTime = 0;
  auto WireFields() { return WireTie(Packed(UnbanTime)); }
};

// ---- answers of records

struct CharacterResp {
  PlayerCharacterPtr CharacterData;
  auto WireFields() { return std::tie(CharacterData); }
};

struct CharactersResp {
  std::vector<PlayerCharacterPtr> List;
  auto WireFields() { return std::tie(List); }
};

struct SocialCharactersResp {
  std::vector<SocialCharacterData> List;
  auto WireFields() { return std::tie(List); }
};

struct BuildingResp {
  BuildingSaveData BuildingData;
  auto WireFields() { return std::tie(BuildingData); }
};

struct BuildingsResp {
  std::vector<BuildingSaveData> List;
  auto WireFields() { return std::tie(List); }
};

struct PartyResp {
  class PartyData PartyData;
  auto WireFields() { return std::tie(PartyData); }
};

struct GuildResp {
  class GuildData GuildData;
  auto WireFields() { return std::tie(GuildData); }
};

struct GuildListResp {
  std::vector<GuildListEntry> List;
  auto WireFields() { return std::tie(List); }
};

struct ReadStorageItemsResp {
  std::vector<CharacterItemPtr> StorageCharacterItems;
  auto WireFields() { return std::tie(StorageCharacterItems); }
};

struct GetSummonBuffsResp {
  std::vector<CharacterBuffPtr> SummonBuffs;
  auto WireFields() { return std::tie(SummonBuffs); }
};

struct MailListResp {
  std::vector<MailListEntry> List;
  auto WireFields() { return std::tie(List); }
};

struct GetMailResp {
  class Mail Mail;
  auto WireFields() { return std::tie(Mail); }
};

// ---- answers with a reason for a refusal

struct MoveItemToStorageResp {
  UITextKeys Error{};
  std::vector<CharacterItemPtr> InventoryItemItems;
  std::vector<CharacterItemPtr> StorageCharacterItems;
  auto WireFields() { return WireTie(CodeByte(Error), InventoryItemItems, StorageCharacterItems); }
};

struct MoveItemFromStorageResp {
  UITextKeys Error{};
  std::vector<CharacterItemPtr> InventoryItemItems;
  std::vector<CharacterItemPtr> StorageCharacterItems;
  auto WireFields() { return WireTie(CodeByte(Error), InventoryItemItems, StorageCharacterItems); }
};

struct SwapOrMergeStorageItemResp {
  UITextKeys Error{};
  std::vector<CharacterItemPtr> StorageCharacterItems;
  auto WireFields() { return WireTie(CodeByte(Error), StorageCharacterItems); }
};

struct IncreaseStorageItemsResp {
  UITextKeys Error{};
  std::vector<CharacterItemPtr> StorageCharacterItems;
  auto WireFields() { return WireTie(CodeByte(Error), StorageCharacterItems); }
};

struct DecreaseStorageItemsResp {
  UITextKeys Error{};
  std::vector<CharacterItemPtr> StorageCharacterItems;
  std::vector<ItemIndexAmountMap> DecreasedItems;
  auto WireFields() { return WireTie(CodeByte(Error), StorageCharacterItems, DecreasedItems); }
};

struct UpdateReadMailStateResp {
  UITextKeys Error{};
  class Mail Mail;
  auto WireFields() { return WireTie(CodeByte(Error), Mail); }
};

struct UpdateClaimMailItemsStateResp {
  UITextKeys Error{};
  class Mail Mail;
  auto WireFields() { return WireTie(CodeByte(Error), Mail); }
};

struct UpdateDeleteMailStateResp {
  UITextKeys Error{};
  auto WireFields() { return WireTie(CodeByte(Error)); }
};

struct SendMailResp {
  UITextKeys Error{};
  auto WireFields() { return WireTie(CodeByte(Error)); }
};

}  // namespace Kalvora::MMO
