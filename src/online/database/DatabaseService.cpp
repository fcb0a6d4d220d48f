#include "online/database/DatabaseService.h"

#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "engine/object/App.h"
#include "online/database/DatabaseRequestTypes.h"
#include "online/database/SaltedPasswords.h"
#include "online/host/ServerConsole.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Str;

static double Now() { return engine::App::Current().time.realTime; }

// ---------------------------------------------------------------- requests

struct DatabaseService::Call {
  std::string_view name;
  engine::RequestResult<Written> reply;
  std::function<bool(ByteWriter&)> work, again;  // as in DatabaseStore::Together
  engine::PayloadWriter nothing;                 // the empty response
  std::optional<SaveTransaction> together;
  ByteWriter answer;
  PendingGrant given;
  bool saysWhyNot = false;  // the response does

  void Finish(const Outcome& outcome) {
    const bool isAnswered = outcome.result == Result::Committed || saysWhyNot;
    if (!isAnswered) {
      answer.Clear();
      nothing(answer);
    }
    const SaveResult saved{outcome.result, outcome.taken, outcome.result == Result::Committed ? given : PendingGrant()};
    const AckCode code = isAnswered                         ? AckCode::Success
                         : outcome.result == Result::NotNow ? AckCode::Timeout
                                                            : AckCode::Error;
    reply(code, {answer.Take()}, [&](ByteWriter& writer) {
      if (together) engine::WriteWire(writer, saved);
    });
  }
};

template <auto METHOD, auto AGAIN, class Asked, class Record>
void DatabaseService::Serve(const engine::Request<Asked, Record>& request) {
  const auto answer = [this]<auto HOW>(const std::shared_ptr<Asked>& asked) -> std::function<bool(ByteWriter&)> {
    return [this, asked](ByteWriter& writer) {
      const Record record = (store_.get()->*HOW)(*asked);
      engine::WriteWire(writer, record);
      if constexpr (requires { record.Error; }) return record.Error == UITextKeys::NONE;
      else return true;
    };
  };
  std::function<void(const engine::RequestHandlerData&, const Asked&, const engine::RequestResult<Written>&)> handler =
      [this, answer](const engine::RequestHandlerData& data, const Asked& record, const auto& reply) {
        const auto asked = std::make_shared<Asked>(record);
        const auto call = std::make_shared<Call>();
        call->name = engine::detail::MemberName<METHOD>();
        call->reply = reply;
        call->work = answer.template operator()<METHOD>(asked);
        if constexpr (!std::is_null_pointer_v<decltype(AGAIN)>) call->again = answer.template operator()<AGAIN>(asked);
        call->nothing = [](ByteWriter& writer) { engine::WriteWire(writer, Record()); };
        Receive(call, data.reader);
      };
  const engine::Object* owner = this;
  link_.OnRequest(engine::Request<Asked, Written>{request.id}, owner, std::move(handler));
}

void DatabaseService::Receive(const std::shared_ptr<Call>& call, ByteReader& extra) {
  if (extra.Left() > 0) {
    engine::ReadWire(extra, call->together.emplace());
    if (extra.Failed()) return call->Finish({.result = Result::Refused});
    store_->Hear(call->together->Session);
  }
  const auto run = [this, call] {
    call->answer.Clear();
    call->given = {};
    const bool isDone = call->together
                            ? store_->Do({*call->together, call->work, call->again}, call->answer, call->given)
                            : call->work(call->answer);
    call->saysWhyNot = !isDone;
    return isDone;
  };
  const bool onlySaves = call->name == "Save" && call->together && call->together->OnlySaves();
  Work work{.name = call->name,
            .run = run,
            .finish = [call](const Outcome& outcome) { call->Finish(outcome); },
            .changesNothing = call->again && !call->together,
            .saves = onlySaves && call->together->MapName.empty() ? &*call->together : nullptr};
  constexpr size_t MAX_SEARCHES = 100;
  const bool isSearch = call->name == "FindCharacters" || call->name == "FindGuilds";
  if (!isSearch || call->together) works_.push_back(std::move(work));
  else if (searches_.size() < MAX_SEARCHES) searches_.push_back(std::move(work));
  else call->Finish({});
}

void DatabaseService::RegisterRequests() {
  using Types = DatabaseRequestTypes;
  link_.OnRequest(Types::RequestValidateUserLogin, this, &DatabaseService::ValidateUserLogin);
  link_.OnRequest(Types::RequestCreateUserLogin, this, &DatabaseService::CreateUserLogin);
  link_.OnRequest(Types::RequestValidateAccessToken, this, &DatabaseService::ValidateAccessToken);

  // ---- accounts
  Changes<&DatabaseStore::UpdateAccessToken>(Types::RequestUpdateAccessToken);
  Reads<&DatabaseStore::GetUserLevel>(Types::RequestGetUserLevel);
  Reads<&DatabaseStore::GetGold>(Types::RequestGetGold);
  Changes<&DatabaseStore::ChangeGold>(Types::RequestChangeGold);
  Reads<&DatabaseStore::GetCash>(Types::RequestGetCash);
  Changes<&DatabaseStore::ChangeCash>(Types::RequestChangeCash);
  Reads<&DatabaseStore::FindUsername>(Types::RequestFindUsername);
  Reads<&DatabaseStore::FindEmail>(Types::RequestFindEmail);
  Reads<&DatabaseStore::ValidateEmailVerification>(Types::RequestValidateEmailVerification);
  Reads<&DatabaseStore::GetUserUnbanTime>(Types::RequestGetUserUnbanTime);
  Changes<&DatabaseStore::SetUserUnbanTimeByCharacterName>(Types::RequestSetUserUnbanTimeByCharacterName);

  // ---- characters
  Reads<&DatabaseStore::Save>(Types::RequestSave);
  Changes<&DatabaseStore::CreateCharacter>(Types::RequestCreateCharacter);
  Reads<&DatabaseStore::ReadCharacter>(Types::RequestReadCharacter);
  Reads<&DatabaseStore::ReadCharacters>(Types::RequestReadCharacters);
  Changes<&DatabaseStore::UpdateCharacter>(Types::RequestUpdateCharacter);
  Changes<&DatabaseStore::DeleteCharacter>(Types::RequestDeleteCharacter);
  Reads<&DatabaseStore::FindCharacterName>(Types::RequestFindCharacterName);
  Reads<&DatabaseStore::GetIdByCharacterName>(Types::RequestGetIdByCharacterName);
  Reads<&DatabaseStore::GetUserIdByCharacterName>(Types::RequestGetUserIdByCharacterName);
  Changes<&DatabaseStore::SetCharacterUnmuteTimeByName>(Types::RequestSetCharacterUnmuteTimeByName);
  Reads<&DatabaseStore::GetSummonBuffs>(Types::RequestGetSummonBuffs);
  Changes<&DatabaseStore::SetSummonBuffs>(Types::RequestSetSummonBuffs);

  // ---- friends
  Reads<&DatabaseStore::FindCharacters>(Types::RequestFindCharacters);
  Changes<&DatabaseStore::CreateFriend>(Types::RequestCreateFriend);
  Changes<&DatabaseStore::DeleteFriend>(Types::RequestDeleteFriend);
  Reads<&DatabaseStore::ReadFriends>(Types::RequestReadFriends);

  // ---- parties
  Changes<&DatabaseStore::CreateParty>(Types::RequestCreateParty);
  Changes<&DatabaseStore::UpdateParty>(Types::RequestUpdateParty);
  Changes<&DatabaseStore::UpdatePartyLeader>(Types::RequestUpdatePartyLeader);
  Changes<&DatabaseStore::DeleteParty>(Types::RequestDeleteParty);
  Changes<&DatabaseStore::UpdateCharacterParty>(Types::RequestUpdateCharacterParty);
  Changes<&DatabaseStore::ClearCharacterParty>(Types::RequestClearCharacterParty);
  Reads<&DatabaseStore::ReadParty>(Types::RequestReadParty);

  // ---- guilds
  Changes<&DatabaseStore::CreateGuild>(Types::RequestCreateGuild);
  Changes<&DatabaseStore::UpdateGuildLeader>(Types::RequestUpdateGuildLeader);
  Changes<&DatabaseStore::UpdateGuildMessage>(Types::RequestUpdateGuildMessage);
  Changes<&DatabaseStore::UpdateGuildMessage2>(Types::RequestUpdateGuildMessage2);
  Changes<&DatabaseStore::UpdateGuildScore>(Types::RequestUpdateGuildScore);
  Changes<&DatabaseStore::UpdateGuildOptions>(Types::RequestUpdateGuildOptions);
  Changes<&DatabaseStore::UpdateGuildAutoAcceptRequests>(Types::RequestUpdateGuildAutoAcceptRequests);
  Changes<&DatabaseStore::UpdateGuildRank>(Types::RequestUpdateGuildRank);
  Changes<&DatabaseStore::UpdateGuildRole>(Types::RequestUpdateGuildRole);
  Changes<&DatabaseStore::UpdateGuildMemberRole>(Types::RequestUpdateGuildMemberRole);
  Changes<&DatabaseStore::DeleteGuild>(Types::RequestDeleteGuild);
  Changes<&DatabaseStore::UpdateCharacterGuild>(Types::RequestUpdateCharacterGuild);
  Changes<&DatabaseStore::ClearCharacterGuild>(Types::RequestClearCharacterGuild);
  Reads<&DatabaseStore::FindGuildName>(Types::RequestFindGuildName);
  Reads<&DatabaseStore::FindGuilds>(Types::RequestFindGuilds);
  Reads<&DatabaseStore::ReadGuild>(Types::RequestReadGuild);
  Changes<&DatabaseStore::IncreaseGuildExp>(Types::RequestIncreaseGuildExp);
  Changes<&DatabaseStore::AddGuildSkill>(Types::RequestAddGuildSkill);
  Reads<&DatabaseStore::GetGuildGold>(Types::RequestGetGuildGold);
  Changes<&DatabaseStore::ChangeGuildGold>(Types::RequestChangeGuildGold);

  // ---- storages
  Reads<&DatabaseStore::ReadStorageItems>(Types::RequestReadStorageItems);
  Changes<&DatabaseStore::MoveItemToStorage>(Types::RequestMoveItemToStorage);
  Changes<&DatabaseStore::MoveItemFromStorage>(Types::RequestMoveItemFromStorage);
  Changes<&DatabaseStore::SwapOrMergeStorageItem>(Types::RequestSwapOrMergeStorageItem);
  Changes<&DatabaseStore::IncreaseStorageItems>(Types::RequestIncreaseStorageItems);
  Changes<&DatabaseStore::DecreaseStorageItems>(Types::RequestDecreaseStorageItems);

  // ---- mails
  Reads<&DatabaseStore::MailList>(Types::RequestMailList);
  Reads<&DatabaseStore::GetMailNotificationCount>(Types::RequestGetMailNotificationCount);
  Reads<&DatabaseStore::GetMail>(Types::RequestGetMail);
  Changes<&DatabaseStore::UpdateReadMailState>(Types::RequestUpdateReadMailState);
  Changes<&DatabaseStore::UpdateClaimMailItemsState>(Types::RequestUpdateClaimMailItemsState);
  Changes<&DatabaseStore::UpdateDeleteMailState>(Types::RequestUpdateDeleteMailState);
  Changes<&DatabaseStore::SendMail>(Types::RequestSendMail);

  // ---- buildings
  Changes<&DatabaseStore::CreateBuilding>(Types::RequestCreateBuilding);
  Changes<&DatabaseStore::UpdateBuilding>(Types::RequestUpdateBuilding);
  Changes<&DatabaseStore::DeleteBuilding>(Types::RequestDeleteBuilding);
  Reads<&DatabaseStore::ReadBuildings>(Types::RequestReadBuildings);
}

// ---------------------------------------------------------------- the database

void DatabaseService::Use(BaseDatabase* database) {
  InstallSaltedPasswords();
  works_.clear();
  searches_.clear();
  database_ = database;
  isOpen_ = isReady_ = false;
  election_ = database ? std::make_unique<LeaderElection>(*database) : nullptr;
  store_ = database ? std::make_unique<DatabaseStore>(*database) : nullptr;
  if (!database) return engine::LogError("Database", "the service has no database: nothing will be saved");
  store_->Awake();
  Commit({});  // fails at once if it can't be used
}

void DatabaseService::End() {
  isReady_ = false;
  if (database_) try {
      election_->Leave();
    } catch (const DatabaseError&) {
      // The next leader watches the heartbeat for some seconds first.
    }
}

engine::Task<DatabaseService::Result> DatabaseService::Do(std::string_view name, std::function<void()> what,
                                                          bool changesNothing) {
  const engine::Completion<Result> done;
  const auto run = [what = std::move(what)] {
    what();
    return true;
  };
  works_.push_back({name, run, [done](const Outcome& outcome) { done.Set(outcome.result); }, changesNothing});
  return done.Result();
}

void DatabaseService::Step() {
  constexpr double STANDSTILL = 1;  // seconds: the service itself has stalled, and received no heartbeats
  if (store_ && Now() - std::exchange(steppedAt_, Now()) > STANDSTILL) store_->Awake();
  if (!searches_.empty()) {
    works_.push_back(std::move(searches_.front()));
    searches_.pop_front();
  }
  if (works_.empty() && Now() < nextLook_) return;
  std::vector<Work> works = std::exchange(works_, {});
  // When the frame's transaction fails, tries each request by itself: one that the database refuses must not block the
  // others. Two failures in a row mean that the database is unreachable, and the rest needn't be tried.
  if (!Commit(works) && works.size() > 1)
    for (size_t i = 0, failed = 0; i < works.size() && failed < 2; ++i) {
      Commit({&works[i], 1});
      failed = works[i].outcome.result == Result::NotNow ? failed + 1 : 0;
    }
  for (const Work& work : works) work.finish(work.outcome);
}

bool DatabaseService::IsReady() {
  if (isReady_) return true;
  if (!isOpen_) database_->Open();
  isOpen_ = true;
  if (!election_->Take()) return false;
  store_ = std::make_unique<DatabaseStore>(*database_);  // its cache would be older than the other leader's changes
  store_->Awake();
  store_->MakeTables();
  for (const std::string& opened : store_->ReadOpened()) failedLogins_.Remember(opened);
  return isReady_ = true;
}

bool DatabaseService::Commit(std::span<Work> works) {
  if (!database_) return false;
  bool isCommitting = false;
  try {
    constexpr double BETWEEN_RISES = 1, BETWEEN_LOOKS = 0.25;  // seconds
    nextLook_ = Now() + (isReady_ ? BETWEEN_RISES : BETWEEN_LOOKS);
    if (!IsReady()) return false;
    database_->Begin();
    isReady_ = election_->Raise();
    if (!isReady_) throw DatabaseError("another database service has taken over", DatabaseError::Kind::Gone);
    SaveAll(works);
    for (Work& work : works)
      if (work.outcome.result != Result::Committed) Run(work);
    isCommitting = true;
    database_->Commit();
    SayHealth();
    return true;
  } catch (const DatabaseError& error) {
    database_->Rollback();
    store_->ForgetUncommitted();
    for (Work& work : works) work.outcome = {};
    SayIllness(error);
    return isCommitting;
  }
}

// Batches all plain saves of a frame: that takes five round trips to a remote database, as each of them would by
// itself. Five thousand players are 2,500 saves a second.
void DatabaseService::SaveAll(std::span<Work> works) {
  std::vector<const SaveTransaction*> saves;
  for (const Work& work : works)
    if (work.saves) saves.push_back(work.saves);
  if (saves.empty()) return;
  Work all{.name = "SaveAll", .run = [&] { return store_->SaveAll(saves); }, .finish = {}};
  Run(all);
  for (Work& work : works)
    if (work.saves) work.outcome = all.outcome;
}

void DatabaseService::Run(Work& work) {
  if (!work.changesNothing) database_->BeginStep();
  work.outcome = {.result = Result::Refused};
  try {
    if (work.run()) work.outcome.result = Result::Committed;
  } catch (const StoreRefusal& refusal) {
    if (!refusal.taken.empty()) work.outcome = {Result::Taken, refusal.taken};
    constexpr double SECONDS_BETWEEN = 1;  // players can cause many
    if (Now() - saidRefusalAt_ >= SECONDS_BETWEEN) {
      saidRefusalAt_ = Now();
      engine::LogDebug("Database", Str(work.name, " is refused: ", refusal.what()));
    }
  } catch (const DatabaseError& error) {
    if (error.kind == DatabaseError::Kind::Gone) throw;
    if (error.kind == DatabaseError::Kind::Wrong)
      engine::LogError("Database", Str(work.name, " can't be done: ", error.what()));
  }
  if (work.changesNothing) return;
  if (work.outcome.result != Result::Committed) database_->TakeBackStep();
  database_->ReleaseStep();
}

// Logs one line when the database becomes unreachable, and one a minute while it is, however many requests fail.
void DatabaseService::SayIllness(const DatabaseError& error) {
  failedAt_ = Now();
  constexpr double SECONDS_UNTIL_AGAIN = 60;
  if (said_ == error.what() && Now() - saidAt_ < SECONDS_UNTIL_AGAIN) return;
  said_ = error.what();
  saidAt_ = Now();
  if (illSince_ < 0) illSince_ = Now();
  engine::LogError("Database", Str("nothing can be saved now, players stay in: ", said_));
}
void DatabaseService::SayHealth() {
  constexpr double CALM = 1;  // seconds: map servers retry twice as often
  if (illSince_ < 0 || Now() - failedAt_ < CALM) return;
  engine::LogInfo(ServerConsole::TELLS,
                  Str("all is saved again, after ", engine::FormatNumber(failedAt_ - illSince_, "N0"), " s"));
  illSince_ = -1;
}

}  // namespace Kalvora::MMO
