#include "engine/net/ClientBudget.h"

#include "engine/base/Clock.h"
#include "engine/object/App.h"

namespace engine {

static constexpr double SECONDS_IN_A_STEP = 0.002, SECONDS_FOR_A_SERVER = 0.1;
// After so long in a step, for all clients together, each gets less: otherwise sixty busy clients at the same moment
// would still stall all others.
static constexpr double SECONDS_OF_ALL = 0.01, SECONDS_AFTER_THAT = 0.0002;
// This many frames of a client are read in each step however long they take, so that players never notice a slow
// machine. After SECONDS_OF_ALL even these are counted, for a hundred clients with four slow ones each would take long.
// Clients that aren't admitted get no others, and after UNAUTHENTICATED_SECONDS none.
static constexpr int FRAMES_FREE_OF_TIME = 4;
static constexpr double UNAUTHENTICATED_SECONDS = 0.005;
static constexpr size_t PACKET_COST_BYTES = 64;  // what keeping one takes beside its content
static constexpr double SECONDS_TO_CATCH_UP = 10;

struct AllClients {
  int64_t step = -1;
  double seconds = 0, unauthenticated = 0;  // that their frames took in it
};
static AllClients& InThisStep() {
  AllClients& all = App::Current().Shared<AllClients>();
  if (const int64_t step = App::Current().time.frameCount; all.step != step) all = {.step = step};
  return all;
}

bool ClientBudget::MayGoOn() {
  const Time& time = App::Current().time;
  if (step_ != time.frameCount) {
    step_ = time.frameCount;
    framesInStep_ = 0;
    secondsInStep_ = 0;
    if (isServers) startedAt_ = WorkedSeconds();
  }
  if (isServers) return ++framesInStep_ <= FRAMES_FREE_OF_TIME || WorkedSeconds() - startedAt_ < SECONDS_FOR_A_SERVER;
  for (ThroughputLimiter* each : {&frames_, &bytes_, &work_})
    if (!each->HasLeft(time.realTime)) return false;
  const bool isLate = InThisStep().seconds > SECONDS_OF_ALL, hasFree = framesInStep_ < FRAMES_FREE_OF_TIME;
  const double most = isLate ? SECONDS_AFTER_THAT : SECONDS_IN_A_STEP;
  const bool mayAuthenticate = hasFree && InThisStep().unauthenticated < UNAUTHENTICATED_SECONDS;
  if (isAdmitted ? secondsInStep_ > most && (isLate || !hasFree) : !mayAuthenticate) return false;
  ++framesInStep_;
  frames_.Take(1);
  startedAt_ = WorkedSeconds();
  return true;
}

void ClientBudget::Took(size_t bytes) {
  bytes_.Take(static_cast<double>(bytes));
  if (isServers) return;
  const double seconds = WorkedSeconds() - startedAt_;
  work_.Take(seconds);
  secondsInStep_ += seconds;
  InThisStep().seconds += seconds;
  if (!isAdmitted) InThisStep().unauthenticated += seconds;
}

void ClientBudget::Wait(std::span<const uint8_t> packet) {
  if (waiting_.empty()) behindSince_ = App::Current().time.realTime;
  waitingBytes_ += packet.size() + PACKET_COST_BYTES;
  if (!IsTooMuch()) waiting_.emplace_back(packet.begin(), packet.end());
}

void ClientBudget::WaitAgain(std::span<const uint8_t> rest) {
  waiting_.emplace_front(rest.begin(), rest.end());
  waitingBytes_ += rest.size() + PACKET_COST_BYTES;
}

std::vector<uint8_t> ClientBudget::TakeWaiting() {
  std::vector<uint8_t> packet = std::move(waiting_.front());
  waiting_.pop_front();
  waitingBytes_ -= packet.size() + PACKET_COST_BYTES;
  return packet;
}

bool ClientBudget::IsTooMuch() const {
  if (isServers) return false;  // its guests can leave
  return waitingBytes_ > (isAdmitted ? MAX_WAITING_BYTES : MAX_UNAUTHENTICATED_BYTES) ||
         (!isAdmitted && waiting_.size() > MAX_UNAUTHENTICATED_PACKETS) ||
         (IsBehind() && App::Current().time.realTime - behindSince_ > SECONDS_TO_CATCH_UP);
}

}  // namespace engine
