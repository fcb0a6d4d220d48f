// The settings in server.json, complaints about them, and the host's terminal.
#include <gmock/gmock.h>

#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "online/host/MMOServerInstance.h"
#include "online/host/ServerConsole.h"

using engine::Json;
using Kalvora::ServerConsole;
using Kalvora::MMO::MMOServerInstance;
using testing::ElementsAre;
using testing::IsEmpty;

static std::vector<std::string> MistakesIn(std::string_view text) {
  std::string error;
  const Json config = Json::Parse(text, error);
  EXPECT_EQ(error, "");
  return MMOServerInstance::FindMistakes(config);
}

TEST(ServerSettings, MistakesAreToldWithTheirLine) {
  EXPECT_THAT(MistakesIn(R"({ "centralPort": 6000, "spawnMaps": [], "mysql": { "dbName": "x" } })"), IsEmpty());
  EXPECT_THAT(MistakesIn(R"({ "mapSpawnMillisecondsTimeout": 0 })"), IsEmpty()) << "the usual time";
  EXPECT_THAT(MistakesIn("[]"), ElementsAre("1: the settings stand in { }"));
  EXPECT_THAT(
      MistakesIn(R"({ "cenralPort": 6000,
    "mapPort": 70000,
    "useWebSocket": "yes",
    "mapMaxConnections": -5,
    "mysql": {
      "adress": "x" } })"),
      ElementsAre("1: there is no setting cenralPort", "2: mapPort has to be a port, 1 to 65535, not 70000",
                  "3: useWebSocket has to be true or false, not a text",
                  "4: mapMaxConnections has to be a number, 1 to 2147483647, not -5", "6: there is no setting adress"));
}

// With a folder, the database would never open, and nothing be saved.
TEST(ServerSettings, TheDatabaseIsAFile) {
  for (const char* file : {"world", "worlds/brenmoor.sqlite3", ":memory:"})
    EXPECT_THAT(MistakesIn(engine::Str(R"({ "databaseFile": ")", file, "\" }")), IsEmpty()) << file;
  for (const char* none : {R"("")", R"("worlds/")", "null"})
    EXPECT_THAT(MistakesIn(engine::Str(R"({ "databaseFile": )", none, " }")),
                ElementsAre(engine::Str("1: databaseFile has to be the name of a file, not ", none)));
}

// Values aren't switches, whatever they begin with.
TEST(ServerSettings, AWrongSwitchIsNamed) {
  const auto errorIn = [](const char* line) { return MMOServerInstance::ArgumentError(engine::Split(line, ' ')); };
  for (const char* valid :
       {"-startMapServer true -mapId Cave -mapPort 8003 -machineAddress 10.0.0.2 -centralAddress 10.0.0.1 -clusterPort "
        "6010 -instanceId Cave/party/7 -instancePositionX -3.5 -instancePositionY 0 -instancePositionZ -1e-05 "
        "-instanceOverrideRotation true -instanceRotationY -90 -useWebSocket -webSocketSecure",
        "-startMapSpawnServer -spawnMaps Willowmere|Lanternfen", "-startCentralServer false -webSocketCertPassword -x"})
    EXPECT_EQ(errorIn(valid), "") << valid;
  for (const auto& [wrong, name] : {std::pair("-centralPrt 6001", "-centralPrt"),
                                    {"-useWebSocket -centralport 6001", "-centralport"},
                                    {"-mapPort 8000 mapId Cave", "mapId"},
                                    {"-clusterSecret x", "clusterSecret"},
                                    {"-centralPort abc", "-centralPort has to be a port, 1 to 65535, not abc"},
                                    {"-mapPort 99999", "-mapPort"},
                                    {"-centralMaxConnections 0", "-centralMaxConnections"},
                                    {"-useWebSocket -mapId", "-mapId"}})
    EXPECT_THAT(errorIn(wrong), testing::HasSubstr(name)) << wrong;
}

TEST(ServerSettings, SecureWebSocketsNeedACertificate) {
  const struct {
    const char *config, *line;
    bool isMissing;
  } CASES[] = {{"{}", "", false},
               {R"({ "webSocketSecure": true })", "", false},
               {R"({ "webSocketSecure": true })", "-useWebSocket", true},
               {R"({ "useWebSocket": true, "webSocketSecure": true })", "", true},
               {R"({ "useWebSocket": true, "webSocketSecure": true })", "-webSocketCertPath server.pem", false},
               {R"({ "webSocketCertPath": "server.pem" })", "-useWebSocket -webSocketSecure", false}};
  for (const auto& [config, line, isMissing] : CASES) {
    std::string none;
    const std::string error = MMOServerInstance::CertificateError(Json::Parse(config, none), engine::Split(line, ' '));
    EXPECT_EQ(error.contains("webSocketCertPath"), isMissing) << config << ' ' << line;
  }
}

TEST(ServerSettings, TheManualKnowsOnlyWhatThereIs) {
  const std::string manual = engine::ReadFile(KALVORA_SOURCE_DIR "/docs/hosting.md").value_or("");
  int settings = 0;
  for (const std::string& line : engine::Split(manual.substr(manual.find("| key |")), '\n')) {
    if (!line.starts_with("| `")) continue;
    const std::vector<std::string> parts = engine::Split(line.substr(0, line.find(" |")), '`');
    for (size_t i = 1; i < parts.size(); i += 2, ++settings) {
      Json config;
      config.Set(parts[i], Json());
      for (const std::string& mistake : MMOServerInstance::FindMistakes(config))
        EXPECT_THAT(mistake, testing::Not(testing::HasSubstr("there is no setting")));
      const bool isInFileOnly = line.substr(0, line.find(" |")).ends_with(" *");
      EXPECT_EQ(MMOServerInstance::ArgumentError({"-" + parts[i], "1"}).empty(), !isInFileOnly) << parts[i];
    }
  }
  EXPECT_GE(settings, 30);
}

TEST(ServerConsole, ShowsWhatAHostShouldKnow) {
  using enum engine::LogLevel;
  const struct {
    engine::LogLine line;
    const char* shown;
  } CASES[] = {{{Information, ServerConsole::TELLS, "answers on port 8000"}, "Willowmere: answers on port 8000"},
               {{Information, "GameInstance", "something"}, ""},
               {{Warning, "Network", "a stranger"}, "Willowmere: Warning: a stranger"},
               {{Error, "Database", "the disk is full"}, "Willowmere: Error: the disk is full"}};
  for (const auto& [line, shown] : CASES) EXPECT_EQ(ServerConsole::LineOf("Willowmere", line), shown);
}
