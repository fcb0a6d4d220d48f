#include "engine/net/InterestManager.h"

#include <algorithm>

#include "engine/net/WorldNetworkManager.h"

namespace engine {

static const Register<DefaultInterestManager> registered;

void BaseInterestManager::Describe(ClassBuilder<BaseInterestManager>& interest) {
  interest.Fields<&BaseInterestManager::defaultVisibleRange, &BaseInterestManager::updateInterval>();
}

namespace {

// What decides who sees an object.
struct SeenObject {
  SeenObject(const NetworkObject& object, float visibleRange)
      : position(object.transform->Position()),
        sqrRange(visibleRange * visibleRange),
        owner(object.OwnerConnection()),
        id(object.ObjectId()),
        isHidden(object.IsHide()) {}
  bool IsShownTo(ConnectionId player) const { return player == owner || !isHidden; }
  bool IsSeenBy(ConnectionId player, const Vector3& from) const {
    return player == owner || (!isHidden && (from - position).SqrMagnitude() <= sqrRange);
  }
  Vector3 position;
  float sqrRange;
  ConnectionId owner;
  uint32_t id;
  bool isHidden;
};

}  // namespace

bool BaseInterestManager::ShouldSubscribe(const NetworkObject* subscriber, const NetworkObject* target,
                                          bool checkRange) const {
  if (!subscriber || !target || subscriber->OwnerConnection() == NO_CONNECTION) return false;
  const SeenObject seen(*target, GetVisibleRange(*target));
  const ConnectionId player = subscriber->OwnerConnection();
  return checkRange ? seen.IsSeenBy(player, subscriber->transform->Position()) : seen.IsShownTo(player);
}

void BaseInterestManager::OnSpawn(NetworkObject& object) {
  for (NetworkPlayer* player : manager->Players())
    for (NetworkObject* subscriber : player->ownedObjects)
      if (subscriber != &object && ShouldSubscribe(subscriber, &object)) subscriber->Subscribe(object.ObjectId());
  // Only a player's first object, the character, is subscribed at once. A horse sees nothing new, and a hundred players
  // may mount at the same moment.
  const NetworkPlayer* player = manager->FindPlayer(object.OwnerConnection());
  if (!player || player->ownedObjects.front() != &object) return;
  std::vector<uint32_t> seen;
  for (const NetworkObject* target : manager->SpawnedObjects())
    if (ShouldSubscribe(&object, target)) seen.push_back(target->ObjectId());
  object.SetSubscriptions(std::move(seen));
}

// ---------------------------------------------------------------- by range
//
// The world is cut into columns and, across them, rows of y + z: one grid for maps that lie flat and maps that stand
// upright. What is within range is in the same cell or the next. The few objects seen from farther away are looked
// at one by one.

namespace {

constexpr float MAX_WIDTH = 1.41422f;  // how far y + z may be apart, for each unit of distance

struct Placed {
  uint64_t cell;
  const NetworkObject* object;
  bool operator<(const Placed& other) const { return cell < other.cell; }
};

uint64_t CellAt(int64_t column, int64_t row) {
  constexpr int64_t middle = int64_t{1} << 31;
  return static_cast<uint64_t>(std::clamp<int64_t>(column + middle, 0, UINT32_MAX)) << 32 |
         static_cast<uint64_t>(std::clamp<int64_t>(row + middle, 0, UINT32_MAX));
}

}  // namespace

void DefaultInterestManager::UpdateInterest() {
  const float size = std::max(defaultVisibleRange, 1.0f) * MAX_WIDTH;
  const auto columnOf = [&](const Vector3& at) { return FloorToInt(static_cast<double>(at.x / size)); };
  const auto rowOf = [&](const Vector3& at) { return FloorToInt(static_cast<double>((at.y + at.z) / size)); };

  std::vector<Placed> grid;
  std::vector<SeenObject> objects, seenFromAfar;  // the first as the grid, side by side
  grid.reserve(manager->SpawnedObjects().size());
  for (const NetworkObject* object : manager->SpawnedObjects()) {
    const Vector3& at = object->transform->Position();
    if (GetVisibleRange(*object) > defaultVisibleRange) seenFromAfar.emplace_back(*object, GetVisibleRange(*object));
    else grid.push_back({CellAt(columnOf(at), rowOf(at)), object});
  }
  std::sort(grid.begin(), grid.end());
  objects.reserve(grid.size());
  for (const Placed& each : grid) objects.emplace_back(*each.object, GetVisibleRange(*each.object));

  for (const NetworkPlayer* player : manager->Players()) {
    if (!player->isReady) continue;
    for (NetworkObject* subscriber : player->ownedObjects) {
      std::vector<uint32_t> seen;
      const Vector3& at = subscriber->transform->Position();
      const auto look = [&](const SeenObject& object) {
        if (object.IsSeenBy(player->connection, at)) seen.push_back(object.id);
      };
      const int64_t column = columnOf(at), row = rowOf(at);
      for (int64_t beside = column - 1; beside <= column + 1; ++beside) {
        const uint64_t last = CellAt(beside, row + 1);
        const auto first = std::lower_bound(grid.begin(), grid.end(), Placed{CellAt(beside, row - 1), nullptr});
        for (auto i = static_cast<size_t>(first - grid.begin()); i < grid.size() && grid[i].cell <= last; ++i)
          look(objects[i]);
      }
      for (const SeenObject& object : seenFromAfar) look(object);
      subscriber->SetSubscriptions(std::move(seen));
    }
  }
}

}  // namespace engine
