#include "net/manager/GuestBook.h"

#include <gtest/gtest.h>

#include "engine/base/Text.h"

using namespace Kalvora;

// Whoever comes tells his name himself.
TEST(GuestBook, ANameBelongsToWhoWasFirstHereByIt) {
  const struct {
    const char *first, *second;
    bool isOthersToo;
  } CASES[] = {{"Maud", "Maud", false},
               {"Maud", "ma ud", false},
               {"DarkIce", "Darklce", false},  // with a small l
               {"Ella", "ElIa", false},        // with a capital I
               {"Ella", "Elia", true}};
  for (const auto& [first, second, isOthersToo] : CASES) {
    SCOPED_TRACE(second);
    GuestBook book;
    book.Remember("a", "her key", first);
    book.Remember("b", "his key", second);
    book.Remember("a", "her key", "Eve");
    EXPECT_TRUE(book.IsHisName("a", first));
    EXPECT_FALSE(book.IsHisName("a", "Eve")) << "she has one";
    EXPECT_EQ(book.IsHisName("b", second), isOthersToo);
    book.Remember("b", "his key", "Odo");
    EXPECT_EQ(book.IsHisName("b", "Odo"), !isOthersToo) << "he has none before";
  }
}

TEST(GuestBook, FriendsKeepTheNamesThatEarlierVersionsWrote) {
  GuestBook book({{"a", "her key", "dark_ice"}});
  EXPECT_TRUE(book.IsHisName("a", "Dark_Ice"));
  book.Remember("b", "his key", "DarkIce");
  book.Remember("c", "its key", "Darklce");  // which she may have been called
  EXPECT_FALSE(book.IsHisName("b", "DarkIce") || book.IsHisName("c", "Darklce"));
  book.Remember("a", "her key", "Dark_Ice");
  EXPECT_EQ(GuestBook(book.Characters()).Find("a")->written, "Dark_Ice");
}

TEST(GuestBook, StrangersFillNoDiskAndAreNoFriendsBeforeTheNextEvening) {
  std::vector<KnownCharacter> crowd;
  for (int i = 1; i < 10'000; ++i) crowd.push_back({.id = std::to_string(i), .publicKey = "key", .minutes = 0});
  GuestBook book(crowd);
  for (int i = 1; i < 5000; ++i) book.Remember(engine::Str("of this evening ", i), "key", "");
  for (const char* id : {"last", "too late"}) book.Remember(id, "key", id);
  book.Remember("1", "another key", "One");
  book.StaysOn("last");
  EXPECT_TRUE(book.IsFriend("1") && !book.IsFriend("last"));
  EXPECT_TRUE(GuestBook(book.Characters()).IsFriend("last"));
  EXPECT_FALSE(book.Find("too late"));
  EXPECT_EQ(book.Find("1")->publicKey, "another key");
}

// Ten machines filled it within four evenings. After that no new friend had her name, or was ever more than a stranger.
TEST(GuestBook, PassersByMakeRoomForFriends) {
  std::vector<KnownCharacter> crowd;
  for (int i = 1; i < 10'000; ++i) crowd.push_back({.id = std::to_string(i), .publicKey = "key", .minutes = 0});
  crowd.push_back({.id = "a friend", .publicKey = "her key", .name = "maud", .minutes = 59});
  GuestBook book(crowd);
  book.Remember("a new friend", "his key", "Odo");
  EXPECT_TRUE(book.IsHisName("a new friend", "Odo"));
  EXPECT_TRUE(book.IsFriend("a friend") && book.IsFriend("1") && !book.IsFriend("9999"));

  EXPECT_FALSE(book.IsAtHome("a friend") || book.IsAtHome("nobody"));
  book.StaysOn("a friend");
  EXPECT_TRUE(GuestBook(book.Characters()).IsAtHome("a friend"));
}
