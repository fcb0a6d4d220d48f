// Every request that a player's program can send, sent by players who have no right to it.
#include "core/localisation/UITextKeys.h"
#include "net/server/ServerStorages.h"
#include "net/social/SocialGroups.h"
#include "tests/kit/EveryRequest.h"
#include "tests/kit/OddValues.h"
#include "tests/server/Asker.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;
using engine::AckCode;

namespace {

constexpr int32_t ADAS = 30007;  // the number of her guild and party, far from new ones
const Everywhere ODD_VALUES[] = {{MIN_INT64, {""}}, {MAX_INT64, {"hero0"}}, {-1, {"30007"}}, {0, {"nobody"}},
                                 {1, {"hero0"}},    {2, {"30007"}},         {3, {"chest"}},  {ADAS, {"hero0"}}};

// Ada has a guild, a party, a chest, a public chest, and something in each of them. Ben owns a little, and may use
// nothing of hers. The third player has entered, but has no character.
class Strangers : public Asker {
 protected:
  static constexpr size_t BEN = 1, NOBODY_YET = 2;

  Strangers() {
    town.Join();
    EXPECT_TRUE(town.Until([&] { return town.ReadyPlayers() == 4; }));
    OnServer([&] {
      const auto store = [&](const StorageId& id, const char* items) {
        Fill(GameInstance::ServerStorageHandlers()->GetStorageItems(id), items);
      };
      for (Town::Hero* hero : town.heroes) {
        hero->SetGold(100);
        hero->SetUserGold(50);
        hero->SetUserCash(4);
        Fill(hero->NonEquipItems(), "Apple*5");
        store({StorageType::Player, hero->UserId()}, "Apple*2");
      }
      const SocialCharacterData leader{.id = ada.Id(), .characterName = ada.CharacterName()};
      GuildData guild(ADAS, "Wolves", leader);
      guild.gold = 1000;
      GameInstance::ServerGuildHandlers()->SetGuild(ADAS, guild);
      GameInstance::ServerPartyHandlers()->SetParty(ADAS, PartyData(ADAS, true, true, leader));
      ada.SetGuildId(ADAS);
      ada.SetPartyId(ADAS);
      store({StorageType::Guild, engine::Str(ADAS)}, "Apple*9 Pear");
      store(Build("chest", false).StorageId(), "Apple*4 Pear");
      store(Build("openChest", true).StorageId(), "Apple*4 Pear");
    });
    town.Seconds(0.2);
  }

  // ---- describes who owns what, one line each
  static std::string Describe(const Town::Hero& hero) {
    return engine::Str(hero.Id(), ": ", Show(hero.NonEquipItems()), " | ", Show(hero.EquipItems()), " | ",
                       hero.Attributes().Count(), ' ', hero.Skills().Count(), " | ", hero.Gold(), ' ', hero.UserGold(),
                       ' ', hero.UserCash(), " | ", hero.PartyId(), ' ', hero.GuildId(), '\n');
  }
  static std::string Members(const SocialGroupData& group) {
    std::string text = engine::Str(group.id, " of ", group.leaderId, ':');
    for (const auto& [id, member] : group.members) text += ' ' + id;
    return text;
  }
  static std::string Describe(const PartyData& party) {
    return engine::Str("party ", Members(party), " | ", party.shareExp, party.shareItem, '\n');
  }
  static std::string Describe(const GuildData& guild) {
    std::string text =
        engine::Str("guild ", Members(guild), " | ", guild.gold, ' ', guild.skillPoint, ' ', guild.skillLevels.Count(),
                    " | ", guild.guildMessage, guild.guildMessage2, guild.options, guild.autoAcceptRequests);
    for (const GuildRoleData& role : guild.roles) text += ' ' + role.roleName;
    return text + '\n';
  }
  std::string Everything(const std::string& exceptOf = {}) {
    return OnServer([&] {
      std::string text;
      for (const Town::Hero* hero : town.heroes)
        if (hero->Id() != exceptOf) text += Describe(*hero);
      for (const auto& [id, items] : GameInstance::ServerStorageHandlers()->GetAllStorageItems())
        if (!items.Empty() && id.storageOwnerId != exceptOf) text += engine::Str(id.GetId(), ": ", Show(items), '\n');
      for (const auto* guild : GameInstance::ServerGuildHandlers()->GetGuilds())
        if (guild->leaderId != exceptOf) text += Describe(*guild);
      for (const auto* party : GameInstance::ServerPartyHandlers()->GetParties())
        if (party->leaderId != exceptOf) text += Describe(*party);
      return text;
    });
  }

  // The message of an answer, if it has one.
  using Message = std::optional<UITextKeys>;
  template <class Answered>
  static Message MessageIn(engine::ByteReader& reader) {
    Answered answered{};
    engine::ReadWire(reader, answered);
    if constexpr (requires { answered.message; }) return answered.message;
    return {};
  }

  template <class Asked, class Answered>
  void Refuses(const engine::Request<Asked, Answered>& request, const std::type_identity_t<Asked>& asked,
               UITextKeys reason) {
    const std::string before = Everything();
    const auto answer = town.Ask(BEN, request, asked);
    EXPECT_EQ(answer.code, AckCode::Error) << request.id;
    EXPECT_EQ(answer.response.message, reason) << request.id;
    EXPECT_EQ(Everything(), before) << request.id;
  }
};

}  // namespace

TEST_F(Strangers, HaveToLogIn) {
  const std::string before = Everything();
  int answered = 0;
  const auto isRefused = [&](uint32_t id, const engine::PayloadWriter& asked,
                             Message (*messageIn)(engine::ByteReader&)) {
    const auto answer = town.Ask(NOBODY_YET, AnyRequest{id}, asked);
    if (answer.code == AckCode::Unimplemented) return false;  // exists only in games with accounts
    EXPECT_EQ(answer.code, AckCode::Error) << id;
    const Message message = town.At(NOBODY_YET, [&] { return messageIn(answer.data.reader); });
    EXPECT_EQ(message.value_or(UITextKeys::UI_ERROR_NOT_LOGGED_IN), UITextKeys::UI_ERROR_NOT_LOGGED_IN) << id;
    return true;
  };
  ForEach(REQUESTS, [&]<class Asked, class Answered>(const engine::Request<Asked, Answered>& request) {
    for (const Everywhere& odd : ODD_VALUES)
      if (!isRefused(request.id, odd.Written<Asked>(), MessageIn<Answered>)) return;
    ++answered;
  });
  EXPECT_GE(answered, 29);
  EXPECT_EQ(Everything(), before);
}

TEST_F(Strangers, AreAllKnownHere) {
  std::set<uint32_t> known;
  ForEach(REQUESTS, [&](const auto& request) { known.insert(request.id); });
  for (uint32_t id = 0; id < 300; ++id) {
    if (known.contains(id)) continue;
    const engine::Request<engine::EmptyMessage, engine::EmptyMessage> request{id};
    EXPECT_EQ(town.Ask(BEN, request).code, AckCode::Unimplemented) << "REQUESTS lacks " << id;
  }
}

// A refused request changes nothing, and an accepted one only what is Ben's own.
TEST_F(Strangers, GainNothingByOddValues) {
  const std::string others = Everything(ben.Id());
  const auto attempt = [&](uint32_t id, const Everywhere& odd, const engine::PayloadWriter& asked) {
    const std::string before = Everything();
    const auto answer = town.Ask(BEN, AnyRequest{id}, asked);
    if (answer.code != AckCode::Success) EXPECT_EQ(Everything(), before) << id;
    EXPECT_EQ(Everything(ben.Id()), others) << id << " with " << odd.number << " and " << odd.texts[0];
  };
  ForEach(REQUESTS, [&]<class Asked, class Answered>(const engine::Request<Asked, Answered>& request) {
    for (const Everywhere& odd : ODD_VALUES) attempt(request.id, odd, odd.Written<Asked>());
  });
}

TEST_F(Strangers, KeepTheirHandsOffWhatIsNotTheirs) {
  constexpr auto NO_ACCESS = UITextKeys::UI_ERROR_CANNOT_ACCESS_STORAGE;
  const std::tuple<StorageType, const char*> storages[] = {
      {StorageType::Player, "hero0"},   {StorageType::Guild, "30007"},
      {StorageType::Building, "chest"}, {StorageType::None, ""},
      {StorageType{9}, "hero1"},        {StorageType::Building, "hero1"},
      {StorageType::Guild, "0"},        {StorageType::Building, "openChest"},  // not open
  };
  for (const auto& [type, owner] : storages) {
    Refuses(Consts::MOVE_ITEM_FROM_STORAGE,
            {.storageType = type, .storageOwnerId = owner, .storageItemIndex = 0, .storageItemAmount = 1}, NO_ACCESS);
    Refuses(Consts::MOVE_ITEM_TO_STORAGE,
            {.storageType = type, .storageOwnerId = owner, .inventoryItemIndex = 0, .inventoryItemAmount = 1},
            NO_ACCESS);
    Refuses(Consts::SWAP_OR_MERGE_STORAGE_ITEM,
            {.storageType = type, .storageOwnerId = owner, .fromIndex = 0, .toIndex = 1}, NO_ACCESS);
  }
  Refuses(Consts::OPEN_STORAGE, {.storageType = StorageType::Building}, NO_ACCESS);
  Refuses(Consts::OPEN_STORAGE, {.storageType = StorageType::None}, NO_ACCESS);
  Refuses(Consts::OPEN_STORAGE, {.storageType = StorageType::Guild}, UITextKeys::UI_ERROR_STORAGE_NOT_FOUND);
  Refuses(Consts::WITHDRAW_GUILD_GOLD, {{.gold = 1}}, UITextKeys::UI_ERROR_NOT_JOINED_GUILD);
  Refuses(Consts::DEPOSIT_GUILD_GOLD, {{.gold = 1}}, UITextKeys::UI_ERROR_NOT_JOINED_GUILD);
  Refuses(Consts::SELL_ITEM, {{.index = 0, .amount = 1}}, UITextKeys::NONE);  // no merchant is near
  Refuses(Consts::RESPAWN, {}, UITextKeys::UI_ERROR_NOT_DEAD);
  Refuses(Consts::CASH_SHOP_BUY, {.dataId = BaseGameData::MakeDataId("Both"), .amount = 1},
          UITextKeys::UI_ERROR_NOT_ENOUGH_CASH);
}
