#include "online/map/MapPersistence.h"

#include <cmath>

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Signatures.h"
#include "engine/object/App.h"
#include "entities/OwnershipTransfer.h"
#include "net/server/ServerUsers.h"
#include "world/buildings/BuildingEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Task;
using Result = SaveResult::Result;

static const engine::Register<MapPersistence> registered;

static constexpr auto SAVE = DatabaseRequestTypes::RequestSave;

static double Now() { return engine::App::Current().time.unscaledTime; }

void MapPersistence::Describe(ClassBuilder<MapPersistence>& persistence) {
  persistence.Fields<&MapPersistence::autoSaveDuration>();
}

void MapPersistence::Awake() {
  OnOwnershipTransfer().Add(
      this, [this](const BaseGameEntity& from, const BaseGameEntity& to) { PassedOn(OwnerOf(from), OwnerOf(to)); });
}

void MapPersistence::Begin(const std::string& mapName) {
  owners_.clear();
  turns_.clear();
  dependencies_.Clear();
  scheduler_.Clear();
  underWay_.clear();
  failing_.clear();
  session_ = engine::NewSecret();
  mapName_ = mapName;
  leasedMap_.clear();
  lastNumber_ = 0;
  hasEnded_ = isHeartbeatSent_ = false;
}

// ---------------------------------------------------------------- ownership transfers

std::string MapPersistence::OwnerOf(const Player& player) { return OwnerOfCharacter(player.Id()); }
std::string MapPersistence::OwnerOfCharacter(const std::string& id) { return std::string(CHARACTER) + id; }
std::string MapPersistence::OwnerOfBuilding(const std::string& id) { return std::string(BUILDING) + id; }
std::string MapPersistence::OwnerOf(const BaseGameEntity& entity) {
  if (const auto* player = dynamic_cast<const Player*>(&entity)) return OwnerOf(*player);
  if (const auto* building = dynamic_cast<const BuildingEntity*>(&entity)) return OwnerOfBuilding(building->Id());
  return engine::Str(LOOT, entity.ObjectId());
}

// Records that an item has passed from one owner to another. Items on the ground, or in the chests of an instance,
// aren't saved themselves. They only link the player who has left them there to the one who takes them.
void MapPersistence::PassedOn(const std::string& owner, const std::string& otherOwner) {
  const auto isSavedHere = [&](const std::string& each) {
    return owners_.contains(each) || (each.starts_with(BUILDING) && !leasedMap_.empty());
  };
  const bool hadOwner = isSavedHere(owner) || dependencies_.Has(owner);
  const bool hasOwner = isSavedHere(otherOwner) || otherOwner.starts_with(LOOT) || otherOwner.starts_with(BUILDING);
  if (owner == otherOwner || !hadOwner || !hasOwner) return;
  dependencies_.Add(owner, otherOwner);
}

MapPersistence::Owner& MapPersistence::Remember(const std::string& owner) {
  const auto [found, isNew] = owners_.try_emplace(owner);
  if (isNew) found->second.turn = turns_.emplace(0, &*found);
  return found->second;
}
void MapPersistence::Forget(const std::string& owner) {
  if (const auto found = owners_.find(owner); found != owners_.end()) {
    turns_.erase(found->second.turn);
    owners_.erase(found);
  }
  scheduler_.Forget(owner);
}

// ---------------------------------------------------------------- turns

bool MapPersistence::IsReady() const { return IsConnected() && failing_.empty() && !hasEnded_; }
UITextKeys MapPersistence::ErrorOrUnavailable(UITextKeys reason) const {
  return IsReady() ? reason : UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
}

Task<bool> MapPersistence::Turn(Ref<Player> player) { return WaitForTurn(player, RetryPolicy::UntilItFails); }

Task<bool> MapPersistence::WaitForTurn(Ref<Player> player, RetryPolicy policy) {
  constexpr int32_t MAX_WAITING = 100;
  const bool isPatient = policy == RetryPolicy::Endless;
  const std::string key = player ? OwnerOf(*player) : std::string();
  const auto isHere = [&] {
    const auto found = owners_.find(key);
    return player && found != owners_.end() && found->second.player == player && !found->second.isGone;
  };
  if (!isHere() || (!isPatient && !IsReady())) co_return false;
  if (!isPatient && scheduler_.Waiting(key) >= MAX_WAITING && !scheduler_.HasTaken(key)) co_return false;
  // Saves first after a refused request: otherwise repeated ones would take all turns, and block the saves of everybody
  // who has traded with this player.
  const auto isSavedFirst = [&] {
    const Owner& owner = owners_[key];
    if (!owner.wasRefused || owner.nextSave > Now() || hasEnded_) return false;
    Save(key).Forget();
    return true;
  };
  scheduler_.Wait(key);
  while (!scheduler_.IsTurnOf(key) || isSavedFirst()) {
    co_await engine::NextFrame();
    if (isHere() && (isPatient || IsReady())) continue;
    scheduler_.StopWaiting(key);
    co_return false;
  }
  scheduler_.Take(key);
  co_return true;
}

// Leave saves leaving players. A destroyed building still has to be deleted from the database.
bool MapPersistence::IsSaved(const std::string& key, const Owner& owner) {
  return !owner.isGone || key.starts_with(BUILDING);
}

// Most buildings only stand there, and needn't be written to see that. What add-ons save of them may change without a
// word: so none rests for ever.
bool MapPersistence::Rests(const Owner& owner) {
  const BuildingEntity* building = owner.building;
  return building && !owner.isGone && !building->IsDestroyed() && !building->Identity().hasChanged &&
         !owner.wasRefused && Now() < owner.restsUntil;
}

Task<> MapPersistence::Save(std::string owner) {
  constexpr double MAX_REST = 60;  // seconds
  const SendingPtr sending = Write(owner, {});
  for (const auto& [key, part] : sending->parts)
    if (Owner* each = FindAgain(key, part)) {
      each->nextSave = Now() + double{autoSaveDuration};
      each->restsUntil = Now() + MAX_REST;
    }
  if (!sending->isEmpty) {
    co_await Send(sending, SAVE, {});
    co_return;
  }
  underWay_.erase(sending->number);
  MarkSaved(*sending);
  for (const auto& [key, part] : sending->parts)
    if (FindAgain(key, part)) scheduler_.End(key);
}

// Sends a heartbeat to the database: after TAKEN_SECONDS without one, other servers may take this one's map and
// characters. The response says whether the map is still its own.
Task<> MapPersistence::SendHeartbeat() {
  if (!IsConnected() || hasEnded_ || std::exchange(isHeartbeatSent_, true)) co_return;
  co_await Send(Write({}, {.MapName = leasedMap_}), SAVE, {});
  isHeartbeatSent_ = false;
}

void MapPersistence::Update() {
  if (hasEnded_) return;
  if (Now() >= nextHeartbeat_) {
    nextHeartbeat_ = Now() + TAKEN_SECONDS / 5.0;
    SendHeartbeat().Forget();
  }
  // Spreads the saves over frames, so that all have their turn within `autoSaveDuration`. A map may have 25,000 parts
  // of buildings: a frame looks only at those whose turn has come.
  const double share = double{engine::App::Current().time.unscaledDeltaTime} / std::max(0.01, double{autoSaveDuration});
  double left = std::ceil(static_cast<double>(owners_.size()) * share);
  while (left >= 1 && !turns_.empty() && turns_.begin()->first <= Now()) {
    auto turn = turns_.extract(turns_.begin());
    auto& [key, owner] = *turn.mapped();
    if (owner.nextSave <= Now() && Rests(owner)) owner.nextSave = Now() + double{autoSaveDuration};
    const bool isDue = owner.nextSave <= Now();
    constexpr double SOON = 1e-3;  // in the next frame
    turn.key() = isDue ? Now() + SOON : owner.nextSave;
    owner.turn = turns_.insert(turns_.end(), std::move(turn));
    if (!isDue || scheduler_.IsBusy(key) || !IsSaved(key, owner) || !scheduler_.IsTurnOf(key)) continue;
    Save(key).Forget();
    --left;
  }
}

// Saves everything as it is now, and waits for all requests in flight. It doesn't wait for later ones, which would
// never end; what players do meanwhile is lost.
Task<bool> MapPersistence::SaveAll() {
  constexpr double MAX_WAIT = 30;  // seconds, for a database that is unreachable
  const double until = Now() + MAX_WAIT;
  hasEnded_ = true;
  std::set<std::string> left;
  for (const auto& [key, owner] : owners_)
    if (IsSaved(key, owner)) left.insert(key);
  int64_t last = lastNumber_;
  while (!left.empty() || (!underWay_.empty() && *underWay_.begin() <= last)) {
    for (const std::string& key : std::set(left)) {
      if (!left.contains(key) || !scheduler_.IsTurnOf(key)) continue;
      for (const std::string& each : dependencies_.AllWith(key)) left.erase(each);
      Save(key).Forget();
      last = lastNumber_;
    }
    if (Now() > until) co_return false;
    co_await engine::NextFrame();
  }
  // Doesn't wait for a database that is away: then the leases run out.
  const auto released = Send(Write({}, {.LeavesAll = true}), SAVE, {});
  while (!released.IsDone() && IsConnected() && failing_.empty() && Now() <= until) co_await engine::NextFrame();
  co_return true;
}

// ---------------------------------------------------------------- characters come and go

Task<MapPersistence::Loaded> MapPersistence::Take(std::string userId, std::string characterId) {
  while (owners_.contains(OwnerOfCharacter(characterId)) || hasEnded_) co_await engine::NextFrame();
  const SendingPtr sending = Write({}, {.Takes = {characterId}});
  const auto found = co_await Send(sending, DatabaseRequestTypes::RequestReadCharacter, {userId, characterId});
  Loaded loaded{.isTaken = sending->answer.result == Result::Taken};
  if (found.code != AckCode::Success || !found.response.CharacterData) co_return loaded;
  if (found.response.CharacterData->Id() != characterId) co_return loaded;
  loaded.character = found.response.CharacterData;
  const auto buffs = co_await Ask({}, DatabaseRequestTypes::RequestGetSummonBuffs, {characterId});
  loaded.summonBuffs = buffs.response.SummonBuffs;
  co_return loaded;
}

void MapPersistence::Add(Player& player) {
  Owner& owner = Remember(OwnerOf(player));
  if (owner.player == &player) return;
  scheduler_.Forget(OwnerOf(player));
  owner = {.player = &player, .nextSave = Now() + double{autoSaveDuration}, .turn = owner.turn};
}

Task<> MapPersistence::ReleaseCharacter(std::string characterId) {
  co_await Send(Write({}, {.Leaves = {characterId}}), SAVE, {});
}

Task<bool> MapPersistence::Leave(Ref<Player> player) {
  if (!co_await WaitForTurn(player, RetryPolicy::Endless)) co_return false;
  const std::string key = OwnerOf(*player);
  owners_[key].isGone = true;
  const SendingPtr sending = Write(key, {.Leaves = {player->Id()}});
  co_await Send(sending, SAVE, {});
  if (sending->answer.result == Result::Committed) co_return true;
  Forget(key);
  co_return false;
}

bool MapPersistence::IsBusy(const std::string& characterId) const {
  const std::string key = OwnerOfCharacter(characterId);
  const auto found = owners_.find(key);
  return found != owners_.end() && (scheduler_.IsBusy(key) || scheduler_.Waiting(key) > 0 || found->second.isGone);
}

}  // namespace Kalvora::MMO
