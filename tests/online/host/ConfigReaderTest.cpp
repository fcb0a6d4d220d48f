#include "online/host/ConfigReader.h"

#include <gtest/gtest.h>

#include "engine/base/Log.h"

namespace {

using engine::Json;
using Kalvora::MMO::ConfigReader;
using Texts = ConfigReader::Texts;

TEST(ConfigReader, TakesWhatFollowsTheFirstSuchSwitch) {
  const Texts args = {"-mapPort", "7777", "-spawnMaps", "Fen|Wood||Hill", "-mapPort", "1", "-x", "1.5", "-last"};
  int32_t port = 0;
  EXPECT_TRUE(ConfigReader::ReadArgs(&args, "-mapPort", port, 8000));
  EXPECT_EQ(port, 7777);
  EXPECT_FALSE(ConfigReader::ReadArgs(&args, "-mapport", port, 8000));
  EXPECT_EQ(port, 8000);
  Texts maps;
  EXPECT_TRUE(ConfigReader::ReadArgs(&args, "-spawnMaps", maps));
  EXPECT_EQ(maps, (Texts{"Fen", "Wood", "", "Hill"}));
  float x = 0;
  EXPECT_TRUE(ConfigReader::ReadArgs(&args, "-x", x));
  EXPECT_EQ(x, 1.5f);
  EXPECT_TRUE(ConfigReader::IsArgsProvided(&args, "-last"));
  EXPECT_FALSE(ConfigReader::IsArgsProvided(nullptr, "-last"));
}

TEST(ConfigReader, SaysWhatIsWrongOnACommandLine) {
  const engine::LogCapture log;
  const Texts args = {"-mapPort", "many", "-mapId"};
  int32_t port = 5;
  EXPECT_FALSE(ConfigReader::ReadArgs(&args, "-mapPort", port, 8000));
  EXPECT_EQ(port, 0);
  std::string map;
  EXPECT_FALSE(ConfigReader::ReadArgs(&args, "-mapId", map, "Fen"));
  EXPECT_EQ(map, "Fen");
  EXPECT_TRUE(log.Has("-mapPort needs a number"));
  EXPECT_TRUE(log.Has("-mapId needs a value"));
}

TEST(ConfigReader, TakesFromAConfigurationOnlyWhatIsOfTheRightKind) {
  const engine::LogCapture log;
  std::string error;
  const Json config =
      Json::Parse(R"({"port": 4294967297, "name": null, "on": true, "maps": ["Fen", 3], "text": "7"})", error);
  int32_t port = 0;
  EXPECT_TRUE(ConfigReader::ReadConfigs(&config, "port", port));
  EXPECT_EQ(port, 1) << "the low 32 bits";
  EXPECT_FALSE(ConfigReader::ReadConfigs(&config, "text", port, 9));
  EXPECT_EQ(port, 9);
  std::string name = "?";
  EXPECT_TRUE(ConfigReader::ReadConfigs(&config, "name", name, "Ada"));
  EXPECT_EQ(name, "");
  bool on = false;
  EXPECT_TRUE(ConfigReader::ReadConfigs(&config, "on", on));
  EXPECT_TRUE(on);
  Texts maps;
  EXPECT_FALSE(ConfigReader::ReadConfigs(&config, "maps", maps, {"Wood"}));
  EXPECT_EQ(maps, Texts{"Wood"});
  EXPECT_TRUE(log.Has("text has to be a whole number, not a text"));
  EXPECT_FALSE(ConfigReader::ReadConfigs(nullptr, "port", port, 3));
  EXPECT_EQ(port, 3);
}

}  // namespace
