// Databases of the online game that were saved with released versions must work with all later ones.
//
// They contain the heroes, buildings, items and guild of the friends in tests/net/WholeWayTest.cpp, whose own saved
// games tell what must be in them. tests/saves/keep makes both.
#include "engine/base/Files.h"
#include "inventory/SaveData.h"
#include "inventory/SerializationSurrogates.h"
#include "net/server/PeopleSaveData.h"
#include "online/database/StoredRecords.h"
#include "tests/online/database/ServedDatabase.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using engine::SaveRecord;
using engine::Str;
using Types = DatabaseRequestTypes;

namespace {

template <class T>
std::vector<uint8_t> Bytes(const T& value) {
  ByteWriter writer;
  engine::WriteWire(writer, value);
  return writer.Take();
}

// The saved games of a LAN host and a guest.
struct Home {
  std::vector<std::shared_ptr<PlayerCharacterData>> heroes;
  WorldSaveData world;
  StorageSaveData storages;
  PeopleSaveData people;

  explicit Home(const std::filesystem::path& folder) {
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
      const std::string name = file.path().filename();
      if (!name.ends_with(".sav")) continue;
      const auto saved = engine::ReadSaveFile(file.path());
      if (!saved) throw std::runtime_error(name + ": " + saved.error());
      const auto read = [&](auto& record) { EXPECT_EQ(FromSaveRecord(**saved, record), "") << name; };
      if (name.ends_with("_world_Willowmere.sav")) read(world);
      else if (name.ends_with("_people.sav")) read(people);
      else if (name.find('_') == std::string::npos) read(*heroes.emplace_back(std::make_shared<PlayerCharacterData>()));
      else if (StorageSaveData each; name.ends_with("_storage.sav")) {
        read(each);
        std::ranges::move(each.storageItems, std::back_inserter(storages.storageItems));
      }
    }
  }
  std::vector<CharacterItemPtr> ItemsOf(const StorageId& id) const {
    std::vector<CharacterItemPtr> items;
    for (const StorageCharacterItem& each : storages.storageItems)
      if (StorageId(each.storageType, each.storageOwnerId) == id) items.push_back(each.characterItem);
    return items;
  }
  std::vector<StorageId> Storages() const {
    std::vector<StorageId> all;
    for (const auto& hero : heroes) all.emplace_back(StorageType::Player, hero->Id());
    for (const BuildingSaveData& building : world.buildings) all.emplace_back(StorageType::Building, building.id);
    return all;
  }
};

// A value as SQL text that both kinds of database read.
std::string ToSql(const SqlValue& value) {
  if (const auto* number = std::get_if<int64_t>(&value)) return Str(*number);  // tables have no decimals
  if (const auto* text = std::get_if<std::string>(&value)) {
    std::string quoted = *text;
    for (size_t at = 0; (at = quoted.find('\'', at)) != std::string::npos; at += 2) quoted.insert(at, 1, '\'');
    return "'" + quoted + "'";
  }
  const auto* blob = std::get_if<Blob>(&value);
  if (!blob) return "NULL";
  std::string digits;
  for (const uint8_t byte : *blob)
    for (const int half : {byte >> 4, byte & 15}) digits += "0123456789ABCDEF"[half];
  return "X'" + digits + "'";
}

}  // namespace

// Run by tests/saves/keep: writes the saved games in KALVORA_KEEP into a database.
TEST(KeepOnlineSaves, ForLaterVersions) {
  const char* kept = std::getenv("KALVORA_KEEP");
  if (!kept) GTEST_SKIP() << "only tests/saves/keep needs it";
  const Home home(kept);
  ServedDatabase database;
  for (const auto& hero : home.heroes) {
    const std::string account = database.Register(hero->CharacterName());
    EXPECT_TRUE(database.Ask(Types::RequestCreateCharacter, {account, hero}).Succeeded());
    EXPECT_TRUE(database.Ask(Types::RequestUpdateCharacter, {hero}).Succeeded());
  }
  for (const BuildingSaveData& building : home.world.buildings)
    EXPECT_TRUE(database.Ask(Types::RequestCreateBuilding, {"Willowmere", building}).Succeeded());
  for (const StorageId& id : home.Storages())
    database.Look([&](BaseDatabase& tables) {
      tables.Run("INSERT INTO storages (storageType, ownerId, items) VALUES (?, ?, ?)",
                 {static_cast<int64_t>(id.storageType), id.storageOwnerId, Pack(home.ItemsOf(id))});
    });
  for (const GuildData& guild : home.people.guilds)
    EXPECT_TRUE(database.Ask(Types::RequestCreateGuild, {guild.guildName, guild.leaderId}).Succeeded());

  std::string sql = "-- The database of this game, as that version had it: see tests/saves/OnlineSavesTest.cpp.\n";
  database.Look([&](BaseDatabase& tables) {
    RowsReader made = tables.Run(
        "SELECT type, name, sql FROM sqlite_master WHERE sql IS NOT NULL AND name NOT LIKE 'sqlite%' ORDER BY type = "
        "'table' DESC",
        {});
    while (made.Read()) sql += made.GetString("sql") + ";\n";
    for (made.ResetReader(); made.Read();) {
      if (made.GetString("type") != "table") continue;
      const std::string table = made.GetString("name");
      for (const auto& row : tables.Run("SELECT * FROM " + table, {}).data) {
        std::string values;
        for (const SqlValue& value : row) values += (values.empty() ? "" : ", ") + ToSql(value);
        sql += Str("INSERT INTO ", table, " VALUES (", values, ");\n");
      }
    }
  });
  EXPECT_TRUE(engine::ReplaceFile(std::filesystem::path(kept) / "online.sql", sql));
}

ON_BOTH_KINDS(OnlineSaves);
TEST_P(OnlineSaves, OfEarlierVersionsGoOn) {
  for (const auto& version : std::filesystem::directory_iterator("tests/saves")) {
    if (!version.is_directory()) continue;
    SCOPED_TRACE(version.path());
    const Home home(version.path());
    ServedDatabase database;
    database.GoBackTo(version.path() / "online.sql");
    database.Restart();
    ASSERT_TRUE(database.Until([&] { return database.Ask(Types::RequestFindUsername, {"Maud"}).Succeeded(); }));
    for (const auto& hero : home.heroes) {
      const auto login = database.Ask(Types::RequestValidateUserLogin, {hero->CharacterName(), "secret"}).response;
      const auto read = database.Read(login.UserId, hero->Id());
      ASSERT_TRUE(read) << hero->CharacterName();
      read->SetLastUpdate(hero->LastUpdate());
      hero->SetUserId(login.UserId);  // only the database knows these
      hero->SetGuildId(read->GuildId());
      EXPECT_EQ(Bytes(read), Bytes(hero)) << hero->CharacterName();
    }
    for (const auto& [type, owner] : home.Storages())
      EXPECT_EQ(Bytes(database.Ask(Types::RequestReadStorageItems, {type, owner}).response.StorageCharacterItems),
                Bytes(home.ItemsOf({type, owner})));
    EXPECT_EQ(Bytes(database.Ask(Types::RequestReadBuildings, {"Willowmere"}).response.List),
              Bytes(home.world.buildings));
    for (const GuildData& guild : home.people.guilds)
      EXPECT_EQ(database.Ask(Types::RequestFindGuildName, {guild.guildName}).response.FoundAmount, 1);
  }
}
