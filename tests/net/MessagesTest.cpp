// The bytes of the game's messages and requests: what is written is what the other side reads.
#include "character/CharacterRecords.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/CashShop.h"
#include "inventory/ItemStacks.h"
#include "net/messages/GameMessages.h"
#include "net/messages/SocialMessages.h"
#include "tests/kit/EveryRequest.h"
#include "tests/kit/TestGame.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

template <class Record>
std::vector<uint8_t> Written(const Record& record) {
  engine::ByteWriter writer;
  engine::WriteWire(writer, record);
  return writer.Take();
}
template <class Record>
Record Read(const std::vector<uint8_t>& bytes) {
  engine::ByteReader reader(bytes);
  Record record{};
  engine::ReadWire(reader, record);
  EXPECT_FALSE(reader.Failed());
  EXPECT_EQ(reader.Left(), 0);
  return record;
}

using PartyUpdate = UpdatePartyMessage::UpdateType;
using GuildUpdate = UpdateGuildMessage::UpdateType;
using MemberUpdate = UpdateSocialMemberMessage::UpdateType;

}  // namespace

// A program names a call by its place in its class's list, also to a program of another version.
TEST(Messages, CallsStandWhereProgramsOfTheSameVersionHaveThem) {
  std::string calls;
  for (const engine::RemoteCallInfo& call : engine::ClassOf<BasePlayerCharacterEntity>().remoteCalls)
    calls += engine::Str(call.name, ' ');
  EXPECT_EQ(std::pair(BaseGameNetworkManager::PACKET_VERSION, engine::NameHash(calls)), std::pair(31, 116027885u))
      << "raise the version, or put them back: " << calls;
}

TEST(Messages, TravelAsAgreed) {
  using Bytes = std::vector<uint8_t>;
  const struct {
    const char* what;
    Bytes written, expected;
  } cases[] = {
      {"a weapon to the left hand",
       Written(RequestEquipWeaponMessage{.nonEquipIndex = 3, .equipWeaponSet = 1, .isLeftHand = true}),
       {6, 1, 1}},
      {"no place in particular", Written(RequestUnEquipArmorMessage{.equipIndex = 0, .nonEquipIndex = -1}), {0, 1}},
      {"two things to sell", Written(RequestSellItemsMessage{{{2, 5}}}), {2, 0, 2, 0, 5, 0}},
      {"nothing to sell", Written(RequestSellItemsMessage{}), {0, 0}},
      {"a name", Written(RequestFindCharactersMessage{"abc"}), {3, 0, 0, 0, 'a', 'b', 'c'}},
      {"a shop that is closed", Written(ResponseCashShopInfoMessage{{UITextKeys{24}}, {}, 7, {1}}), {24}},
      {"an empty shop", Written(ResponseCashShopInfoMessage{{}, {}, 7, {}}), {0, 7, 0, 0, 0, 0, 0, 0, 0}},
      {"into a weapon set",
       Written(RequestMoveItemToStorageMessage{.storageType = StorageType::Guild,
                                               .storageOwnerId = "7",
                                               .inventoryItemIndex = 1,
                                               .inventoryItemAmount = 2,
                                               .storageItemIndex = 3,
                                               .inventoryType = InventoryType::EquipWeaponRight,
                                               .equipSlotIndexOrWeaponSet = 2}),
       {2, 1, 0, 0, 0, '7', 2, 4, 6, 2, 2}},
      {"all fields of all guilds",
       Written(RequestFindGuildsMessage{.take = 1, .fieldOptions = GuildListFieldOptions::MaxMembers}),
       {0, 0, 0, 0, 0, 2, 241, 16}},
      {"chat for all",
       Written(ChatMessage{.channel = ChatChannel::Global, .message = "abc"}),
       {1, 3, 0, 0, 0, 'a', 'b', 'c', 0, 0, 0, 0, 0, 0, 0, 0, 0}},
      {"chat in a party",
       Written(ChatMessage{.channel = ChatChannel::Party, .channelId = 7}),
       {3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 7, 0, 0, 0, 0}},
      {"no news", Written(GameMessage{}), {0}},
      {"half past twelve", Written(UpdateTimeOfDayMessage{12.5f}), {0, 0, 0x48, 0x41}},
      {"a member who leaves",
       Written(UpdateSocialMemberMessage{
           .type = MemberUpdate::Remove, .socialId = 7, .character = {.id = "abc", .characterName = "Ada"}}),
       {2, 14, 3, 0, 0, 0, 'a', 'b', 'c'}},
      {"nobody left", Written(UpdateSocialMemberMessage{.type = MemberUpdate::Clear, .socialId = 7}), {3, 14}},
      {"a party that shares",
       Written(UpdatePartyMessage{.type = PartyUpdate::Setting, .id = 7, .shareExp = true, .characterId = "abc"}),
       {2, 7, 0, 0, 0, 1, 0}},
      {"a party that ends", Written(UpdatePartyMessage{.type = PartyUpdate::Terminate, .id = 7}), {3, 7, 0, 0, 0}},
      {"a guild's founder",
       Written(UpdateGuildMessage{.type = GuildUpdate::Create, .id = 7, .guildName = "W", .characterId = "a"}),
       {0, 7, 0, 0, 0, 1, 0, 0, 0, 'W', 1, 0, 0, 0, 'a'}},
      {"a kind of change from the future",
       Written(UpdateGuildMessage{.type = GuildUpdate{15}, .id = 7}),
       {15, 7, 0, 0, 0}},
  };
  for (const auto& each : cases) EXPECT_EQ(each.written, each.expected) << each.what;
}

TEST(Messages, LeaveOutWhatTheirReaderCanTell) {
  const auto refused = Read<ResponseCashShopInfoMessage>({24});
  EXPECT_EQ(refused.message, UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD);
  EXPECT_EQ(refused.cash, 0);
  const auto role = Read<UpdateGuildMessage>(Written(UpdateGuildMessage{.type = GuildUpdate::SetGuildRole,
                                                                        .id = 7,
                                                                        .guildMessage = "no",
                                                                        .guildRole = 2,
                                                                        .roleName = "Cook",
                                                                        .canKick = true}));
  EXPECT_EQ(role.guildRole, 2);
  EXPECT_EQ(role.roleName, "Cook");
  EXPECT_TRUE(role.canKick);
  EXPECT_EQ(role.guildMessage, "");
  EXPECT_EQ(Read<RequestSellItemsMessage>({2, 0, 2, 0, 5, 0}).selectedIndexes, (std::vector<int16_t>{2, 5}));
}

// Reads bytes that no program writes: each record must refuse them, or travel on unchanged.
template <class Record>
static void Travels() {
  const auto travels = [](const Record& record) {
    const std::vector<uint8_t> bytes = Written(record);
    EXPECT_EQ(Written(Read<Record>(bytes)), bytes) << typeid(Record).name();
  };
  travels({});
  for (const uint8_t byte : {0x00, 0x01, 0x20, 0x7F, 0xFA, 0xFF})
    for (size_t size = 0; size < 40; ++size) {
      const std::vector<uint8_t> bytes(size, byte);
      engine::ByteReader reader(bytes);
      Record record{};
      engine::ReadWire(reader, record);
      if (!reader.Failed()) travels(record);
    }
}

// Each message and request has records that can be written and read.
TEST(Messages, HaveTheirRecords) {
  TestGame game;
  ForEach(REQUESTS, []<class Asked, class Answered>(const engine::Request<Asked, Answered>&) {
    Travels<Asked>();
    Travels<Answered>();
  });
}

// ---------------------------------------------------------------- mail

TEST(Mails, CarryTheirAttachmentsAsText) {
  TestGame game;
  Mail mail;
  EXPECT_FALSE(mail.HaveItemsToClaim());
  EXPECT_EQ(mail.WriteCurrencies() + mail.WriteItems(), "");
  mail.currencies = {CharacterCurrency::Create(3, 50), CharacterCurrency::Create(8, 2)};
  EXPECT_EQ(mail.WriteCurrencies(), "3:50;8:2;");
  const CharacterItemPtr item = CharacterItem::Create(17, 2, 3);
  item->durability = 95.5f;
  item->exp = 40;
  item->randomSeed = -123;
  item->sockets = {5, 9};
  const CharacterItemPtr old = CharacterItem::Create(18);
  old->durability = 1000;
  mail.items = {item, old};
  mail.sentTimestamp = 1'800'000'000'000;
  EXPECT_EQ(mail.WriteItems(), "17:3:2:95.50:40:0.00:0:-123:5|9|;18:1:1:1,000.00:0:0.00:0:0:;");
  EXPECT_TRUE(mail.HaveItemsToClaim());

  const Mail read = Read<ResponseReadMailMessage>(Written(ResponseReadMailMessage{{}, {}, mail})).mail;
  EXPECT_EQ(read.WriteCurrencies(), mail.WriteCurrencies());
  EXPECT_EQ(read.WriteItems(), mail.WriteItems());
  EXPECT_EQ(read.sentTimestamp, mail.sentTimestamp);
  EXPECT_NE(read.items[0]->id, item->id);
}

TEST(Mails, AreReadWithCare) {
  TestGame game;
  Mail mail;
  const struct {
    const char *currencies, *read;
  } currencies[] = {{"3:50;;8:2;", "3:50;8:2;"}, {"3:50:1;", ""}, {"", ""}};
  for (const auto& each : currencies) {
    EXPECT_TRUE(mail.ReadCurrencies(each.currencies));
    EXPECT_EQ(mail.WriteCurrencies(), each.read);
  }
  EXPECT_TRUE(mail.ReadItems("17;sword:1;"));
  EXPECT_EQ(mail.WriteItems(), "17:1:1:0.00:0:0.00:0:0:;");
  EXPECT_FALSE(mail.ReadCurrencies("3:much;"));
  EXPECT_FALSE(mail.ReadItems("18;17:1:1:0:0:0:0:0:5|x|;"));
  EXPECT_EQ(mail.WriteItems(), "17:1:1:0.00:0:0.00:0:0:;") << "damaged: it keeps what it had";
}
