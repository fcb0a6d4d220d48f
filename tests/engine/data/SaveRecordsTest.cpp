#include "engine/data/SaveRecords.h"

#include <gtest/gtest.h>

#include "engine/base/Text.h"
#include "engine/data/Bytes.h"

namespace engine {
namespace {

using Map = OrderedMap<int32_t, int32_t>;
using Record = std::shared_ptr<SaveRecord>;

Record MakeRecord(const std::string& type, const std::vector<std::pair<std::string, SaveValue>>& members) {
  auto record = std::make_shared<SaveRecord>(type);
  for (const auto& [name, value] : members) record->Add(name, value);
  return record;
}

std::string ErrorOf(const std::expected<Record, std::string>& read) { return read ? "none" : read.error(); }

TEST(SaveRecords, EveryKindOfMemberComesBack) {
  const Record sword =
      MakeRecord("Game.Item", {{"id", "sword"}, {"level", int16_t{3}}, {"sockets", std::vector{5, -6}}});
  const Record bow = MakeRecord("Game.Item", {{"id", {}}, {"level", int16_t{-1}}, {"sockets", std::vector<int32_t>()}});
  const Record hero = MakeRecord("Game.Hero", {{"name", "Él\n" + std::string(300, 'x')},
                                               {"alive", true},
                                               {"set", uint8_t{200}},
                                               {"exp", INT32_MIN},
                                               {"time", INT64_MAX},
                                               {"points", 0.1f},
                                               {"right", sword},
                                               {"left", bow},
                                               {"again", sword},
                                               {"none", Record()},
                                               {"kills", Map{{7, 1}, {-3, 2}}},
                                               {"noKills", Map()},
                                               {"items", SaveRecordList{bow, sword}},
                                               {"noItems", SaveRecordList()}});

  const auto read = ReadSaveRecords(WriteSaveRecords(*hero));
  ASSERT_TRUE(read) << read.error();
  const SaveRecord& copy = **read;
  EXPECT_EQ(copy.TypeName(), "Game.Hero");
  EXPECT_EQ(copy.Members().Count(), hero->Members().Count());
  for (const char* name : {"name", "alive", "set", "exp", "time", "points", "kills", "noKills", "noItems"})
    EXPECT_EQ(*copy.Find(name), *hero->Find(name)) << name;

  const Record& right = *copy.Get<Record>("right");
  EXPECT_EQ(*right->Get<std::string>("id"), "sword");
  EXPECT_EQ(*right->Get<std::vector<int32_t>>("sockets"), (std::vector{5, -6}));
  EXPECT_EQ(right->Get<int32_t>("level"), nullptr) << "it was written as an int16";
  EXPECT_EQ(*copy.Get<Record>("again"), right) << "one record met twice stays one";
  EXPECT_EQ(copy.Get<SaveRecordList>("items")->at(1), right);
  const Record& left = *copy.Get<Record>("left");
  EXPECT_EQ(*left->Get<int16_t>("level"), -1);
  EXPECT_TRUE(left->Get<std::monostate>("id"));
  EXPECT_TRUE(copy.Get<std::monostate>("none"));
  EXPECT_EQ(copy.Find("missing"), nullptr);
}

// Writes files by hand, in forms that other programs may choose.
struct ByHand {
  ByteWriter out;
  ByHand() { Add(uint8_t{0}, 1, -1, 1, 0); }
  template <class... Parts>
  ByHand& Add(const Parts&... parts) {
    (Put(parts), ...);
    return *this;
  }
  void Put(std::string_view text) {
    size_t length = text.size();
    for (; length >= 128; length >>= 7) out.Write(static_cast<uint8_t>(length | 128));
    out.Write(static_cast<uint8_t>(length));
    out.WriteBytes({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
  }
  void Put(const char* text) { Put(std::string_view(text)); }
  void Put(PlainNumber auto number) { out.Write(number); }
  auto Read() { return ReadSaveRecords(Add(uint8_t{11}).out.Bytes()); }
  std::string Error() { return ErrorOf(Read()); }
};
constexpr uint8_t CLASS = 5, SYSTEM_CLASS = 4, SAME_CLASS = 1, TEXT = 6, NUMBER = 8, REFERENCE = 9, NONE = 10,
                  LIBRARY = 12;
constexpr uint8_t INT32 = 8, ANYTHING = 2;

TEST(SaveRecords, RecordsMayStandInsideOthersAndReferencesLeadForward) {
  ByHand file;
  file.Add(LIBRARY, 2, "Game", CLASS, 1, "Hero", 4, "a", "b", "c", "d", ANYTHING, ANYTHING, ANYTHING, ANYTHING, 2);
  file.Add(CLASS, 3, "Point", 1, "x", uint8_t{0}, INT32, 2, 11);  // a
  file.Add(SAME_CLASS, -4, 3, 12);                                // b
  file.Add(REFERENCE, 9, NUMBER, INT32, 13);                      // c, d
  file.Add(TEXT, 9, "later");
  const auto read = file.Read();
  ASSERT_TRUE(read) << read.error();
  EXPECT_EQ(*(*(*read)->Get<Record>("a"))->Get<int32_t>("x"), 11);
  EXPECT_EQ(*(*(*read)->Get<Record>("b"))->Get<int32_t>("x"), 12);
  EXPECT_EQ(*(*read)->Get<std::string>("c"), "later");
  EXPECT_EQ(*(*read)->Get<int32_t>("d"), 13);
}

TEST(SaveRecords, AListMayBeShorterThanItsArray) {
  const auto list = [](int32_t size) {
    ByHand file;
    file.Add(CLASS, 1, "Hero", 1, "items", ANYTHING, 2, REFERENCE, 3);
    file.Add(SYSTEM_CLASS, 3, "System.Collections.Generic.List`1[[Item, Game]]", 2, "_items", "_size", ANYTHING,
             uint8_t{0}, INT32);
    file.Add(REFERENCE, 4, size, uint8_t{16}, 4, 8, CLASS, 5, "Item", 0, 2, uint8_t{13},
             uint8_t{7});  // one item, seven nulls
    return file.Read();
  };
  EXPECT_EQ(list(1).value()->Get<SaveRecordList>("items")->size(), 1u);
  EXPECT_EQ(list(0).value()->Get<SaveRecordList>("items")->size(), 0u);
  EXPECT_EQ(ErrorOf(list(9)), "a list is larger than its array");
}

TEST(SaveRecords, CraftedFilesAreRefused) {
  const auto hero = [] { return ByHand().Add(CLASS, 1, "Hero", 1, "a", ANYTHING, 2); };
  EXPECT_EQ(hero().Add(REFERENCE, 1).Error(), "its records are nested too deeply or hold themselves");
  EXPECT_EQ(hero().Add(REFERENCE, 5).Error(), "the record 5 is missing");
  EXPECT_EQ(hero().Add(SYSTEM_CLASS, 3, "System.Process", 0).Error(), "it has the unknown type System.Process");
  EXPECT_EQ(hero().Add(uint8_t{16}, 3, INT32_MAX, uint8_t{14}, INT32_MAX).Error(),
            "it has an array where none is known");
  EXPECT_EQ(hero().Add(uint8_t{15}, 3, INT32_MAX, INT32).Error(), "it ends too early");
  EXPECT_EQ(hero().Add(NONE, TEXT, 1, "x").Error(), "two records have the id 1, before byte 44");
  EXPECT_EQ(ByHand().Error(), "the record 1 is missing");

  // Ten thousand nested records, once in place and once by reference.
  ByHand inside = hero(), behind = hero();
  for (int32_t id = 3; id < 10000; ++id) {
    inside.Add(SAME_CLASS, id, 1);
    behind.Add(REFERENCE, id, SAME_CLASS, id, 1);
  }
  EXPECT_TRUE(inside.Add(NONE).Error().starts_with("its records are nested too deeply"));
  EXPECT_TRUE(behind.Add(NONE).Error().starts_with("its records are nested too deeply"));

  // Many references to one long text must not fill the memory.
  ByHand growing;
  growing.Add(CLASS, 1, "Hero", 1000);
  for (int i = 0; i < 1000; ++i) growing.Add("");
  for (int i = 0; i < 1000; ++i) growing.Add(ANYTHING);
  growing.Add(2);
  for (int i = 0; i < 1000; ++i) growing.Add(REFERENCE, 3);
  EXPECT_EQ(growing.Add(TEXT, 3, std::string(100000, 'x')).Error(),
            "its references make more of it than any real file");
}

TEST(SaveRecords, ADamagedByteIsNoticedWhereverItIs) {
  const auto hero = MakeRecord("Game.Hero", {{"level", int32_t{7}}, {"name", std::string("Ann")}});
  std::vector<uint8_t> bytes = WriteSaveRecords(*hero);
  const size_t end = bytes.size() - 12;  // the checksum follows
  for (size_t i = 0; i < end; ++i) {
    bytes[i] ^= 4;
    EXPECT_FALSE(ReadSaveRecords(bytes)) << i;
    bytes[i] ^= 4;
  }
  EXPECT_TRUE(ReadSaveRecords(bytes));
  bytes.resize(end);
  EXPECT_TRUE(ReadSaveRecords(bytes)) << "older files have none";
}

// Readers make an object for each reference, so references count as much as records.
TEST(SaveRecords, ManyReferencesToOneRecordAreAsMuchAsManyRecords) {
  const auto read = [](int32_t references) {
    ByHand file;
    file.Add(CLASS, 1, "Hero", 1, "items", ANYTHING, 2, REFERENCE, 3);
    file.Add(SYSTEM_CLASS, 3, "System.Collections.Generic.List`1[[Item, Game]]", 2, "_items", "_size", ANYTHING,
             uint8_t{0}, INT32, REFERENCE, 4, references);
    file.Add(uint8_t{16}, 4, references);
    for (int32_t i = 0; i < references; ++i) file.Add(REFERENCE, 5);
    file.Add(CLASS, 5, "Item", 20);
    for (int i = 0; i < 20; ++i) file.Add(engine::Str(i));
    for (int i = 0; i < 20; ++i) file.Add(ANYTHING);
    file.Add(2);
    for (int i = 0; i < 20; ++i) file.Add(NONE);
    return file.Read();
  };
  EXPECT_TRUE(read(2));
  EXPECT_EQ(ErrorOf(read(10000)), "its references make more of it than any real file");
}

TEST(SaveRecords, AFileIsReplacedWholeAndNamesWhatIsWrong) {
  const std::filesystem::path path = std::filesystem::path(testing::TempDir()) / "saveRecordsTest.sav";
  EXPECT_TRUE(WriteSaveFile(path, SaveRecord("Game.Empty")));
  EXPECT_EQ(ReadSaveFile(path).value()->TypeName(), "Game.Empty");
  std::filesystem::resize_file(path, 20);
  EXPECT_EQ(ErrorOf(ReadSaveFile(path)), path.string() + ": it ends too early");
  std::filesystem::remove(path);
  EXPECT_FALSE(ReadSaveFile(path));
}

}  // namespace
}  // namespace engine
