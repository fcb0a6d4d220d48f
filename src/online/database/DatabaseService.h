// Serves the database requests of the other servers, while it is the leader (LeaderElection.h). All requests of one
// frame are committed in one transaction, and only then answered; one that fails is rolled back alone:
//
//   what it did      code      behind the record, when the request has a save transaction (SaveTransaction.h)
//   all of it        Success   Committed
//   nothing          Error     Refused or Taken; an answer that has an Error of its own comes with Success
//   nobody knows     Timeout   NotNow: the database is away. Asked again with the same number, it is done once
#pragma once

#include <deque>
#include <thread>

#include "engine/task/FairQueue.h"
#include "online/cluster/ClusterAuthentication.h"
#include "online/database/DatabaseStore.h"
#include "online/database/FailedLogins.h"
#include "online/database/LeaderElection.h"

namespace Kalvora::MMO {

class DatabaseService : public engine::Object {
 public:
  explicit DatabaseService(engine::NetworkLink& link) : link_(link) {}
  void RegisterRequests();
  void Use(BaseDatabase* database);
  void Step();  // once a frame, after all requests have arrived
  void End();   // another service may begin at once

 private:
  using Result = SaveResult::Result;
  struct Written {  // a record that is bytes already
    std::vector<uint8_t> bytes;
    void Serialize(ByteWriter& writer) const { writer.WriteBytes(bytes); }
    void Deserialize(ByteReader&) {}
  };
  struct Outcome {
    Result result = Result::NotNow;
    std::vector<std::string> taken;
  };
  struct Work {
    std::string_view name;      // for the log
    std::function<bool()> run;  // false, or an exception: it is rolled back
    std::function<void(const Outcome&)> finish;
    bool changesNothing = false;             // needs no savepoint, which costs two round trips to a remote database
    const SaveTransaction* saves = nullptr;  // only characters: batched with other such requests
    Outcome outcome = {};
  };
  struct Call;

  // ---- requests: one line each
  template <auto METHOD, class Asked, class Record>
  void Reads(const engine::Request<Asked, Record>& request) {
    Serve<METHOD, METHOD>(request);
  }
  template <auto METHOD, class Asked, class Record>
  void Changes(const engine::Request<Asked, Record>& request) {
    Serve<METHOD, nullptr>(request);
  }
  template <auto METHOD, auto AGAIN, class Asked, class Record>
  void Serve(const engine::Request<Asked, Record>& request);
  void Receive(const std::shared_ptr<Call>& call, ByteReader& extra);
  engine::Task<Result> Do(std::string_view name, std::function<void()> what, bool changesNothing = false);
  engine::Task<Result> LookUp(std::string_view name, std::function<void()> what) { return Do(name, what, true); }

  // ---- the database
  bool IsReady();                      // it is reachable, and this service the leader; throws when it isn't reachable
  bool Commit(std::span<Work> works);  // false: nothing was stored, for certain
  void SaveAll(std::span<Work> works);
  void Run(Work& work);
  void SayIllness(const DatabaseError& error);
  void SayHealth();

  // ---- logging in: DatabaseService_Logins.cpp
  engine::Task<> ValidateUserLogin(engine::RequestHandlerData data, ValidateUserLoginReq asked,
                                   engine::RequestResult<ValidateUserLoginResp> result);
  engine::Task<> CreateUserLogin(engine::RequestHandlerData data, CreateUserLoginReq asked,
                                 engine::RequestResult<engine::EmptyMessage> result);
  void SaveOpened(const std::string& opened);  // for the next service: the results of FailedLogins::AddSuccess
  engine::Task<> ValidateAccessToken(engine::RequestHandlerData data, ValidateAccessTokenReq asked,
                                     engine::RequestResult<ValidateAccessTokenResp> result);

  engine::NetworkLink& link_;
  ClusterAuthentication door_{link_, ClusterAuthentication::DATABASE};
  Ref<BaseDatabase> database_;
  std::unique_ptr<LeaderElection> election_;
  std::unique_ptr<DatabaseStore> store_;
  std::vector<Work> works_;
  std::deque<Work> searches_;  // one a frame: each searches all names, and blocks all other requests
  FailedLogins failedLogins_;
  // Password checks. Clients give up after 30 s: on a slow machine their checks are skipped, so that others can log in.
  static constexpr size_t MAX_WAITING = 200;
  static constexpr double PATIENCE = 25;
  engine::FairQueue hashing_{std::max(1, static_cast<int>(std::thread::hardware_concurrency()) / 2), MAX_WAITING,
                             PATIENCE};
  double steppedAt_ = 0, nextLook_ = 0, illSince_ = -1, failedAt_ = 0, saidAt_ = 0, saidRefusalAt_ = 0;
  std::string said_;
  bool isOpen_ = false, isReady_ = false;
};

}  // namespace Kalvora::MMO
