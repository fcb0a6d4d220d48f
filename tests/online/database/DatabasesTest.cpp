#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <numeric>
#include <thread>

#include "online/database/DatabaseStore.h"
#include "online/database/SQLiteDatabase.h"
#include "tests/online/database/OwnMariaDb.h"

using namespace Kalvora::MMO;
using Kind = DatabaseError::Kind;

static Kind KindOfFailure(const std::function<void()>& work) {
  try {
    work();
  } catch (const DatabaseError& error) {
    return error.kind;
  }
  ADD_FAILURE() << "nothing failed";
  return {};
}

// ---------------------------------------------------------------- what both kinds do alike

class Databases : public testing::TestWithParam<std::string> {
 protected:
  void SetUp() override {
    if (GetParam() == "MySQL" && !OwnMariaDb::IsHere()) GTEST_SKIP() << "there is no MariaDB server on this machine";
    database = Another();
    database->Run(
        "CREATE TABLE IF NOT EXISTS things (id VARCHAR(64) NOT NULL PRIMARY KEY, name VARCHAR(64) UNIQUE, "
        "amount BIGINT NOT NULL DEFAULT 0, weight DOUBLE, data LONGBLOB)");
    database->Run("DELETE FROM things");
  }
  std::unique_ptr<BaseDatabase> Another() {
    std::unique_ptr<BaseDatabase> another;
    if (GetParam() == "SQLite") {
      auto sqlite = std::make_unique<SQLiteDatabase>();
      sqlite->dbPath = folder.path / "test.sqlite3";
      another = std::move(sqlite);
    } else {
      auto mysql = std::make_unique<MySQLDatabase>();
      mysql->address = OwnMariaDb::Shared().Address();
      another = std::move(mysql);
    }
    another->Open();
    return another;
  }
  void Add(const std::string& id, int64_t amount = 1) {
    database->Run("INSERT INTO things (id, amount) VALUES (?, ?)", {id, amount});
  }
  std::string Ids() {
    std::string ids;
    for (RowsReader rows = database->Run("SELECT id FROM things ORDER BY id"); rows.Read();) ids += rows.GetString(0);
    return ids;
  }

  TestApp app;
  TestFolder folder;
  std::unique_ptr<BaseDatabase> database;
};
INSTANTIATE_TEST_SUITE_P(, Databases, testing::Values("SQLite", "MySQL"), [](const auto& kind) { return kind.param; });

TEST_P(Databases, GiveBackWhatTheyWereGiven) {
  const std::string text = "O'Brien \\ \"%_?\" \xF0\x9F\x90\xBA ";
  const Blob blob{0, 255, '\'', 0}, large(1'000'000, 7);
  database->Run("INSERT INTO things (id, name, amount, weight, data) VALUES (?, ?, ?, ?, ?)",
                {text, SqlValue(), std::numeric_limits<int64_t>::min(), 0.1, blob});
  database->Run("INSERT INTO things (id, name, data) VALUES (?, ?, ?)", {"large", "", large});
  database->Run("INSERT INTO things (id, data) VALUES (?, ?)", {"none", Blob()});

  RowsReader rows = database->Run("SELECT * FROM things WHERE id = ?", {text});
  ASSERT_TRUE(rows.Read());
  EXPECT_EQ(rows.GetString("id"), text);
  EXPECT_EQ(rows.GetObject("name"), SqlValue());
  EXPECT_EQ(rows.GetInt64("amount"), std::numeric_limits<int64_t>::min());
  EXPECT_EQ(rows.GetDouble("weight"), 0.1);
  EXPECT_EQ(rows.GetBlob("data"), blob);
  EXPECT_FALSE(rows.Read());

  rows = database->Run("SELECT name, data FROM things WHERE id IN (?, ?) ORDER BY id", {"large", "none"});
  ASSERT_TRUE(rows.Read());
  EXPECT_EQ(rows.GetObject("name"), SqlValue(""));
  EXPECT_EQ(rows.GetBlob("data"), large);
  ASSERT_TRUE(rows.Read());
  EXPECT_EQ(rows.GetBlob("data"), Blob());
}

TEST_P(Databases, TellTextsApartByTheirBytes) {
  for (const char* id : {"bob", "Bob", "bob ",
                         "b\xC3\xB6"
                         "b"})
    Add(id);
  EXPECT_EQ(database->Run("SELECT id FROM things WHERE id = ?", {"bob"}).RowCount(), 1);
  EXPECT_EQ(database->Run("SELECT id FROM things WHERE id LIKE ?", {"bo%"}).RowCount(), 2);
}

TEST_P(Databases, CommitWhatWasBegunWholeOrNotAtAll) {
  database->Begin();
  Add("a");
  database->Commit();
  database->Begin();
  Add("b");
  database->Rollback();
  database->Begin();
  Add("c");
  database->BeginStep();
  Add("d");
  EXPECT_EQ(KindOfFailure([&] { Add("a"); }), Kind::Duplicate);
  database->TakeBackStep();
  database->BeginStep();
  Add("e");
  database->ReleaseStep();
  database->Commit();
  EXPECT_EQ(Ids(), "ace");

  database->Begin();
  Add("f");
  database = Another();  // the first connection ends without a commit
  EXPECT_EQ(Ids(), "ace");
}

TEST_P(Databases, SayHowManyRowsAStatementHasFound) {
  Add("a", 5);
  const auto set = [&](const char* id) {
    return database->Run("UPDATE things SET amount = ? WHERE id = ?", {int64_t{5}, id}).changedRows;
  };
  EXPECT_EQ(set("a"), 1);  // also counts a row that had 5 already
  EXPECT_EQ(set("b"), 0);
  database->Run("REPLACE INTO things (id, amount) VALUES (?, ?)", {"a", int64_t{7}});
  EXPECT_EQ(database->Run("DELETE FROM things WHERE amount = 7").changedRows, 1);
}

TEST_P(Databases, DoTheSameForManyRows) {
  const Blob large(1'000'000, 7);
  const auto add = [&](const std::vector<SqlRow>& rows) {
    return database->RunForEach("INSERT INTO things (id, name, amount, weight, data) VALUES (?, ?, ?, ?, ?)", rows);
  };
  EXPECT_EQ(add({{"a", "", int64_t{-1}, 0.1, Blob()}, {"bee", "Bee", int64_t{2}, 0.2, large}}), 2);
  EXPECT_EQ(add({}), 0);
  EXPECT_EQ(KindOfFailure([&] { add({{"c", "C", int64_t{3}, 0.3, large}, {"d", "Bee", int64_t{4}, 0.4, Blob()}}); }),
            Kind::Duplicate);
  EXPECT_EQ(database->RunForEach("UPDATE things SET amount = amount + ? WHERE id = ?",
                                 {{int64_t{10}, "a"}, {int64_t{20}, "nobody"}, {int64_t{30}, "bee"}}),
            2);
  RowsReader rows = database->Run("SELECT * FROM things WHERE id IN ('a', 'bee') ORDER BY id");
  for (const auto& [name, amount, weight, data] : {std::tuple("", 9, 0.1, Blob()), std::tuple("Bee", 32, 0.2, large)}) {
    ASSERT_TRUE(rows.Read());
    EXPECT_EQ(rows.GetString("name"), name);
    EXPECT_EQ(rows.GetInt64("amount"), amount);
    EXPECT_EQ(rows.GetDouble("weight"), weight);
    EXPECT_EQ(rows.GetBlob("data"), data);
  }
}

TEST_P(Databases, NumberNewRows) {
  database->Run("CREATE TABLE IF NOT EXISTS numbered (id INTEGER PRIMARY KEY AUTOINCREMENT, name VARCHAR(9) NOT NULL)");
  database->Run("DELETE FROM numbered");
  const auto add = [&] {
    RowsReader rows = database->Run("INSERT INTO numbered (name) VALUES (?) RETURNING id", {"x"});
    return rows.Read() ? rows.GetInt32("id") : 0;
  };
  const int32_t first = add();
  EXPECT_GT(first, 0);
  database->Run("DELETE FROM numbered");
  EXPECT_EQ(add(), first + 1);
}

TEST_P(Databases, SayWhatIsWrong) {
  Add("a");
  database->Run("UPDATE things SET name = ?", {"Wolf"});
  const std::tuple<Kind, const char*, std::vector<SqlValue>> cases[] = {
      {Kind::Duplicate, "INSERT INTO things (id) VALUES (?)", {"a"}},
      {Kind::Duplicate, "INSERT INTO things (id, name) VALUES (?, 'Wolf')", {"b"}},
      {Kind::Wrong, "INSERT INTO things (id) VALUES (?)", {SqlValue()}},
      {Kind::Wrong, "INSERT INTO things (id) VALUES (?)", {}},
      {Kind::Wrong, "SELECT nothing FROM things WHERE id = ?", {"a"}},
      {Kind::Wrong, "SELECT id, id FROM things WHERE id = ?", {"a"}},
      {Kind::Wrong, "What is this, ?", {"a"}},
  };
  for (const auto& [kind, sql, values] : cases)
    EXPECT_EQ(KindOfFailure([&] { values.empty() ? database->Run(sql) : database->Run(sql, {values[0]}); }), kind)
        << sql;
  EXPECT_EQ(Ids(), "a");
}

// Another connection holds the row for longer than a statement may wait.
TEST_P(Databases, GiveUpWhatIsHeldUpAndGoOnAfterwards) {
  Add("a");
  const auto other = Another();
  other->Begin();
  other->Run("UPDATE things SET amount = 9");
  EXPECT_EQ(KindOfFailure([&] {
              database->Begin();
              database->Run("UPDATE things SET amount = 2");
            }),
            Kind::Gone);
  database->Rollback();
  EXPECT_EQ(KindOfFailure([&] {
              database->Begin();
              database->Run("SELECT id FROM things WHERE amount = 2");
            }),
            Kind::Gone);
  database->Rollback();
  other->Commit();
  database->Begin();
  Add("b");
  database->Commit();
  EXPECT_EQ(Ids(), "ab");
}

// ---------------------------------------------------------------- SQLite

class SQLiteFile : public testing::Test {
 protected:
  void Open(SQLiteDatabase& database, const std::filesystem::path& path) {
    database.dbPath = path;
    database.Open();
  }
  TestApp app;
  TestFolder folder;
  const std::filesystem::path path = folder.path / "new" / "file.sqlite3";
};

TEST_F(SQLiteFile, HasWhatWasCommittedWhenItsProcessIsKilled) {
  SQLiteDatabase database;
  Open(database, path);
  database.Run("CREATE TABLE things (id INTEGER)");
  database.Run("INSERT INTO things VALUES (1)");
  database.Begin();
  database.Run("INSERT INTO things VALUES (2)");
  // Copies the files as a killed process leaves them.
  std::filesystem::copy(path.parent_path(), folder.path / "killed");
  SQLiteDatabase next;
  Open(next, folder.path / "killed" / path.filename());
  EXPECT_EQ(next.Run("SELECT * FROM things").RowCount(), 1);
}

TEST_F(SQLiteFile, SavesNoHalfWhenTheDiskIsFull) {
  SQLiteDatabase database;
  Open(database, path);
  database.Run("CREATE TABLE things (data LONGBLOB)");
  database.Run("PRAGMA max_page_count = 20");
  const auto add = [&](size_t size) { database.Run("INSERT INTO things VALUES (?)", {Blob(size)}); };
  database.Begin();
  add(1000);
  EXPECT_EQ(KindOfFailure([&] { add(1'000'000); }), Kind::Gone);
  // The next statements belong to the same transaction: they are saved with it or not at all.
  try {
    add(1000);
    database.Commit();
    EXPECT_EQ(database.Run("SELECT data FROM things").RowCount(), 2);
  } catch (const DatabaseError&) {
    database.Rollback();
    EXPECT_EQ(database.Run("SELECT data FROM things").RowCount(), 0);
  }
  add(1000);
}

TEST_F(SQLiteFile, IsForItsOwnerAlone) {
  SQLiteDatabase database;
  Open(database, path);
  using std::filesystem::perms;
  EXPECT_EQ(std::filesystem::status(path).permissions() & (perms::group_all | perms::others_all), perms::none);
}

// Tables are made by a list of statements, and the database counts how many it has done. After an interruption, and in
// later versions, it goes on behind them: new statements belong at the end.
TEST_F(SQLiteFile, GetsEachTableOnce) {
  struct CutShort : SQLiteDatabase {
    int left = -1, made = 0;
    RowsReader Run(std::string_view sql, std::initializer_list<SqlValue> values = {}) override {
      if (left-- == 0) throw DatabaseError("somebody pulls the plug", Kind::Wrong);
      made += sql.starts_with("CREATE");
      return SQLiteDatabase::Run(sql, values);
    }
  } database;
  Open(database, path);
  DatabaseStore store(database);
  database.left = 12;  // two statements to begin, and two for each table
  EXPECT_EQ(KindOfFailure([&] { store.MakeTables(); }), Kind::Wrong);
  EXPECT_EQ(database.made, 7);
  store.MakeTables();
  EXPECT_EQ(database.Run("SELECT id FROM formerCharacters").RowCount(), 0);
  const int all = std::exchange(database.made, 0);
  EXPECT_GT(all, 30);
  store.MakeTables();
  EXPECT_EQ(database.made, 2) << "those of the counters and of who is in charge";
}

// Checking a large file takes long, so it is only done when the last program didn't close it.
TEST_F(SQLiteFile, IsLookedThroughWhenItWasCutShort) {
  struct Watched : SQLiteDatabase {
    int looks = 0;
    RowsReader Run(std::string_view sql, std::initializer_list<SqlValue> values = {}) override {
      looks += sql.contains("check");
      return SQLiteDatabase::Run(sql, values);
    }
  };
  const auto looksAt = [&](const std::filesystem::path& file) {
    Watched database;
    Open(database, file);
    return database.looks;
  };
  {
    SQLiteDatabase database;
    Open(database, path);
    database.Run("CREATE TABLE things (id INTEGER)");
    std::filesystem::copy(path.parent_path(), folder.path / "killed");
  }
  EXPECT_EQ(looksAt(path), 0);
  EXPECT_EQ(looksAt(folder.path / "killed" / path.filename()), 1);
}

TEST_F(SQLiteFile, IsNotWrittenWhenItIsDamaged) {
  const std::string content(5000, 'x');
  engine::ReplaceFile(path, content);
  SQLiteDatabase database;
  EXPECT_EQ(KindOfFailure([&] { Open(database, path); }), Kind::Gone);
  EXPECT_EQ(KindOfFailure([&] { database.Run("SELECT 1"); }), Kind::Gone);
  EXPECT_EQ(engine::ReadFile(path), content);
}

TEST_F(SQLiteFile, IsRefusedAsLongAsItIsDamaged) {
  constexpr size_t PAGE = 4096;
  {
    SQLiteDatabase database;
    Open(database, path);
    database.Run("CREATE TABLE things (data LONGBLOB)");
    for (int i = 0; i < 5; ++i) database.Run("INSERT INTO things VALUES (?)", {Blob(PAGE)});
  }
  std::string content = engine::ReadFile(path).value_or("");
  engine::ReplaceFile(path, content.replace(PAGE, PAGE, PAGE, 'x'));
  engine::ReplaceFile(path.string() + "-wal", "");  // as after a power loss
  for (int tries = 0; tries < 2; ++tries) {
    SQLiteDatabase database;
    EXPECT_EQ(KindOfFailure([&] { Open(database, path); }), Kind::Gone) << tries;
  }
}

// ---------------------------------------------------------------- MySQL

// Names can look alike without being equal. The database must find the one character by its index: reading the others
// takes too long, or waits for rows that somebody changes.
TEST(MySQLServers, MuteWhoLooksLikeItAlone) {
  if (!OwnMariaDb::IsHere()) GTEST_SKIP() << "there is no MariaDB server on this machine";
  const TestApp app;
  MySQLDatabase database, other;
  for (MySQLDatabase* each : {&database, &other}) {
    each->address = OwnMariaDb::Shared().Address();
    each->dbName = "muted";
    each->Open();
  }
  DatabaseStore store(database);
  store.MakeTables();
  for (const char* id : {"Ada", "Ben", "Iena"}) {
    database.Run(
        "INSERT INTO characters (id, userId, characterName, nameKey, dataId, level, factionId, currentHp, currentMp, "
        "keeper, data, summonBuffs) VALUES (?, '', ?, ?, 1, 1, 0, 1, 1, '', '', '')",
        {id, id, DatabaseStore::KeyOf(id)});
  }
  store.MakeTables();  // as when the service starts again
  other.Begin();
  other.Run("UPDATE characters SET level = 2 WHERE id = 'Ben'");
  database.Begin();
  store.SetCharacterUnmuteTimeByName({engine::Str(SEEN, "lena"), 7});
  database.Commit();
  RowsReader muted = database.Run("SELECT id FROM characters WHERE unmuteTime = 7");
  ASSERT_TRUE(muted.Read());
  EXPECT_EQ(muted.GetString(0), "Iena");
  EXPECT_THROW(store.SetCharacterUnmuteTimeByName({engine::Str(SEEN, "Eve"), 7}), StoreRefusal);
}

// At the start, statements may run for long: large tables change then. The usual limit of three seconds would stop each
// attempt.
TEST(MySQLServers, TakeTheirTimeAtTheStart) {
  if (!OwnMariaDb::IsHere()) GTEST_SKIP() << "there is no MariaDB server on this machine";
  const TestApp app;
  MySQLDatabase database;
  database.address = OwnMariaDb::Shared().Address();
  database.dbName = "grown";
  database.Open();
  DatabaseStore store(database);
  store.MakeTables();
  const int64_t today = engine::App::Current().time.UnixSeconds() / 86'400;
  database.Run("INSERT INTO answers (session, number, lastDay) VALUES ('a map server', 1, 1), ('a map server', 2, ?)",
               {today});
  database.Run("CREATE TRIGGER slow BEFORE DELETE ON answers FOR EACH ROW DO SLEEP(3.2)");
  store.MakeTables();
  EXPECT_EQ(database.Run("SELECT number FROM answers").RowCount(), 1);
  EXPECT_EQ(KindOfFailure([&] { database.Run("SELECT SLEEP(9)"); }), Kind::Gone) << "who plays doesn't wait so long";
}

TEST(MySQLServers, ReadNoLettersThatAreNotShown) {
  if (!OwnMariaDb::IsHere()) GTEST_SKIP() << "there is no MariaDB server on this machine";
  const TestApp app;
  MySQLDatabase database;
  database.address = OwnMariaDb::Shared().Address();
  database.dbName = "letters";
  database.Open();
  DatabaseStore store(database);
  store.MakeTables();
  database.SetPatient(true);  // the machine may be busy
  database.Run(
      "INSERT INTO mails (id, receiverId, eventId, senderId, senderName, title, content, gold, cash, currencies, "
      "items, hasItems, sentTimestamp) SELECT seq, IF(seq > 5000, seq, 'Ada'), '', '', '', '', '', 1, 0, '', '', 1, "
      "seq FROM seq_1_to_30000");
  database.Run("ANALYZE TABLE mails");
  const auto read = [&] {
    int64_t rows = 0;
    for (RowsReader counts = database.Run("SHOW SESSION STATUS LIKE 'Handler_read%'"); counts.Read();)
      rows += counts.GetInt64(1);
    return rows;
  };
  const int64_t before = read();
  EXPECT_EQ(store.MailList({"Ada", false}).List.size(), 200);
  EXPECT_LT(read() - before, 1000);
}

// By the hosting page's own lines. Each column holds a value of its type that is hard to pass on, so that a new one is
// tried as well.
TEST(MySQLServers, TakeOverTheWorldOfAFile) {
  if (!OwnMariaDb::IsHere()) GTEST_SKIP() << "there is no MariaDB server on this machine";
  const TestApp app;
  const TestFolder home;
  Blob bytes(256);
  std::iota(bytes.begin(), bytes.end(), uint8_t{0});
  const auto hardValue = [&](const std::string& type) -> SqlValue {
    if (type == "INTEGER") return int64_t{std::numeric_limits<int32_t>::min()};
    if (type == "BIGINT") return std::numeric_limits<int64_t>::min();
    if (type == "DOUBLE") return 0.1;
    if (type == "LONGBLOB") return bytes;
    return "O'Brien\\n\n\r\n\t-- \"`%_;\xF0\x9F\x90\xBA ";
  };
  const auto rowsOf = [](BaseDatabase& database, const std::string& table) {
    return database.Run(engine::Str("SELECT * FROM ", table, " ORDER BY 1, 2")).data;
  };
  std::vector<std::pair<std::string, std::vector<SqlRow>>> tables;
  {
    SQLiteDatabase file;
    file.dbPath = home.path / ".local/share/kalvora/moved.sqlite3";
    file.Open();
    DatabaseStore store(file);
    store.MakeTables();
    store.CreateUserLogin({"Ada", "secret", ""}, "her password");
    for (RowsReader names = file.Run("SELECT name FROM sqlite_master WHERE type = 'table'"); names.Read();) {
      const std::string table = names.GetString(0);
      SqlRow row;
      for (RowsReader columns = file.Run("SELECT type, \"notnull\" FROM pragma_table_info(?)", {table});
           columns.Read();)
        row.push_back(columns.GetBoolean(1) ? hardValue(columns.GetString(0)) : SqlValue());
      std::string places = "?";
      for (size_t i = 1; i < row.size(); ++i) places += ", ?";
      file.RunForEach(engine::Str("INSERT INTO ", table, " VALUES (", places, ')'), {row});
      tables.emplace_back(table, rowsOf(file, table));
    }
  }

  const std::string page = engine::ReadFile(KALVORA_SOURCE_DIR "/docs/hosting.md").value_or("");
  const size_t from = page.find("sudo mariadb -e \"CREATE DATABASE");
  std::string lines = page.substr(from, page.find("\n\n", from) - from);
  lines = engine::Replace(lines, "brenmoor", "moved");  // other tests have a database of that name
  const int32_t port = OwnMariaDb::Shared().port;
  lines = engine::Replace(lines, "sudo mariadb", engine::Str("mariadb --no-defaults --host=127.0.0.1 --port=", port));
  const auto shell = engine::Process::Start("env", {"HOME=" + home.path.string(), "bash", "-c", lines});
  while (shell->IsRunning()) std::this_thread::sleep_for(std::chrono::milliseconds(10));
  EXPECT_EQ(shell->ExitCode(), 0);

  MySQLDatabase server;
  server.address = OwnMariaDb::Shared().Address();
  server.dbName = "moved";
  server.Open();
  EXPECT_GT(tables.size(), 15);
  for (const auto& [table, rows] : tables) EXPECT_EQ(rowsOf(server, table), rows) << table;
  DatabaseStore store(server);
  store.MakeTables();
  EXPECT_EQ(store.FindLogin("Ada").password, "her password");
}

TEST(MySQLServers, AreAskedInTurn) {
  if (!OwnMariaDb::IsHere()) GTEST_SKIP() << "there is no MariaDB server on this machine";
  const TestApp app;
  OwnMariaDb first;
  MySQLDatabase database;
  database.address = first.Address() + ", " + OwnMariaDb::Shared().Address();
  database.password = "Sesame";
  database.Open();
  const auto port = [&] {
    RowsReader rows = database.Run("SELECT @@port");
    return rows.Read() ? rows.GetInt32(0) : 0;
  };
  EXPECT_EQ(port(), first.port);
  database.Run("CREATE TABLE things (id INTEGER)");
  database.Begin();
  database.Run("INSERT INTO things VALUES (1)");
  first.Kill();

  // The rest of a transaction must not go on at the next server.
  EXPECT_EQ(KindOfFailure([&] { database.Run("INSERT INTO things VALUES (2)"); }), Kind::Gone);
  EXPECT_EQ(KindOfFailure([&] { database.Run("SELECT 1"); }), Kind::Gone);
  EXPECT_EQ(KindOfFailure([&] { database.Commit(); }), Kind::Gone);
  database.Rollback();
  EXPECT_EQ(port(), OwnMariaDb::Shared().port);

  database.address = first.Address();
  try {
    database.Open();
    FAIL() << "nobody is there";
  } catch (const DatabaseError& error) {
    EXPECT_EQ(error.kind, Kind::Gone);
    EXPECT_THAT(error.what(), testing::HasSubstr(first.Address()));
    EXPECT_THAT(error.what(), testing::Not(testing::HasSubstr("Sesame")));
  }
}

// While the database server is down, any user of its machine could take its port and ask for the password.
TEST(MySQLServers, AreNotToldThePassword) {
  using boost::asio::ip::tcp;
  const TestApp app;
  boost::asio::io_context context;
  tcp::acceptor acceptor(context, tcp::endpoint(boost::asio::ip::address_v4::loopback(), 0));
  for (const std::string way : {"mysql_clear_password", "dialog", "sha256_password", "caching_sha2_password"}) {
    std::string answer;
    std::jthread pretender([&] {
      using std::string_literals::operator""s;
      tcp::socket socket = acceptor.accept();
      const auto say = [&](char number, const std::string& text) {
        const std::string packet = static_cast<char>(text.size()) + "\0\0"s + number + text;
        boost::asio::write(socket, boost::asio::buffer(packet));
      };
      const auto hear = [&] {
        char bytes[1024];
        boost::system::error_code closed;
        return std::string(bytes, socket.read_some(boost::asio::buffer(bytes), closed));
      };
      say(0, "\x0a"s + "5.5.5-10.11.0-MariaDB\0"s + "\1\0\0\0"s + "12345678\0"s + "\x09\xa2\x2d\2\0\x08\0\x15"s +
                 std::string(10, '\0') + "123456789012\0"s + "mysql_native_password\0"s);
      hear();
      say(2, "\xfe"s + way + "\0"s + "12345678901234567890\0"s);
      answer = hear();
    });
    MySQLDatabase database;
    database.address = "127.0.0.1";
    database.port = acceptor.local_endpoint().port();
    database.password = "Sesame";
    EXPECT_THROW(database.Open(), DatabaseError);
    pretender.join();
    EXPECT_EQ(answer, "") << way;
  }
}
