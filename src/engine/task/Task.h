// Waiting without blocking: a method that returns a Task runs at once up to its first wait and goes on on the frame
// loop.
//
//   Task<int> DoorEntity::OpenLater(int delayMs) {
//     co_await Delay(delayMs);
//     co_await NextFrame();
//     const int answer = co_await AskServer();      // another task: its result, or its exception
//     co_return answer;
//   }
//
// A task made by a method of an Object ends with that object; any other ends with its App. Dropping the Task object
// changes nothing. What must be known:
//   - arguments are taken by value, objects as Ref, and looked up again after each wait;
//   - a lambda that captures must outlive the task it makes;
//   - Cancel ends the wait with the exception Cancelled at the task's next turn, so that its end steps run (and may wait);
//     it reaches into a task awaited as a call, co_await Inner(), not into one awaited by its name, co_await job;
//   - Stop lets nothing more of the task run, or from inside it nothing after its next wait; what it holds is released;
//   - an exception that isn't awaited is logged.
#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <optional>
#include <utility>
#include <vector>

#include "engine/object/Object.h"

namespace engine {

class Tasks;
struct Time;

struct Cancelled : std::exception {
  const char* what() const noexcept override { return "cancelled"; }
};

// The state shared by a task and its awaiters.
class TaskState {
 public:
  enum class Status : uint8_t { Running, Waiting, Succeeded, Failed, Cancelled };

  explicit TaskState(const Object* owner, Status status = Status::Running);
  virtual ~TaskState();
  void Retain() { ++references_; }
  void Release() {
    if (--references_ == 0) delete this;
  }

  bool IsDone() const { return status_ > Status::Waiting; }
  Status GetStatus() const { return status_; }
  void Cancel();
  void Stop();

  // For code that makes something to wait for: call BeginWait when the coroutine suspends, Resume when it may go on (it
  // does so in the frame's task stage), and EndWait when it is back.
  void BeginWait(std::coroutine_handle<> frame);
  void Resume();
  void EndWait();  // throws Cancelled when the wait was cancelled

  void AddWaiter(TaskState& waiter, bool asCall);
  void Finish(Status status, std::exception_ptr error = {});
  void RethrowError();  // and Cancelled for a task that was ended early

  Tasks& Loop() const { return *loop_; }
  TaskState* Next() const { return next_; }  // of the same owner
  uint64_t WaitOrder() const { return order_; }

 private:
  friend class Tasks;
  friend class Object;
  void Unlink();

  Tasks* loop_;
  std::coroutine_handle<> frame_;
  std::exception_ptr error_;
  std::vector<TaskState*> waiters_;
  TaskState* inner_ = nullptr;  // the call it waits for
  TaskState** head_;            // its owner's list of tasks, and its place there
  TaskState *previous_ = nullptr, *next_ = nullptr;
  Life* ownerLife_ = nullptr;
  uint64_t order_ = 0;  // when it began to wait; 0 while it doesn't
  uint32_t references_ = 1;
  Status status_;
  bool cancelRequested_ = false, stopRequested_ = false, observed_ = false;
};

template <class T>
class TaskResult : public TaskState {
 public:
  using TaskState::TaskState;
  std::optional<T> value;
};
template <>
class TaskResult<void> : public TaskState {
 public:
  using TaskState::TaskState;
};

template <class T = void>
class [[nodiscard]] Task {
 public:
  struct promise_type;

  Task() = default;
  explicit Task(TaskResult<T>* state) : state_(state) {
    if (state_) state_->Retain();
  }
  Task(const Task& other) : Task(other.state_) {}
  Task(Task&& other) noexcept : state_(std::exchange(other.state_, nullptr)) {}
  Task& operator=(Task other) noexcept {
    std::swap(state_, other.state_);
    return *this;
  }
  ~Task() {
    if (state_) state_->Release();
  }

  bool IsDone() const { return !state_ || state_->IsDone(); }
  bool Succeeded() const { return state_ && state_->GetStatus() == TaskState::Status::Succeeded; }
  void Cancel() const {
    if (state_) state_->Cancel();
  }
  void Stop() const {
    if (state_) state_->Stop();
  }
  void Forget() const {}  // not awaited by anyone

  // The result of a task that has succeeded.
  std::add_lvalue_reference_t<const T> Result() const {
    if constexpr (!std::is_void_v<T>) return *state_->value;
  }

  struct Awaiter {
    Task task;
    bool asCall;
    TaskState* waiter = nullptr;

    Awaiter(Task t, bool call) : task(std::move(t)), asCall(call) {}
    Awaiter(Awaiter&&) = default;
    ~Awaiter() {
      if (asCall && !task.IsDone()) task.Stop();  // the calling task has been stopped
    }
    bool await_ready() const { return task.IsDone(); }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> frame) {
      waiter = frame.promise().state;
      waiter->BeginWait(frame);
      task.state_->AddWaiter(*waiter, asCall);
    }
    T await_resume() {
      if (waiter) waiter->EndWait();
      if (task.state_) task.state_->RethrowError();
      if constexpr (!std::is_void_v<T>) {
        if (asCall) return std::move(*task.state_->value);
        return *task.state_->value;
      }
    }
  };
  Awaiter operator co_await() && { return Awaiter(std::move(*this), true); }
  Awaiter operator co_await() const& { return Awaiter(*this, false); }

 private:
  template <class>
  friend class Completion;
  TaskResult<T>* state_ = nullptr;
};

namespace detail {
template <class T>
struct PromiseBase {
  TaskResult<T>* state;

  explicit PromiseBase(const Object* owner) : state(new TaskResult<T>(owner)) {}
  PromiseBase(const PromiseBase&) = delete;
  ~PromiseBase() { state->Release(); }
  std::suspend_never initial_suspend() noexcept { return {}; }
  std::suspend_never final_suspend() noexcept { return {}; }
  void unhandled_exception() noexcept {
    try {
      throw;
    } catch (const Cancelled&) {
      state->Finish(TaskState::Status::Cancelled);
    } catch (...) {
      state->Finish(TaskState::Status::Failed, std::current_exception());
    }
  }
};
template <class T>
struct Promise : PromiseBase<T> {
  using PromiseBase<T>::PromiseBase;
  template <class U>
  void return_value(U&& value) {
    this->state->value.emplace(std::forward<U>(value));
    this->state->Finish(TaskState::Status::Succeeded);
  }
};
template <>
struct Promise<void> : PromiseBase<void> {
  using PromiseBase<void>::PromiseBase;
  void return_void() { state->Finish(TaskState::Status::Succeeded); }
};
}  // namespace detail

template <class T>
struct Task<T>::promise_type : detail::Promise<T> {
  promise_type() : detail::Promise<T>(nullptr) {}
  // The coroutine's own arguments: the first of a method is its object.
  template <class Self, class... Rest>
    requires std::derived_from<Self, Object>
  explicit promise_type(Self& self, Rest&...) : detail::Promise<T>(&self) {}
  Task get_return_object() { return Task(this->state); }
};

// ---------------------------------------------------------------- what can be waited for

enum class Clock : uint8_t { Scaled, Unscaled, Real };

struct FrameAwaiter {
  double seconds;  // 0 or less: the next frame
  Clock clock;
  TaskState* waiter = nullptr;
  bool await_ready() const { return false; }
  template <class Promise>
  void await_suspend(std::coroutine_handle<Promise> frame) {
    waiter = frame.promise().state;
    waiter->BeginWait(frame);
    Schedule();
  }
  void await_resume() { waiter->EndWait(); }
  void Schedule();
};
inline FrameAwaiter NextFrame() { return {0, Clock::Scaled}; }
inline FrameAwaiter Delay(int64_t milliseconds, Clock clock = Clock::Scaled) {
  return {static_cast<double>(milliseconds) / 1000, clock};
}

inline FrameAwaiter DelaySeconds(float seconds) {  // in whole milliseconds: 0.1f is due at 0.1, not a little later
  return Delay(static_cast<int64_t>(seconds * 1000));
}

// A result that a callback brings: hand out Result(), call Set once; further calls change nothing.
template <class T>
class Completion {
 public:
  explicit Completion(const Object* owner = nullptr) : task_(new TaskResult<T>(owner, TaskState::Status::Waiting)) {
    task_.state_->Release();
  }
  Task<T> Result() const { return task_; }
  template <class... Value>
  void Set(Value&&... value) const {
    if (task_.IsDone()) return;
    if constexpr (!std::is_void_v<T>) task_.state_->value.emplace(std::forward<Value>(value)...);
    task_.state_->Finish(TaskState::Status::Succeeded);
  }

 private:
  Task<T> task_;
};

// ---------------------------------------------------------------- the loop

// Runs the tasks of one App. Those that go on in the same frame do so in the order they began to wait.
class Tasks {
 public:
  Tasks() = default;
  Tasks(const Tasks&) = delete;
  ~Tasks();

  void Step(const Time& time);
  size_t Live() const { return live_; }  // tasks that have begun and not ended

 private:
  friend class TaskState;
  friend struct FrameAwaiter;
  struct Turn {
    TaskState* task;
    uint64_t order;
  };
  struct Timer {
    double due;
    Turn turn;
    bool operator<(const Timer& other) const {  // for a heap with the earliest on top
      return due != other.due ? due > other.due : turn.order > other.turn.order;
    }
  };
  void Enqueue(std::vector<Turn>& queue, TaskState& task);
  void Take(Turn turn);
  void TakeReady();

  std::vector<Turn> nextFrame_, ready_, turns_;
  std::vector<Timer> timers_[3];  // by clock
  double now_[3] = {};
  uint64_t order_ = 0;
  size_t live_ = 0;
  bool stepping_ = false;
  TaskState* unowned_ = nullptr;  // the tasks that end with the App
};

}  // namespace engine
