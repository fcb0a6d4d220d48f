#include "net/manager/GuestBook.h"

#include <gtest/gtest.h>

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
  for (int i = 1; i < 10'000; ++i) crowd.push_back({std::to_string(i), "key", "", ""});
  GuestBook book(crowd);
  for (const char* id : {"last", "too late"}) book.Remember(id, "key", id);
  book.Remember("1", "another key", "One");
  EXPECT_TRUE(book.IsFriend("1") && !book.IsFriend("last"));
  EXPECT_TRUE(GuestBook(book.Characters()).IsFriend("last"));
  EXPECT_FALSE(book.Find("too late"));
  EXPECT_EQ(book.Find("1")->publicKey, "another key");
}
