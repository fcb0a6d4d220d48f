// Games that begin on the command line, past the home screen.
#include "apps/client/QuickStart.h"

#include "tests/kit/TestGame.h"

using namespace Kalvora;

TEST(QuickStart, TellsWhoOpensAMapWithoutItsGame) {
  TestApp app(
      {{"scenes/Map", R"({ "objects": [{ "name": "Horse", "VehicleEntity": {} }, { "HarvestableEntity": {} }] })"},
       {"scenes/View", R"({ "objects": [{ "name": "Eye", "Camera": {} }] })"}});
  for (const char* scene : {"Map", "View"}) {
    ASSERT_TRUE(app.scenes.LoadNow(scene));
    app.Frames(2);
    std::string error;
    EXPECT_EQ(QuickStart().Begin(error), std::string_view(scene) == "View") << error;
  }
}
