// The bytes of requests to the database service, which other programs send as well.
#include "online/database/DatabaseRecords.h"

#include <gtest/gtest.h>

#include "online/database/DatabaseRequestTypes.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using Bytes = std::vector<uint8_t>;

namespace {

template <class Record>
Bytes Written(const Record& record) {
  ByteWriter writer;
  engine::WriteWire(writer, record);
  return writer.Take();
}
template <class Record>
Record Read(const Bytes& bytes, size_t left = 0) {
  ByteReader reader(bytes);
  Record record;
  engine::ReadWire(reader, record);
  EXPECT_FALSE(reader.Failed());
  EXPECT_EQ(reader.Left(), left);
  return record;
}

}  // namespace

TEST(DatabaseRecords, HaveTheirFieldsInOrder) {
  const DecreaseStorageItemsReq taking{StorageType::Player, "u1", 100, 50, 7, 3};
  const Bytes bytes{1, 2, 0, 0, 0, 0x75, 0x31, 100, 0, 50, 0, 7, 0, 0, 0, 3, 0};
  EXPECT_EQ(Written(taking), bytes);
  EXPECT_EQ(Written(Read<DecreaseStorageItemsReq>(bytes)), bytes);
  EXPECT_EQ(Written(FindEmailResp{1}), (Bytes{1, 0, 0, 0, 0, 0, 0, 0}));
  EXPECT_EQ(Written(GetGoldReq{}), (Bytes{0, 0, 0, 0}));
  EXPECT_EQ(Written(GetGoldReq{"abc"}), (Bytes{3, 0, 0, 0, 'a', 'b', 'c'}));
}

TEST(DatabaseRecords, PackTimesInTwoHalves) {
  const std::pair<int64_t, Bytes> times[] = {
      {0, {0, 0}},
      {1, {0, 2}},
      {-1, {1, 1}},
      {4'294'967'296, {2, 0}},
      {2'147'483'648, {0, 0xFB, 0xFF, 0xFF, 0xFF, 0xFF}},
      {1'700'000'000, {0, 0xFB, 0x00, 0xE2, 0xA7, 0xCA}},
  };
  for (const auto& [time, bytes] : times) {
    EXPECT_EQ(Written(GetUserUnbanTimeResp{time}), bytes) << time;
    EXPECT_EQ(Read<GetUserUnbanTimeResp>(bytes).UnbanTime, time);
  }
}

TEST(DatabaseRecords, ReadWhatIsAbsentAsEmpty) {
  EXPECT_EQ(Written(CharactersResp{}), (Bytes{0, 0, 0, 0}));
  EXPECT_TRUE(Read<CharactersResp>({0xFF, 0xFF, 0xFF, 0xFF, 9}, 1).List.empty());
  EXPECT_TRUE(Read<ValidateAccessTokenResp>({2}).IsPass);
  EXPECT_EQ(Written(SendMailResp{}), Bytes{0});
  EXPECT_EQ(Written(SendMailResp{static_cast<UITextKeys>(253)}), Bytes{0xFD});
  EXPECT_EQ(static_cast<int>(Read<SendMailResp>({0xFD}).Error), 253);
}

TEST(DatabaseRecords, TravelUnderTheirNumbers) {
  using Types = DatabaseRequestTypes;
  EXPECT_EQ(Types::RequestValidateUserLogin.id, 1);
  EXPECT_EQ(Types::RequestUpdateGuildMessage2.id, 60);
  EXPECT_EQ(Types::RequestUpdateGuildOptions.id, 62);
  EXPECT_EQ(Types::RequestUpdateGuildAutoAcceptRequests.id, 67);
  EXPECT_EQ(Types::RequestGetMailNotificationCount.id, 69);
  EXPECT_EQ(Types::RequestFindEmail.id, 76);
}
