// Gives every reader of outside data a good input that is cut or damaged at each of its bytes. The reader may refuse it
// or read something else, but must not crash; the sanitizers watch.
#include <gtest/gtest.h>

#include "engine/data/Bytes.h"
#include "engine/data/Json.h"
#include "engine/data/SaveRecords.h"

namespace engine {
namespace {

void Damage(const std::vector<uint8_t>& good, const std::function<void(std::span<const uint8_t>)>& read) {
  for (size_t i = 0; i < good.size() && !testing::Test::HasFatalFailure(); ++i) {
    // A copy of exactly this size, so that reading beyond its end is noticed.
    read(std::vector<uint8_t>(good.begin(), good.begin() + static_cast<ptrdiff_t>(i)));
    std::vector<uint8_t> bad = good;
    for (const int byte : {0, 0x7F, 0x80, 0xFF, good[i] ^ 1, good[i] + 1, good[i] - 1, int{'"'}, int{'['}}) {
      bad[i] = static_cast<uint8_t>(byte);
      read(bad);
    }
  }
}

TEST(DamagedInput, SaveFiles) {
  const auto item = std::make_shared<SaveRecord>("Item");
  item->Add("id", "sword");
  item->Add("sockets", std::vector{1, 2});
  SaveRecord hero("Hero");
  hero.Add("level", int16_t{1});
  hero.Add("weapon", item);
  hero.Add("kills", OrderedMap<int32_t, int32_t>{{1, 2}, {3, 4}});
  hero.Add("items", SaveRecordList{item, std::make_shared<SaveRecord>(*item)});
  Damage(WriteSaveRecords(hero), [](std::span<const uint8_t> bytes) {
    const auto read = ReadSaveRecords(bytes);
    if (!read) ASSERT_NE(read.error(), "");
    else ASSERT_TRUE(ReadSaveRecords(WriteSaveRecords(**read))) << "what was read can be kept";
  });
}

TEST(DamagedInput, Json) {
  const std::string_view good = R"({"a":[1,-2.5e1,true,null,"\u00e9\ud83d\ude00é"], // all kinds
    "b":{"c":{},"d":false}})";
  Damage({good.begin(), good.end()}, [](std::span<const uint8_t> bytes) {
    std::string error, none;
    const Json json = Json::Parse({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, error);
    if (!error.empty()) ASSERT_TRUE(json.IsNull());
    else ASSERT_EQ(Json::Parse(json.Write(), none).Write(), json.Write());
  });
}

TEST(DamagedInput, Messages) {
  ByteWriter good;
  good.Write("name");
  good.WritePackedULong(UINT64_MAX);
  good.Write(int32_t{3});
  for (const int16_t value : {1, 2, 3}) good.WritePackedShort(value);
  good.WritePackedLong(-70000);
  Damage(good.Take(), [](std::span<const uint8_t> bytes) {
    ByteReader reader(bytes);
    ASSERT_LE(reader.ReadText().size(), 3 * bytes.size());
    reader.ReadPackedULong();
    const int32_t count = reader.ReadCount();
    ASSERT_LE(static_cast<size_t>(count), bytes.size());
    for (int32_t i = 0; i < count; ++i) reader.ReadPackedShort();
    reader.ReadPackedLong();
    if (reader.Failed()) ASSERT_EQ(reader.Left(), 0u);
  });
}

}  // namespace
}  // namespace engine
