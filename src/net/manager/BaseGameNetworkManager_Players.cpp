// Joining players: their characters wait until the map is ready, and are then spawned with their mounts and pets.
#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

#include "character/CharacterDataExtension.h"
#include "character/CharacterSummon.h"
#include "character/PlayerCharacterDataExtension.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/PhysicUtils.h"
#include "engine/base/Log.h"
#include "engine/physics/Colliders3D.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/MapInfo.h"
#include "gamedata/SkillSummon.h"
#include "inventory/ItemStacks.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerGameMessageHandlersExtensions.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "world/objects/VehicleEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/player/SpawnProtection.h"

namespace Kalvora {

using engine::ConnectionId;

bool BaseGameNetworkManager::IsPlaying(const std::string& characterId) const {
  const IServerUserHandlers* users = serverHandlers.serverUserHandlers;
  return users && users->TryGetPlayerCharacterById(characterId);
}
void BaseGameNetworkManager::KickOut(const BasePlayerCharacterEntity& character) { Kick(character.ConnectionId()); }

// Spawns two players per step, a hundred a second: a crowd that joins at the same moment would stall all others.
void BaseGameNetworkManager::SpawnWaitingPlayers() {
  constexpr int AT_ONCE = 2;
  int left = AT_ONCE;
  const auto waiting = std::exchange(joiners, {});
  for (const auto& [connection, joiner] : waiting) {
    if (left == 0 || IsPlaying(joiner.character->Id())) {  // or until its earlier connection has ended
      joiners[connection] = joiner;
      continue;
    }
    --left;
    engine::NetworkPlayer* player = FindPlayer(connection);
    if (player) player->isReady = true;
    if (!player || !SpawnPlayerCharacter(connection, joiner)) HandleNotSpawned(connection, joiner);
  }
}

// Whether a character would be stuck there in a building made while its player was away, under a low floor for example.
// The ground doesn't count: characters rise out of it by themselves.
static bool IsBuiltUp(const GameObject& body, const Vector3& place) {
  constexpr float CORE = 0.9f;     // a share of the character's width: it is pushed out of what it only touches
  constexpr float LIFTED = 0.05f;  // metres above the ground
  const auto* capsule = body.GetComponent<engine::CapsuleCollider>();
  if (!capsule) return false;
  const float radius = capsule->Radius() * CORE;
  const Vector3 middle = place + capsule->Center(), top{0, capsule->Height() / 2 - radius, 0};
  Ref<engine::Collider> found[8];
  const size_t count = engine::Physics3D().Overlap(
      engine::Shape::Capsule(middle - top + Vector3{0, LIFTED, 0}, middle + top, radius), found,
      {{GameInstance::Singleton()->GetGameEntityGroundDetectionLayerMask()}, engine::QueryTriggers::Ignore});
  return std::any_of(found, found + count, [](const Ref<engine::Collider>& each) {
    return !engine::Cast<engine::TerrainCollider>(each.Get());
  });
}

// Where a character arrives: at that place or, when another character or a building stands there, some steps aside. So
// friends who come together stand side by side, also on their horses.
Vector3 BaseGameNetworkManager::FreePlace(const GameObject& body, const Vector3& place) const {
  constexpr float ROOM = 1.5f, STEP = 2, HEIGHT = 2;
  constexpr int WAYS = 8;
  const IServerUserHandlers* users = serverHandlers.serverUserHandlers;
  if (!users || IsFlatWorld()) return place;
  const auto others = users->GetPlayerCharacters();
  const auto isFree = [&](const Vector3& at) {
    return !IsBuiltUp(body, at) && std::ranges::none_of(others, [&](const BasePlayerCharacterEntity* other) {
      const Vector3 way = other->transform->Position() - at;
      return other->gameObject != &body && std::abs(way.y) < HEIGHT && std::hypot(way.x, way.z) < ROOM;
    });
  };
  if (isFree(place)) return place;
  const int steps = IsBuiltUp(body, place) ? 8 : 3;
  const int32_t ground = GameInstance::Singleton()->GetGameEntityGroundDetectionLayerMask();
  const Vector3 above = place + Vector3::Up();
  engine::PhysicsHit hits[8];
  for (int i = 0; i < WAYS * steps; ++i) {
    const float far = STEP * static_cast<float>(1 + i / WAYS);
    const int turn = i % WAYS * WAYS / 2 + i % WAYS / 2;  // to the right, to the left, and round from there
    const Vector3 way = Quaternion::Euler(0, static_cast<float>(turn) * 360 / WAYS, 0) * Vector3::Right();
    Vector3 at;
    if (!IsWallBetween(above, above + way * (far + ROOM / 2)) &&
        PhysicUtils::FindGroundedPosition(place + way * far, hits, HEIGHT, ground, at) && isFree(at))
      return at;
  }
  const BaseMapInfo* map = CurrentMapInfo();
  return map && IsBuiltUp(body, place) ? map->StartPosition() : place;
}

bool BaseGameNetworkManager::SpawnPlayerCharacter(ConnectionId connection, const Joiner& joiner) {
  PlayerCharacterData& data = *joiner.character;
  const Ref<BaseCharacterEntity> prefab = CharacterDataExtension::GetEntityPrefab(data);
  if (!engine::Cast<BasePlayerCharacterEntity>(prefab.Get())) {
    engine::LogError("BaseGameNetworkManager",
                     engine::Str("Cannot find player character with entity Id: ", data.EntityId()));
    return false;
  }
  if (CurrentMapInfo() && CurrentMapInfo()->Id() != data.CurrentMapName()) {
    data.SetCurrentPosition(entrance ? entrance->position : CurrentMapInfo()->StartPosition());
    if (entrance) data.SetCurrentRotation(entrance->rotation);
  }
  data.SetCurrentPosition(FreePlace(*prefab->gameObject, data.CurrentPosition()));
  const Quaternion rotation = IsFlatWorld() ? Quaternion() : Quaternion::Euler(data.CurrentRotation());
  engine::NetworkObject* made = Instantiate(prefab->gameObject->TemplateHash(), data.CurrentPosition(), rotation);
  if (!made) return false;
  auto& character = *made->gameObject->GetComponent<BasePlayerCharacterEntity>();
  PlayerCharacterDataExtension::CloneTo(data, character);
  FindGroups(character);
  character.userLevel = joiner.userLevel;
  if (IServerStorageHandlers* storages = serverHandlers.serverStorageHandlers; storages && joiner.storageItems)
    storages->SetStorageItems({StorageType::Player, data.Id()}, *joiner.storageItems);
  if (!Spawn(*made, connection)) return false;

  SummonAgain(character, joiner.summonBuffs);
  if (const Ref<VehicleEntity> mount = GameInstance::VehicleEntities().Get(data.MountDataId())) character.Mount(mount);
  character.ForceMakeCaches();
  CharacterDataExtension::FillEmptySlots(character);
  character.gameObject->AddComponent<SpawnProtection>();
  if (character.IsDead()) character.CallAllOnDead();
  else character.CallAllOnRespawn();
  RegisterPlayerCharacter(connection, character);
  SendGroups(character);
  return true;
}

// How many of a kind a character may have with it, whatever it brings along.
static int32_t MostOf(const CharacterSummon& summon) {
  if (summon.type != SummonType::Skill) return 1;
  const BaseSkill* skill = GameInstance::Skills().Get(summon.dataId);
  const int16_t level = skill && skill->maxLevel > 0 ? skill->maxLevel : std::numeric_limits<int16_t>::max();
  return skill ? skill->Summon().maxStack.GetAmount(level) : 0;
}

// Summons again the creatures that a character brings along. Their buffs are named after them: "0_1" is the second one
// of the first creature.
void BaseGameNetworkManager::SummonAgain(BasePlayerCharacterEntity& character,
                                         std::vector<CharacterBuffPtr> summonBuffs) const {
  RecordList<CharacterSummonPtr>& summons = character.Summons();
  const std::vector<CharacterSummonPtr> brought = summons.Items();
  summons.Clear();
  std::map<std::pair<SummonType, int32_t>, int32_t> counts;
  for (size_t i = 0; i < brought.size(); ++i) {
    const CharacterSummonPtr& summon = brought[i];
    const int32_t kind = summon->type == SummonType::PetItem ? 0 : summon->dataId;  // one pet of all
    if (++counts[{summon->type, kind}] > MostOf(*summon)) continue;
    summon->Summon(character, summon->level, summon->summonRemainsDuration, summon->exp, summon->currentHp,
                   summon->currentMp);
    const std::string prefix = engine::Str(i, '_');
    if (BaseMonsterCharacterEntity* creature = summon->CacheEntity())
      for (const CharacterBuffPtr& buff : summonBuffs)
        if (buff->id.starts_with(prefix)) creature->Buffs().Add(buff);
    summons.Add(summon);
  }
}

// Finds the character's party and guild, and its role there. Their lists of members count, not what the character
// brings along.
void BaseGameNetworkManager::FindGroups(BasePlayerCharacterEntity& character) const {
  PlayerCharacterDataExtension::ClearParty(character);
  PlayerCharacterDataExtension::ClearGuild(character);
  const auto find = [&](const auto& groups) {
    for (const auto* group : groups)
      if (group->IsMember(character.Id())) return group->id;
    return 0;
  };
  if (IServerPartyHandlers* parties = serverHandlers.serverPartyHandlers)
    character.SetPartyId(find(parties->GetParties()));
  IServerGuildHandlers* guilds = serverHandlers.serverGuildHandlers;
  const GuildData* guild = guilds ? guilds->TryGetGuild(find(guilds->GetGuilds())) : nullptr;
  character.SetGuildName(guild ? guild->guildName : std::string());
  if (!guild) return;
  character.SetGuildId(guild->id);
  character.SetGuildRole(guild->GetMemberRole(character.Id()));
}

// Tells a player who comes back about the party and guild of the character, as they are now.
void BaseGameNetworkManager::SendGroups(const BasePlayerCharacterEntity& character) const {
  IServerPartyHandlers* parties = serverHandlers.serverPartyHandlers;
  IServerGuildHandlers* guilds = serverHandlers.serverGuildHandlers;
  if (const PartyData* party = parties ? parties->TryGetParty(character.PartyId()) : nullptr)
    ServerGameMessageHandlersExtensions::SendSetFullPartyData(character.ConnectionId(), *party);
  if (const GuildData* guild = guilds ? guilds->TryGetGuild(character.GuildId()) : nullptr)
    ServerGameMessageHandlersExtensions::SendSetFullGuildData(character.ConnectionId(), *guild);
}

}  // namespace Kalvora
