#include "online/database/RowsReader.h"

#include <gtest/gtest.h>

using namespace Kalvora::MMO;

namespace {
class Result : public DataReader {
 public:
  Result(std::vector<std::string> names, std::vector<std::vector<SqlValue>> rows)
      : names_(std::move(names)), rows_(std::move(rows)) {}
  int32_t FieldCount() const override { return static_cast<int32_t>(names_.size()); }
  std::string GetName(int32_t column) const override { return names_[static_cast<size_t>(column)]; }
  bool Read() override { return next_++ < rows_.size(); }
  SqlValue GetValue(int32_t column) const override { return rows_[next_ - 1][static_cast<size_t>(column)]; }

 private:
  std::vector<std::string> names_;
  std::vector<std::vector<SqlValue>> rows_;
  size_t next_ = 0;
};

template <class Reader = RowsReader>
Reader With(SqlValue value) {
  Reader rows;
  Result result({"value"}, {{std::move(value)}});
  rows.Init(result);
  rows.Read();
  return rows;
}
}  // namespace

TEST(RowsReader, WalksItsRows) {
  RowsReader rows;
  EXPECT_FALSE(rows.Read());
  EXPECT_THROW(rows.GetInt32(0), DatabaseError);
  Result result({"id", "Id"}, {{int64_t{1}, "one"}, {int64_t{2}, "two"}});
  rows.Init(result);
  EXPECT_THROW(rows.GetInt32(0), DatabaseError);
  EXPECT_TRUE(rows.Read() && rows.Read());
  EXPECT_EQ(rows.GetInt32(0), 2);
  EXPECT_EQ(rows.GetInt32("id"), 2);
  EXPECT_EQ(rows.GetString("Id"), "two");
  EXPECT_FALSE(rows.Read());
  EXPECT_EQ(rows.GetInt32(0), 2);
  for (const RowsReader::Column& column : {RowsReader::Column(2), RowsReader::Column(-1), RowsReader::Column("ID")})
    EXPECT_THROW(rows.GetObject(column), DatabaseError);

  Result next({"n"}, {{int64_t{7}}, {int64_t{8}}});
  rows.Init(next);
  EXPECT_EQ(rows.GetInt32("n"), 8);  // the reader keeps its place
  rows.ResetReader();
  EXPECT_TRUE(rows.Read());
  EXPECT_EQ(rows.GetInt32("n"), 7);

  Result twice({"n", "n"}, {});
  EXPECT_THROW(rows.Init(twice), DatabaseError);
}

TEST(RowsReader, TurnsValuesIntoOtherTypes) {
  EXPECT_EQ(With(int64_t{255}).GetByte(0), 255);
  EXPECT_EQ(With("-128").GetSByte(0), -128);
  EXPECT_EQ(With(-2.9).GetInt16(0), -2);
  EXPECT_EQ(With("18446744073709551615").GetUInt64(0), std::numeric_limits<uint64_t>::max());
  EXPECT_EQ(With("1.5").GetFloat(0), 1.5f);
  EXPECT_EQ(With(int64_t{65}).GetChar(0), u'A');
  EXPECT_EQ(With("\xC3\xA4").GetChar(0), u'\u00e4');
  EXPECT_TRUE(With("True").GetBoolean(0));
  EXPECT_TRUE(With(0.5).GetBoolean(0));
  EXPECT_FALSE(With(int64_t{0}).GetBoolean(0));
  EXPECT_EQ(With(0.1).GetString(0), "0.1");
  EXPECT_EQ(With(DateTime{2024, 2, 29, 7, 8, 9}).GetString(0), "2024-02-29 07:08:09");
  EXPECT_EQ(With({}).GetString(0), "");

  EXPECT_THROW(With(int64_t{256}).GetByte(0), DatabaseError);
  EXPECT_THROW(With(int64_t{-1}).GetUInt64(0), DatabaseError);
  EXPECT_THROW(With(9.3e18).GetInt64(0), DatabaseError);
  EXPECT_THROW(With(std::nan("")).GetInt64(0), DatabaseError);
  EXPECT_THROW(With("five").GetInt32(0), DatabaseError);
  EXPECT_THROW(With({}).GetInt32(0), DatabaseError);
  EXPECT_THROW(With("bytes").GetBlob(0), DatabaseError);
}

TEST(RowsReader, TimesAreReadFromTextsOfMySQLAlone) {
  const DateTime time{2024, 2, 29, 23, 59, 58};
  EXPECT_EQ(With<SQLiteRowsReader>(time).GetDateTime(0), time);
  EXPECT_EQ(With<MySQLRowsReader>(time).GetDateTime(0), time);
  EXPECT_EQ(With<MySQLRowsReader>("2024-02-29 23:59:58").GetDateTime(0), time);
  EXPECT_EQ(With<MySQLRowsReader>("2024-02-29").GetDateTime("value"), (DateTime{2024, 2, 29}));
  EXPECT_THROW(With<SQLiteRowsReader>("2024-02-29 23:59:58").GetDateTime(0), DatabaseError);
  for (const char* text : {"2023-02-29", "2024-02-29 24:00:00", "2024-02-29 1", "soon", ""})
    EXPECT_THROW(With<MySQLRowsReader>(text).GetDateTime(0), DatabaseError) << text;
}
