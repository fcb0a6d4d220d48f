#include "engine/task/Task.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/App.h"

namespace engine {

// Each frame's delta is rounded, so that sixty sixtieths may fall short of a second by a hair.
static constexpr double CLOCK_TOLERANCE_SECONDS = 1e-6;

// ---------------------------------------------------------------- one task

TaskState::TaskState(const Object* owner, Status status) : loop_(&App::Current().tasks), status_(status) {
  ++loop_->live_;
  if (owner) {
    ownerLife_ = owner->GetLife();
    ++ownerLife_->references;
  }
  head_ = owner ? &ownerLife_->tasks : &loop_->unowned_;
  next_ = *head_;
  if (next_) next_->previous_ = this;
  *head_ = this;
}

TaskState::~TaskState() {
  if (error_ && !observed_) {
    try {
      std::rethrow_exception(error_);
    } catch (...) {
      LogException("Task", "a task that nobody awaits");
    }
  }
  for (TaskState* waiter : waiters_) waiter->Release();  // stopped before this one had an end
  Unlink();
}

void TaskState::Unlink() {
  if (!head_) return;
  (previous_ ? previous_->next_ : *head_) = next_;
  if (next_) next_->previous_ = previous_;
  head_ = nullptr;
  --loop_->live_;
  if (ownerLife_ && --ownerLife_->references == 0) delete ownerLife_;
  ownerLife_ = nullptr;
}

void TaskState::BeginWait(std::coroutine_handle<> frame) {
  frame_ = frame;
  status_ = Status::Waiting;
  order_ = ++loop_->order_;
  // Asked for while it was running: this wait ends at the next turn.
  if (cancelRequested_ || stopRequested_) Resume();
}

void TaskState::Resume() {
  if (status_ == Status::Waiting) loop_->Enqueue(loop_->ready_, *this);
}

void TaskState::EndWait() {
  if (std::exchange(cancelRequested_, false)) throw Cancelled();
}

void TaskState::Cancel() {
  if (IsDone()) return;
  if (inner_ && !inner_->IsDone()) return inner_->Cancel();
  if (status_ == Status::Waiting && !frame_) return Stop();  // a Completion has no end steps
  cancelRequested_ = true;
  Resume();
}

void TaskState::Stop() {
  if (IsDone()) return;
  const TaskState* innermost = this;
  while (innermost->inner_) innermost = innermost->inner_;
  if (innermost->status_ == Status::Running) {  // inside its own code, or its call's: ends at the next wait
    for (TaskState* task = this; task; task = task->inner_) task->stopRequested_ = true;
    return;
  }
  Retain();
  const std::coroutine_handle<> frame = std::exchange(frame_, nullptr);
  Finish(Status::Cancelled);
  if (frame) frame.destroy();
  Release();
}

void TaskState::AddWaiter(TaskState& waiter, bool asCall) {
  observed_ = true;
  waiter.Retain();
  waiters_.push_back(&waiter);
  if (asCall) waiter.inner_ = this;
}

void TaskState::Finish(Status status, std::exception_ptr error) {
  status_ = status;
  error_ = std::move(error);
  order_ = 0;
  for (TaskState* waiter : std::exchange(waiters_, {})) {
    waiter->inner_ = nullptr;
    waiter->Resume();
    waiter->Release();
  }
  Unlink();
}

void TaskState::RethrowError() {
  observed_ = true;
  if (error_) std::rethrow_exception(error_);
  if (status_ == Status::Cancelled) throw Cancelled();
}

void FrameAwaiter::Schedule() {
  Tasks& loop = waiter->Loop();
  if (seconds <= 0) return loop.Enqueue(loop.nextFrame_, *waiter);
  const auto which = static_cast<size_t>(clock);
  auto& timers = loop.timers_[which];
  waiter->Retain();
  timers.push_back({loop.now_[which] + seconds - CLOCK_TOLERANCE_SECONDS, {waiter, waiter->WaitOrder()}});
  std::push_heap(timers.begin(), timers.end());
}

// ---------------------------------------------------------------- the loop

Tasks::~Tasks() {
  while (unowned_) unowned_->Stop();
  for (auto* queue : {&nextFrame_, &ready_, &turns_})
    for (const Turn& turn : *queue) turn.task->Release();
  for (auto& timers : timers_)
    for (const Timer& timer : timers) timer.turn.task->Release();
}

void Tasks::Enqueue(std::vector<Turn>& queue, TaskState& task) {
  task.Retain();
  queue.push_back({&task, task.order_});
}

void Tasks::Take(Turn turn) {
  TaskState& task = *turn.task;
  // A wait that ended another way has left its turn behind.
  if (task.status_ == TaskState::Status::Waiting && task.order_ == turn.order) {
    task.order_ = 0;
    if (task.stopRequested_ || (task.ownerLife_ && !task.ownerLife_->alive)) {
      task.Stop();
    } else {
      task.status_ = TaskState::Status::Running;
      task.frame_.resume();
    }
  }
  task.Release();
}

void Tasks::TakeReady() {
  for (size_t i = 0; i < ready_.size(); ++i) Take(ready_[i]);
  ready_.clear();
}

void Tasks::Step(const Time& time) {
  now_[0] = time.time;
  now_[1] = time.unscaledTime;
  now_[2] = time.realTime;

  turns_.swap(nextFrame_);
  turns_.insert(turns_.end(), ready_.begin(), ready_.end());
  ready_.clear();
  for (size_t clock = 0; clock < 3; ++clock) {
    auto& timers = timers_[clock];
    while (!timers.empty() && timers.front().due <= now_[clock]) {
      turns_.push_back(timers.front().turn);
      std::pop_heap(timers.begin(), timers.end());
      timers.pop_back();
    }
  }
  const auto earlier = [](const Turn& a, const Turn& b) { return a.order < b.order; };
  if (!std::is_sorted(turns_.begin(), turns_.end(), earlier)) std::sort(turns_.begin(), turns_.end(), earlier);

  for (const Turn& turn : turns_) {
    Take(turn);
    TakeReady();  // tasks that waited for it go on at once
  }
  turns_.clear();
}

}  // namespace engine
