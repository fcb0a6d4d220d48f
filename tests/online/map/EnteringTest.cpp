// Coming to a map server, and leaving it.
#include "tests/online/OnlineTown.h"

using namespace Kalvora;
using namespace Kalvora::MMO;

namespace {

class Entering : public testing::Test, public OnlineTown {};

TEST_F(Entering, AKnightStandsWhereHeBegins) {
  Player& ada = Join("Ada");
  ASSERT_TRUE(HeroAt("Village", "Ada"));
  EXPECT_EQ(ada.Me()->Gold(), 100);
  EXPECT_EQ(ada.Me()->UserId(), "");
  EXPECT_FALSE(ada.instance->IsConnectedToCentralServer()) << "who plays needs no lobby";
}

}  // namespace
