#include "engine/task/Task.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/task/RunInBackground.h"
#include "tests/kit/TestApp.h"

using namespace engine;
using testing::ElementsAre;

namespace {

using Notes = std::vector<std::string>;

// Notes when it is destroyed.
struct Guard {
  Notes* notes;
  ~Guard() { notes->push_back("released"); }
};

Task<int> Add(int a, int b) {
  co_await Delay(100);
  co_return a + b;
}

Task<> Count(Notes* notes, std::string name, int64_t ms) {
  co_await Delay(ms);
  notes->push_back(name);
}

Task<> EndSteps(Notes* notes) {
  const Guard guard{notes};
  try {
    notes->push_back("begun");
    co_await Delay(10'000);
    notes->push_back("never");
  } catch (const Cancelled&) {
    notes->push_back("cancelled");
  }
  co_await NextFrame();
  notes->push_back("cleaned up");
}

Task<> Fail() {
  co_await NextFrame();
  throw std::runtime_error("out of arrows");
}

class Owner : public Described<Owner, Component> {
 public:
  Task<> Work(Notes* notes) {
    const Guard guard{notes};
    for (;;) {
      co_await NextFrame();
      notes->push_back(Name());
    }
  }
};

struct TaskTest : testing::Test {
  TestApp app;
  Notes notes;
};

}  // namespace

TEST_F(TaskTest, RunsAtOnceToItsFirstWaitAndBringsResults) {
  const auto sum = [](Notes* notes) -> Task<int> {
    notes->push_back("begun");
    const int three = co_await Add(1, 2);
    const Task<int> later = Add(three, 10);
    co_return co_await later + later.Result();
  };
  const Task<int> task = sum(&notes);
  EXPECT_THAT(notes, ElementsAre("begun"));
  app.Seconds(0.15);
  EXPECT_FALSE(task.IsDone());
  app.Seconds(0.1);
  ASSERT_TRUE(task.Succeeded());
  EXPECT_EQ(task.Result(), 26);
  EXPECT_EQ(app.tasks.Live(), 0u);
}

TEST_F(TaskTest, ThoseDueInTheSameFrameGoOnInTheOrderTheyBeganToWait) {
  Count(&notes, "a", 50).Forget();
  Count(&notes, "b", 0).Forget();
  Count(&notes, "c", 40).Forget();
  Count(&notes, "d", -5).Forget();
  app.Frame(0.01);
  EXPECT_THAT(notes, ElementsAre("b", "d"));
  app.Frame(0.05);
  EXPECT_THAT(notes, ElementsAre("b", "d", "a", "c"));
}

TEST_F(TaskTest, ASecondIsSixtyFramesAndStopsWithTheScaledClock) {
  Count(&notes, "second", 1000).Forget();
  app.Frames(59);
  EXPECT_TRUE(notes.empty());
  app.time.timeScale = 0;
  app.Frames(10);
  EXPECT_TRUE(notes.empty());
  app.time.timeScale = 1;
  app.Frame();
  EXPECT_THAT(notes, ElementsAre("second"));
}

TEST_F(TaskTest, CancelRunsTheEndStepsAtTheNextTurn) {
  const auto outer = [](Notes* notes) -> Task<> { co_await EndSteps(notes); };
  const Task<> task = outer(&notes);
  task.Cancel();
  EXPECT_THAT(notes, ElementsAre("begun")) << "nothing runs inside the call";
  app.Frames(2);
  EXPECT_THAT(notes, ElementsAre("begun", "cancelled", "cleaned up", "released"));
  EXPECT_TRUE(task.Succeeded());
}

TEST_F(TaskTest, StopLetsNothingMoreRun) {
  const auto outer = [](Notes* notes) -> Task<> { co_await EndSteps(notes); };
  outer(&notes).Stop();
  app.Frames(3);
  EXPECT_THAT(notes, ElementsAre("begun", "released"));
  EXPECT_EQ(app.tasks.Live(), 0u);
}

TEST_F(TaskTest, StopEndsThoseThatWaitForIt) {
  const auto outer = [](const Task<>& inner, Notes* notes) -> Task<> {
    co_await inner;
    notes->push_back("never");
  };
  const Task<> inner = EndSteps(&notes), task = outer(inner, &notes);
  inner.Stop();
  app.Frame();
  EXPECT_THAT(notes, ElementsAre("begun", "released"));
  EXPECT_TRUE(task.IsDone());
}

TEST_F(TaskTest, StoppedFromWithinItsCallItLastsAsLongAsThatRuns) {
  static const auto later = [](std::function<void()> act) -> Task<> {
    co_await NextFrame();
    act();
    co_await NextFrame();
    act();
  };
  const auto outer = [](Notes* notes, const Task<>* self) -> Task<> {
    const Guard guard{notes};
    co_await later([&] {
      self->Stop();
      notes->push_back("goes on");
    });
    notes->push_back("never");
  };
  Task<> task;
  task = outer(&notes, &task);
  app.Frames(3);
  EXPECT_THAT(notes, ElementsAre("goes on", "released"));
  EXPECT_EQ(app.tasks.Live(), 0u);
}

TEST_F(TaskTest, EndsWithItsOwnerNotWithItsDeactivation) {
  auto& owner = CreateObject("Smith").AddComponent<Owner>();
  const Task<> work = owner.Work(&notes);
  app.Frame();
  owner.gameObject->SetActive(false);
  app.Frame();
  Destroy(*owner.gameObject);
  app.Frames(2);
  EXPECT_THAT(notes, ElementsAre("Smith", "Smith", "released"));
  EXPECT_TRUE(work.IsDone());
}

TEST_F(TaskTest, AFailureReachesWhoAwaitsItOrTheLogOnce) {
  const auto careful = [](Notes* notes) -> Task<> {
    try {
      co_await Fail();
    } catch (const std::runtime_error& error) {
      notes->push_back(error.what());
    }
  };
  const LogCapture log;
  careful(&notes).Forget();
  app.Frame();
  EXPECT_THAT(notes, ElementsAre("out of arrows"));
  EXPECT_TRUE(log.Lines().empty());
  Fail().Forget();
  app.Frames(2);
  EXPECT_EQ(log.Lines().size(), 1u);
}

TEST_F(TaskTest, ACallbackAnswersOnceAndWhoWaitsGoesOnInTheFrame) {
  const Completion<int> answer;
  const auto ask = [](Completion<int> answer, Notes* notes) -> Task<> {
    notes->push_back(Str(co_await answer.Result()));
  };
  ask(answer, &notes).Forget();
  answer.Set(7);
  answer.Set(8);
  EXPECT_TRUE(notes.empty());
  app.Frame();
  EXPECT_THAT(notes, ElementsAre("7"));
}

TEST(TasksTest, AnAppThatEndsReleasesWhatItsTasksHold) {
  Notes notes;
  {
    TestApp app;
    EndSteps(&notes).Forget();
  }
  EXPECT_THAT(notes, ElementsAre("begun", "released"));
}

TEST(TasksTest, AThreadDoesWhatTakesLong) {
  const LogCapture log;
  TestApp app;
  const std::thread::id here = std::this_thread::get_id();
  std::vector<Task<bool>> tasks;
  for (int i = 0; i < 100; ++i) tasks.push_back(RunInBackground([here] { return std::this_thread::get_id() != here; }));
  const Task<> failing = RunInBackground([] { throw std::runtime_error("no memory"); });
  while (!failing.IsDone() || !std::ranges::all_of(tasks, &Task<bool>::IsDone)) app.Frame();
  for (const Task<bool>& task : tasks) EXPECT_TRUE(task.Result());
  EXPECT_FALSE(failing.Succeeded());
}
