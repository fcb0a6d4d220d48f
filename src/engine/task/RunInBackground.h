// Background jobs: work that takes long and needs nothing of the App. A thread of its own does it, and the task goes on
// in the frame in which it is done.
//
//   const std::string hash = co_await RunInBackground([password] { return SlowHash(password); });
//
// No more run at once than the machine has processors; the others wait their turn. Ending such a task early waits for
// the thread.
#pragma once

#include <algorithm>
#include <future>
#include <memory>
#include <thread>

#include "engine/object/App.h"
#include "engine/task/Task.h"

namespace engine {

namespace detail {
struct AsideThreads {
  std::shared_ptr<unsigned> running = std::make_shared<unsigned>(0);
};
}  // namespace detail

// Whether a background job of this App is running. Tests stop their simulated clock while one is.
inline bool HasBackgroundWork(App& app) { return *app.Shared<detail::AsideThreads>().running > 0; }

template <class Work>
Task<std::invoke_result_t<Work>> RunInBackground(Work work) {
  struct Place {  // gone with the task, which may outlive what the App shares
    explicit Place(std::shared_ptr<unsigned> all) : running(std::move(all)) { ++*running; }
    ~Place() { --*running; }
    std::shared_ptr<unsigned> running;
  };
  const std::shared_ptr<unsigned> running = App::Current().Shared<detail::AsideThreads>().running;
  while (*running >= std::max(1u, std::thread::hardware_concurrency())) co_await NextFrame();
  const Place place(running);
  auto result = std::async(std::launch::async, std::move(work));
  while (result.wait_for(std::chrono::seconds(0)) != std::future_status::ready) co_await NextFrame();
  co_return result.get();
}

}  // namespace engine
