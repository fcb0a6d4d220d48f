#include "engine/data/Json.h"

#include <gtest/gtest.h>

#include <limits>

namespace engine {
namespace {

Json Read(std::string_view text) {
  std::string error;
  Json json = Json::Parse(text, error);
  EXPECT_EQ(error, "") << text;
  return json;
}

TEST(Json, KeepsMembersInOrderAndWritesThemWithoutSpace) {
  const Json json = Read(R"({ "name" : "Iron \"Sword\"", // how it is shown
    "tags": [ ], "price": 12.50, "size": [1, -2, 0.1,], "old": null, "on": true, })");
  EXPECT_EQ(json.Write(), R"({"name":"Iron \"Sword\"","tags":[],"price":12.5,"size":[1,-2,0.1],"old":null,"on":true})");
  EXPECT_EQ(json.Write(true), R"({
  "name": "Iron \"Sword\"",
  "tags": [],
  "price": 12.5,
  "size": [1, -2, 0.1],
  "old": null,
  "on": true
})");
  EXPECT_EQ(Read(json.Write(true)), json);
  EXPECT_EQ(json.Find("price")->Line(), 2);
}

TEST(Json, NumbersComeBackAsTheyWere) {
  const std::pair<Json, std::string> cases[] = {
      {0.1f, "0.1"},
      {0.1, "0.1"},
      {16777217.0, "16777217"},
      {1e30f, "1e+30"},
      {-0.0, "-0"},
      {INT64_MIN, "-9223372036854775808"},
      {UINT64_MAX, "18446744073709551615"},
      {std::numeric_limits<float>::quiet_NaN(), "null"},
  };
  for (const auto& [json, text] : cases) {
    EXPECT_EQ(json.Write(), text);
    EXPECT_EQ(Read(text).Write(), text);
  }
  int64_t whole = 0;
  EXPECT_TRUE(Read("1e3").ToInteger(whole));
  EXPECT_EQ(whole, 1000);
  for (const char* text : {"1.5", "9223372036854775808", "1e300", "\"1\"", "true"})
    EXPECT_FALSE(Read(text).ToInteger(whole)) << text;
}

TEST(Json, EscapesGiveTheirCharacters) {
  EXPECT_EQ(*Read(R"("\u00e9\ud83d\ude00\n\/\u0000")").AsText(), std::string("é\U0001F600\n/\0", 9));
  EXPECT_EQ(*Read(R"("\ud83dx\udc00\ud83d\u0041")").AsText(), "\uFFFDx\uFFFD\uFFFDA");
  EXPECT_EQ(Json("\x01\t\xFF").Write(), "\"\\u0001\\t\uFFFD\"");
}

TEST(Json, AMistakeIsNamedWithItsLine) {
  const std::pair<std::string, std::string> cases[] = {
      {"", "1: the text ends too early"},
      {"[1,\n2", "2: a comma or ] is expected here"},
      {"{\"a\":1,\n\n\"a\":2}", "3: \"a\" stands here a second time"},
      {"{\"a\" 1}", "1: a colon is expected after \"a\""},
      {"\n\"a\nb\"", "2: a text has no closing quote on its line"},
      {"[01]", "1: a number starts with 0"},
      {"[1.]", "1: a digit is expected after the point"},
      {"[1e999]", "1: a number is too large or too small"},
      {"[-]", "1: a value is expected here"},
      {"nul", "1: a value is expected here"},
      {"1 2", "1: something follows after the end"},
      {"\"\\u12g4\"", "1: \\u needs four hexadecimal digits"},
      {"\n\n\"\xFF\"", "3: the bytes here are no UTF-8"},
      {std::string(100000, '['), "1: too many levels"},
  };
  for (const auto& [text, expected] : cases) {
    std::string error;
    EXPECT_TRUE(Json::Parse(text, error).IsNull());
    EXPECT_EQ(error, expected) << text.substr(0, 40);
  }
  // Large objects find duplicates in another way.
  std::string many = "{", error;
  for (int i = 0; i < 40; ++i) many += "\n\"" + std::to_string(i % 39) + "\":1,";
  Json::Parse(many + "}", error);
  EXPECT_EQ(error, "41: \"0\" stands here a second time");
}

TEST(Json, MembersAreSetByName) {
  Json json;
  json.Set("a", 1);
  json.Set("b", "x").Set("c", true);
  json.Set("a", 2.5f);
  EXPECT_EQ(json.Write(), R"({"a":2.5,"b":{"c":true}})");
}

}  // namespace
}  // namespace engine
