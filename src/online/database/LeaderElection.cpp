#include "online/database/LeaderElection.h"

#include "engine/base/Process.h"
#include "engine/base/Signatures.h"
#include "engine/base/Text.h"
#include "engine/object/App.h"

namespace Kalvora::MMO {

static double Now() { return engine::App::Current().time.realTime; }

LeaderElection::LeaderElection(BaseDatabase& database) : id_(engine::NewSecret()), database_(database) {}

bool LeaderElection::Take() {
  constexpr double BETWEEN_LOOKS = 0.25, STANDSTILL = 3, HUNG = 1;  // seconds
  const double sinceLook = Now() - lookedAt_;
  if (seen_ && sinceLook < BETWEEN_LOOKS) return false;
  if (!hasTable_) database_.Run(TABLE);
  hasTable_ = true;
  RowsReader row = database_.Run("SELECT id, number, machine FROM inCharge WHERE place = 0");
  const bool isNew = !row.Read();
  if (isNew) database_.Run("INSERT INTO inCharge (place, id, machine, number) VALUES (0, '', '', 0)");
  const Seen now = isNew ? Seen() : Seen{row.GetString(0), row.GetInt64(1)};
  lookedAt_ = Now();
  if (seen_ != now || sinceLook > HUNG) {  // a service that has stalled itself has missed heartbeats
    lives_ = seen_ && seen_->id == now.id && seen_->number != now.number;
    seen_ = now;
    standsSince_ = Now();
  }
  const bool isFree = now.id.empty() || now.id == id_;
  if (!isFree && Now() - standsSince_ < STANDSTILL) {
    if (!lives_) return false;
    throw DatabaseError(engine::Str("the database service on the machine \"", row.GetString(2), "\" is in charge"),
                        DatabaseError::Kind::Gone);
  }
  // Fails when the number has risen at the last moment, or another service was quicker.
  const bool isTaken =
      database_
          .Run("UPDATE inCharge SET id = ?, machine = ?, number = number + 1 WHERE place = 0 AND id = ? AND number = ?",
               {id_, engine::MachineName(), now.id, now.number})
          .changedRows > 0;
  if (isTaken) seen_.reset();
  return isTaken;
}

bool LeaderElection::Raise() {
  return database_.Run("UPDATE inCharge SET number = number + 1 WHERE place = 0 AND id = ?", {id_}).changedRows > 0;
}

void LeaderElection::Leave() { database_.Run("UPDATE inCharge SET id = '' WHERE place = 0 AND id = ?", {id_}); }

}  // namespace Kalvora::MMO
