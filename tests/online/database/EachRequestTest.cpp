// Lets each request fail at different statements. The database must hold all of its changes or none, the answer must be
// true, and repeating the request must do it exactly once. Tries each twentieth statement; EVERY=1 tries all.
#include <sstream>

#include "engine/base/Log.h"
#include "gamedata/EquipmentItems.h"
#include "online/database/StoredRecords.h"
#include "tests/online/database/ServedDatabase.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using Types = DatabaseRequestTypes;
using engine::AckCode;
using engine::Str;

namespace {

// Ada has the characters Wolf and Owl, Ben has Fox. There is something in every table.
struct Place : ServedDatabase {
  Place()
      : ServedDatabase([] {
          auto &apple = engine::App::Current().assets.Create<JunkItem>("Apple"),
               &sword = engine::App::Current().assets.Create<JunkItem>("Sword");
          apple.maxStack = 20;
          GameInstance::AddItems({&apple, &sword});
        }) {
    wolf = Create(ada, "Wolf");
    Create(ada, "Owl");
    Create(ben, "Fox");
    Ask(Types::RequestReadCharacter, {ada, "Wolf"}, Next({.Takes = {"Wolf"}}));
    Ask(Types::RequestChangeGold, {ada, 100});
    Ask(Types::RequestChangeCash, {ada, 100});
    party = Ask(Types::RequestCreateParty, {false, false, "Wolf"}).response.PartyData.id;
    guild = Ask(Types::RequestCreateGuild, {"Wolves", "Wolf"}).response.GuildData.id;
    Ask(Types::RequestUpdateCharacterGuild, {guild, 1, Social("Fox")});
    Ask(Types::RequestUpdateCharacterParty, {party, Social("Fox")});
    Ask(Types::RequestChangeGuildGold, {guild, 100});
    Ask(Types::RequestCreateFriend, {"Wolf", "Fox"});
    Ask(Types::RequestCreateBuilding, {"Village", Building("house", 10)});
    for (int i = 0; i < 2; ++i)
      Ask(Types::RequestIncreaseStorageItems, {StorageType::Player, ada, 0, 10, Make("Apple", 15)});
    Mail letter;
    letter.title = "For you", letter.gold = 7, letter.cash = 3, letter.items = {Make("Sword", 1)};
    letter.receiverId = ada;
    Ask(Types::RequestSendMail, {ada, letter});
    mail = Ask(Types::RequestMailList, {ada, false}).response.List.at(0).id;
  }
  SaveTransaction Next(SaveTransaction together) {
    together.Session = "east";
    together.Number = ++number;
    return together;
  }
  CharacterItemPtr Make(const std::string& name, int16_t amount) {
    return AsCaller([&] { return CharacterItem::Create(BaseGameData::MakeDataId(name), 1, amount); });
  }
  static SocialCharacterData Social(const std::string& id) { return {.id = id, .characterName = id, .level = 1}; }
  static BuildingSaveData Building(const char* id, int32_t hp) {
    BuildingSaveData building;
    building.id = id, building.currentHp = hp, building.creatorId = "Wolf";
    return building;
  }
  static std::shared_ptr<PlayerCharacterData> Character(const char* id) {
    auto hero = std::make_shared<PlayerCharacterData>();
    hero->SetId(id), hero->SetCharacterName(id), hero->SetLevel(1), hero->SetGold(17);
    return hero;
  }

  // Sums up all tables, to compare them: rows, numbers and lengths of texts, and the contents of bags. Times and random
  // values are left out.
  std::string Sum() {
    return Look([](BaseDatabase& tables) {
      std::ostringstream sum;
      for (auto names =
               tables.Run("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%' AND "
                          "name NOT IN ('answers', 'inCharge', 'sessions') ORDER BY name");
           names.Read();) {
        std::string sql = "SELECT COUNT(*)";
        for (auto columns = tables.Run(Str("SELECT name FROM pragma_table_info('", names.GetString(0), "')"));
             columns.Read();) {
          const std::string column = columns.GetString(0);
          if (column.contains("ime") || column == "data") continue;
          sql +=
              Str(", SUM(CASE WHEN typeof(", column, ") = 'integer' THEN ", column, " ELSE length(", column, ") END)");
        }
        auto row = tables.Run(Str(sql, " FROM ", names.GetString(0)));
        row.Read();
        sum << names.GetString(0) << ':';
        for (int column = 0; column < row.FieldCount; ++column) sum << ' ' << row.GetString(column);
        sum << '\n';
      }
      for (auto rows = tables.Run("SELECT id, data FROM characters ORDER BY id"); rows.Read();) {
        PlayerCharacterData hero;
        EXPECT_TRUE(Unpack(rows.GetBlob("data"), hero));
        sum << rows.GetString(0) << ": " << hero.Gold() << " gold, " << hero.NonEquipItems().Count() << " things\n";
      }
      return sum.str();
    });
  }

  const std::string ada = Register("Ada"), ben = Register("Ben");
  Hero wolf;
  int64_t number = 0;
  int32_t party = 0, guild = 0;
  std::string mail;
};

struct Each {
  const char* name;
  std::function<AckCode(Place&, const SaveTransaction&)> ask;
};
template <class Asked, class Record>
Each Of(const char* name, const engine::Request<Asked, Record>& request,
        std::function<std::type_identity_t<Asked>(Place&)> make) {
  return {name, [=](Place& place, const SaveTransaction& together) {
            return place.Ask(request, make(place), together).code;
          }};
}
#define OF(request, ...) \
  Of(#request, Types::Request##request, [](Place& p) { return (void)p, request##Req __VA_ARGS__; })

const std::vector<Each>& All() {
  static const std::vector<Each> all{
      OF(ChangeGold, {p.ada, -10}),
      OF(ChangeCash, {p.ada, -10}),
      OF(UpdateAccessToken, {p.ada, "token"}),
      OF(CreateCharacter, {p.ada, Place::Character("Bear")}),
      OF(DeleteCharacter, {p.ben, "Fox"}),
      OF(CreateFriend, {"Wolf", "Owl"}),
      OF(DeleteFriend, {"Wolf", "Fox"}),
      OF(CreateBuilding, {"Village", Place::Building("shed", 5)}),
      OF(UpdateBuilding, {"Village", Place::Building("house", 5)}),
      OF(DeleteBuilding, {"Village", "house"}),
      OF(CreateParty, {true, true, "Owl"}),
      OF(UpdateParty, {p.party, true, true}),
      OF(UpdatePartyLeader, {p.party, "Fox"}),
      OF(DeleteParty, {p.party}),
      OF(UpdateCharacterParty, {p.party, Place::Social("Owl")}),
      OF(ClearCharacterParty, {"Wolf", p.party}),
      OF(CreateGuild, {"Owls", "Owl"}),
      OF(UpdateGuildLeader, {p.guild, "Fox"}),
      OF(UpdateGuildRole, {p.guild, 2, "Cook", true, true, 3}),
      OF(UpdateGuildMemberRole, {p.guild, 3, "Fox"}),
      OF(DeleteGuild, {p.guild}),
      OF(UpdateCharacterGuild, {p.guild, 3, Place::Social("Owl")}),
      OF(ClearCharacterGuild, {"Fox", p.guild}),
      OF(IncreaseGuildExp, {p.guild, 5}),
      OF(ChangeGuildGold, {p.guild, -5}),
      OF(MoveItemToStorage, {"Wolf", StorageType::Player, p.ada, 0, 5, -1, 0, 10, {p.Make("Apple", 5)}}),
      OF(MoveItemFromStorage, {"Wolf", StorageType::Player, p.ada, 0, 5, -1, 0, 10, {}}),
      OF(SwapOrMergeStorageItem, {"Wolf", StorageType::Player, p.ada, 0, 1, 0, 10}),
      OF(IncreaseStorageItems, {StorageType::Player, p.ada, 0, 10, p.Make("Sword", 1)}),
      OF(DecreaseStorageItems, {StorageType::Player, p.ada, 0, 10, BaseGameData::MakeDataId("Apple"), 20}),
      OF(UpdateReadMailState, {p.mail, p.ada}),
      OF(UpdateClaimMailItemsState, {p.mail, p.ada}),
      OF(UpdateDeleteMailState, {p.mail, p.ada}),
      OF(SendMail, {p.ben, {}}),
  };
  return all;
}

class EachRequest : public testing::TestWithParam<Each> {};
INSTANTIATE_TEST_SUITE_P(, EachRequest, testing::ValuesIn(All()), [](const auto& each) { return each.param.name; });

}  // namespace

TEST_P(EachRequest, IsDoneWhollyOrNotAtAllWhereverItFails) {
  const engine::LogCapture log;
  const char* set = std::getenv("EVERY");
  const int every = set ? std::atoi(set) : 20;
  const auto ask = [](Place& place, const SaveTransaction& together) { return GetParam().ask(place, together); };
  const auto begin = [](Place& place) {  // saves the character as well
    place.wolf->SetGold(50);
    return place.Next({.Characters = {place.wolf}, .Gives = {.CharacterId = "Wolf"}});
  };
  constexpr int MANY = 1'000'000;
  Place whole;
  const SaveTransaction asked = begin(whole);
  whole.broken.failAt = MANY;
  EXPECT_EQ(ask(whole, asked), AckCode::Success);
  const int statements = MANY - whole.broken.failAt;
  const std::string after = whole.Sum();
  // The first statement differs for each request, so that together they cover more.
  for (int i = 1 + static_cast<int>(engine::NameHash(GetParam().name) % static_cast<uint32_t>(every)); i <= statements;
       i += every) {
    Place place;
    const SaveTransaction together = begin(place);
    const std::string before = place.Sum();
    place.broken.failAt = i;
    const bool isDone = ask(place, together) == AckCode::Success;
    place.broken = {};
    EXPECT_EQ(place.Sum(), isDone ? after : before) << "statement " << i;
    for (const char* again : {"asked again", "asked a third time"}) {
      EXPECT_EQ(ask(place, together), AckCode::Success) << "statement " << i << ", " << again;
      EXPECT_EQ(place.Sum(), after) << "statement " << i << ", " << again;
    }
  }
}
