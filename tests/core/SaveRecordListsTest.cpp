#include "core/SaveRecordLists.h"

#include <gtest/gtest.h>

using namespace Kalvora;
using engine::SaveRecord;
using engine::SaveValue;
using Lists = SerializationInfoExtension;

TEST(SaveRecordLists, EntriesStandUnderTheirNumbers) {
  SaveRecord record("Test");
  Lists::List skills;
  for (int32_t i = 0; i < 11; ++i) skills.emplace_back(i * i);
  Lists::AddListValue(record, "skills", skills);
  Lists::AddListValue(record, "none", {});
  EXPECT_EQ(*record.Get<int32_t>("skills_Count"), 11);
  EXPECT_EQ(*record.Get<int32_t>("skills_[10]"), 100);
  EXPECT_EQ(Lists::GetListValue(record, "skills"), skills);
  EXPECT_EQ(Lists::GetListValue(record, "none"), Lists::List{});
  EXPECT_EQ(Lists::GetListValue(record, "unknown"), Lists::List{});
}

TEST(SaveRecordLists, OlderFilesHoldTheListAsOneMember) {
  SaveRecord record("Test");
  record.Add("ids", std::vector<int32_t>{3, 5});
  record.Add("items", engine::SaveRecordList{std::make_shared<SaveRecord>("Item")});
  EXPECT_EQ(Lists::GetListValue(record, "ids"), (Lists::List{int32_t{3}, int32_t{5}}));
  EXPECT_EQ(Lists::GetListValue(record, "items")->size(), 1u);
}

TEST(SaveRecordLists, AMissingEntryFails) {
  SaveRecord record("Test");
  record.Add("ids_Count", 2'000'000'000);
  record.Add("ids_[0]", 1);
  EXPECT_FALSE(Lists::GetListValue(record, "ids"));
}

TEST(SaveRecordLists, VectorsAreRecordsOfTheirNumbers) {
  const auto stored = EngineValueRecords::Write(Vector3{1.5f, -2, 0});
  EXPECT_EQ(*stored->Get<float>("y"), -2);
  Vector3 read{7, 7, 7};
  EXPECT_TRUE(EngineValueRecords::Read(*stored, read));
  EXPECT_EQ(read, Vector3(1.5f, -2, 0));
  engine::Vector4 four{1, 2, 3, 4};
  EXPECT_FALSE(EngineValueRecords::Read(*stored, four));  // has no w
  EXPECT_EQ(four, (engine::Vector4{1, 2, 3, 4}));
  Color color;
  EXPECT_TRUE(EngineValueRecords::Read(*EngineValueRecords::Write(Color{0.1f, 0.2f, 0.3f, 0.4f}), color));
  EXPECT_EQ(color, (Color{0.1f, 0.2f, 0.3f, 0.4f}));
}
