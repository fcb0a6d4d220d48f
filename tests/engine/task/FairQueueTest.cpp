#include "engine/task/FairQueue.h"

#include <gmock/gmock.h>

#include "tests/kit/TestApp.h"

using namespace engine;
using testing::ElementsAre;

namespace {

struct Clinic {
  explicit Clinic(int atATime, size_t mostWaiting = SIZE_MAX, double patience = INFINITY)
      : queue(atATime, mostWaiting, patience) {}
  Task<> Come(std::string name, std::string address) {
    const auto turn = co_await queue.Turn(std::move(address));
    seen.push_back(turn ? name : name + " is sent away");
    co_await Delay(100);
  }
  TestApp app;
  FairQueue queue;
  std::vector<std::string> seen;
};

TEST(FairQueue, TakesOneFromEachAddressAfterTheOther) {
  Clinic clinic(2);
  for (const char* name : {"A1", "A2", "A3", "A4", "A5", "B1", "B2"}) clinic.Come(name, {name[0]}).Forget();
  EXPECT_THAT(clinic.seen, ElementsAre("A1", "A2")) << "nobody else was there";
  clinic.app.Seconds(1);
  EXPECT_THAT(clinic.seen, ElementsAre("A1", "A2", "A3", "B1", "A4", "B2", "A5"));
}

TEST(FairQueue, SendsAwayTheLastInLine) {
  Clinic clinic(1, 2);
  for (const char* name : {"A1", "A2", "A3", "B1"}) clinic.Come(name, {name[0]}).Forget();
  clinic.app.Frames(2);
  EXPECT_THAT(clinic.seen, ElementsAre("A1", "A3 is sent away"));
  clinic.app.Seconds(1);
  EXPECT_THAT(clinic.seen, ElementsAre("A1", "A3 is sent away", "A2", "B1"));
}

TEST(FairQueue, SendsAwayWhoWaitsForTooLong) {
  Clinic clinic(1, 10, 0.15);
  for (const char* name : {"A1", "B1", "C1"}) clinic.Come(name, {name[0]}).Forget();
  clinic.app.Seconds(1);
  EXPECT_THAT(clinic.seen, ElementsAre("A1", "B1", "C1 is sent away"));
}

TEST(FairQueue, GoesOnWhenSomebodyLeavesIt) {
  Clinic clinic(1);
  clinic.Come("A", "A").Forget();
  const Task<std::shared_ptr<void>> leaves = clinic.queue.Turn("B");
  clinic.Come("C", "C").Forget();
  leaves.Stop();
  clinic.app.Seconds(1);
  EXPECT_THAT(clinic.seen, ElementsAre("A", "C"));
}

}  // namespace
