// The life of a request to the database service:
//
//   Write      all that has changed, of the owner and of everybody who has dealt with it; they are busy now
//   Send       the same, word for word, until its answer IsCertain (MapPersistence.h)
//   committed  MarkSaved notes what the database has now, and Deliver gives the character what the request has brought
//   refused    nothing was saved: the caller gives back what it took from the player
//   taken      SendAwayTaken: another server has the lease of one of the characters, or of the map
//   Free       nobody is busy any more
#include <limits>

#include "engine/base/Log.h"
#include "online/map/MapPersistence.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Task;
using Result = SaveResult::Result;

static constexpr std::string_view TAG = "MapPersistence", MAP = "map:";

MapPersistence::SendingPtr MapPersistence::Write(const std::string& owner, SaveTransaction together) {
  auto sending = std::make_shared<Sending>();
  sending->number = ++lastNumber_;
  sending->moment = dependencies_.Moment();
  underWay_.insert(sending->number);
  together.Session = session_;
  together.Number = sending->number;
  together.AnsweredBelow = *underWay_.begin();
  if (!owner.empty())
    for (const std::string& each : dependencies_.AllWith(owner)) {
      Part& part = sending->parts[each];
      const auto found = owners_.find(each);
      if (found == owners_.end()) continue;
      scheduler_.Begin(each);
      part.player = found->second.player;
      if (found->second.player) WriteCharacter(found->second, part, together);
      else if (each.starts_with(BUILDING)) WriteBuilding(found->second, each.substr(BUILDING.size()), part, together);
    }
  if (!together.Buildings.empty() || !together.GoneBuildings.empty() || !together.Storages.empty() ||
      !together.ForOwners.empty())
    together.MapName = leasedMap_;
  sending->isEmpty = together.Characters.empty() && together.SummonBuffs.empty() && together.MapName.empty();
  sending->answer.given.Slot = together.Gives.Slot;  // the answer doesn't contain it
  ByteWriter writer;
  engine::WriteWire(writer, together);
  sending->together = writer.Take();
  return sending;
}

bool MapPersistence::IsCertain(const SendingPtr& sending, AckCode& code, const engine::ResponseHandlerData& data) {
  failing_.insert(sending->number);
  if (code == AckCode::Timeout) return false;
  SaveResult& answer = sending->answer;
  engine::ReadWire(data.reader, answer);
  if (data.reader.Failed()) {
    engine::LogError(TAG, engine::Str("The database service doesn't understand request ", sending->number));
    answer = {.result = Result::Refused};
  }
  if (answer.result == Result::NotNow) return false;
  failing_.erase(sending->number);
  if (answer.result == Result::Committed) {
    MarkSaved(*sending);
    Deliver(*sending);
  } else {
    if (code == AckCode::Success) code = AckCode::Error;
    for (const auto& [key, part] : sending->parts)
      if (Owner* owner = FindAgain(key, part)) owner->wasRefused = true;
    if (answer.result == Result::Taken) SendAwayTaken(answer.taken);
  }
  underWay_.erase(sending->number);
  Free(sending).Forget();
  return true;
}

// Releases the owners a frame later: until then the caller restores what it took for a refused request.
Task<> MapPersistence::Free(SendingPtr sending) {
  co_await engine::NextFrame();
  for (const auto& [key, part] : sending->parts)
    if (FindAgain(key, part)) scheduler_.End(key);
}

MapPersistence::Owner* MapPersistence::FindAgain(const std::string& key, const Part& part) {
  const auto found = owners_.find(key);
  return found != owners_.end() && found->second.player == part.player ? &found->second : nullptr;
}

void MapPersistence::MarkSaved(const Sending& sending) {
  constexpr uint64_t ALL = std::numeric_limits<uint64_t>::max();
  for (const auto& [key, part] : sending.parts) {
    dependencies_.Forget(key, part.isGone ? ALL : sending.moment);
    Owner* owner = FindAgain(key, part);
    if (!owner) continue;
    owner->stored = part.stored;
    owner->wasRefused = false;
    for (const int64_t number : part.received) std::erase(owner->received, number);
    if (part.isGone) Forget(key);
  }
}

// Adds the request's grant to the character's bag. A character that has left gets it when it is loaded again; one that
// has come back has it already.
void MapPersistence::Deliver(const Sending& sending) {
  const std::string key = OwnerOfCharacter(sending.answer.given.CharacterId);
  const auto part = sending.parts.find(key);
  Owner* owner = part == sending.parts.end() ? nullptr : FindAgain(key, part->second);
  if (!owner || !owner->player) return;
  owner->received.push_back(sending.number);
  PutInto(*owner->player, sending.answer.given);
}

// Disconnects players whose characters another server has taken, and all that have exchanged items with them since the
// last save: those items were obsolete. Buildings go back to their saved state.
void MapPersistence::SendAwayTaken(const std::vector<std::string>& taken) {
  const bool isMapTaken = !leasedMap_.empty() && std::ranges::find(taken, std::string(MAP) + leasedMap_) != taken.end();
  std::set<std::string> all;
  for (const std::string& each : taken) all.merge(dependencies_.AllWith(each));
  if (isMapTaken) {
    leasedMap_.clear();
    for (const auto& [key, owner] : owners_)
      if (key.starts_with(BUILDING)) all.merge(dependencies_.AllWith(key));
  }
  dependencies_.Forget(all);
  std::vector<Ref<Player>> players;
  for (const std::string& key : all) {
    if (key.starts_with(LOOT)) {
      const auto id = engine::ParseNumber<uint32_t>(key.substr(LOOT.size()));
      if (BaseGameEntity* loot = id ? BaseGameEntity::FindByObjectId(*id) : nullptr) loot->NetworkDestroy();
    }
    const auto found = owners_.find(key);
    if (found == owners_.end()) continue;
    const Owner owner = std::move(found->second);
    Forget(key);
    if (owner.player) players.push_back(owner.player);
    else if (!isMapTaken) RestoreBuilding(owner);
    if (owner.player && std::ranges::find(taken, key) == taken.end()) ReleaseCharacter(owner.player->Id()).Forget();
  }
  for (const Ref<Player>& player : players) {
    if (!player) continue;
    engine::LogWarning(TAG,
                       engine::Str(player->CharacterName(), " is disconnected: another server has this character"));
    onTaken.Raise(*player);
  }
  if (isMapTaken) onMapTaken.Raise();
}

}  // namespace Kalvora::MMO
