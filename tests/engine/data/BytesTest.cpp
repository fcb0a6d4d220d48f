#include "engine/data/Bytes.h"

#include <gtest/gtest.h>

#include "engine/base/Utf8.h"

namespace engine {
namespace {

using testing::ElementsAreArray;

TEST(Bytes, PackedNumbersTakeTheirFewestBytes) {
  const std::vector<std::pair<uint64_t, std::vector<uint8_t>>> cases = {
      {0, {0}},
      {240, {0xF0}},
      {241, {0xF1, 0x01}},
      {2287, {0xF8, 0xFF}},
      {2288, {0xF9, 0x00, 0x00}},
      {67823, {0xF9, 0xFF, 0xFF}},
      {67824, {0xFA, 0xF0, 0x08, 0x01}},
      {0xFFFFFF, {0xFA, 0xFF, 0xFF, 0xFF}},
      {0x1000000, {0xFB, 0x00, 0x00, 0x00, 0x01}},
      {UINT64_MAX, {0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}},
  };
  for (const auto& [value, bytes] : cases) {
    ByteWriter writer;
    writer.WritePackedULong(value);
    EXPECT_THAT(writer.Bytes(), ElementsAreArray(bytes)) << value;
    ByteReader reader(writer.Bytes());
    EXPECT_EQ(reader.ReadPackedULong(), value);
    EXPECT_EQ(reader.Left(), 0u);

    ByteReader cut(writer.Bytes().first(bytes.size() - 1));
    EXPECT_EQ(cut.ReadPackedULong(), 0u);
    EXPECT_TRUE(cut.Failed()) << value;
  }
}

TEST(Bytes, SignedPackedNumbersFoldTheirSign) {
  for (const int64_t value : {int64_t{0}, int64_t{-1}, int64_t{1}, int64_t{-121}, int64_t{INT32_MAX},
                              int64_t{INT32_MIN}, INT64_MAX, INT64_MIN, int64_t{-5} << 32, int64_t{0xFFFFFFFF}}) {
    ByteWriter writer;
    writer.WritePackedLong(value);
    writer.WritePackedInt(static_cast<int32_t>(value));
    writer.WritePackedShort(static_cast<int16_t>(value));
    ByteReader reader(writer.Bytes());
    EXPECT_EQ(reader.ReadPackedLong(), value);
    EXPECT_EQ(reader.ReadPackedInt(), static_cast<int32_t>(value));
    EXPECT_EQ(reader.ReadPackedShort(), static_cast<int16_t>(value));
    EXPECT_FALSE(reader.Failed());
  }
  ByteWriter writer;
  writer.WritePackedInt(-1);
  writer.WritePackedLong(-1);
  EXPECT_THAT(writer.Bytes(), ElementsAreArray({1, 1, 1}));
}

TEST(Bytes, ValuesComeBackInOrder) {
  ByteWriter writer;
  writer.Write(true);
  writer.Write("Élan");
  writer.Write(int16_t{-2});
  writer.Write(Vector3{1.5f, -2, 0});
  writer.Write("");
  ByteReader reader(writer.Bytes());
  EXPECT_TRUE(reader.Read<bool>());
  EXPECT_EQ(reader.ReadText(), "Élan");
  EXPECT_EQ(reader.Read<int16_t>(), -2);
  EXPECT_EQ(reader.ReadVector3(), (Vector3{1.5f, -2, 0}));
  EXPECT_EQ(reader.ReadText(), "");
  EXPECT_EQ(reader.Left(), 0u);
  EXPECT_FALSE(reader.Failed());
}

TEST(Bytes, ACountCanNotPromiseMoreThanFollows) {
  struct Case {
    int32_t count;
    size_t leastBytesEach;
    int32_t read;
    bool failed;
  };
  for (const Case& c :
       {Case{2, 4, 2, false}, {3, 4, 0, true}, {8, 1, 8, false}, {INT32_MAX, 1, 0, true}, {-1, 1, 0, false}}) {
    ByteWriter writer;
    writer.Write(c.count);
    writer.Write(uint64_t{0});
    ByteReader reader(writer.Bytes());
    EXPECT_EQ(reader.ReadCount(c.leastBytesEach), c.read) << c.count;
    EXPECT_EQ(reader.Failed(), c.failed) << c.count;
  }
}

TEST(Bytes, ATextFromOutsideIsAlwaysUtf8) {
  ByteWriter writer;
  writer.Write("a\xC3(\xF0\x9F\x98\x80\xED\xA0\x80");  // a cut character, a whole one, half a surrogate pair
  EXPECT_EQ(ByteReader(writer.Bytes()).ReadText(), "a\uFFFD(\U0001F600\uFFFD\uFFFD\uFFFD");
}

TEST(Utf8, LettersOfAnyAlphabetFold) {
  EXPECT_EQ(FoldCase("\u00C4DA \u0416\u03A3 3"), FoldCase("\u00E4da \u0436\u03C2 3"));
  EXPECT_NE(FoldCase("a"), FoldCase("\u00E4"));
}

}  // namespace
}  // namespace engine
