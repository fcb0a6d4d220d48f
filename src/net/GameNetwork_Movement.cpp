// Brings the movement messages to the component that moves the entity they are about, and to a character where its
// player aims.
#include "combat/LegacyCharacterAttackComponent.h"
#include "entities/movement/EntityMovementFunctions.h"
#include "net/GameNetwork.h"
#include "world/BasePlayerCharacterEntity.h"

namespace Kalvora {

using engine::MessageHandlerData;

namespace {

using Handler = void (IEntityMovementComponent::*)(const MessageHandlerData&);
// How one message number is handled on each side. A null handler means that this side doesn't take
// the message.
struct MovementRoute {
  uint16_t id;
  Handler atServer, atClient;
};
using IMovement = IEntityMovementComponent;
// TELEPORT, for example, is handled by clients alone and MOVEMENT_INPUT by the server alone, while
// SYNC_TRANSFORM has a handler on both sides.
constexpr MovementRoute MOVEMENT_ROUTES[] = {
    {GameNetworkingConsts::MOVEMENT_INPUT.id, &IMovement::HandleMovementInputAtServer, nullptr},
    {GameNetworkingConsts::SYNC_TRANSFORM.id, &IMovement::HandleSyncTransformAtServer,
     &IMovement::HandleSyncTransformAtClient},
    {GameNetworkingConsts::TELEPORT.id, nullptr, &IMovement::HandleTeleportAtClient},
    {GameNetworkingConsts::STOP_MOVE.id, &IMovement::HandleStopMoveAtServer, nullptr},
    {GameNetworkingConsts::JUMP.id, &IMovement::HandleJumpAtServer, &IMovement::HandleJumpAtClient},
};
// The result of the search is used without a check. It relies on the movement handlers being
// registered for numbers from this table and no others.
const MovementRoute& RouteOf(const MessageHandlerData& data) {
  return *std::ranges::find(MOVEMENT_ROUTES, data.messageId, &MovementRoute::id);
}

}  // namespace

// Skips null handlers, so a movement handler that is called finds its side of the route filled.
void BaseGameNetworkManager::RegisterMessages() {
  for (const MovementRoute& route : MOVEMENT_ROUTES) {
    if (route.atServer) server.OnMessage(route.id, this, &BaseGameNetworkManager::HandleMovementAtServer);
    if (route.atClient) client.OnMessage(route.id, this, &BaseGameNetworkManager::HandleMovementAtClient);
  }
  server.OnMessage(GameNetworkingConsts::SET_AIM_POSITION.id, this,
                   &BaseGameNetworkManager::HandleSetAimPositionAtServer);
}

void BaseGameNetworkManager::HandleSetAimPositionAtServer(const MessageHandlerData& data,
                                                          const AimPosition& aimPosition) {
  // Aim that arrives while the player has no character is dropped.
  if (BasePlayerCharacterEntity* character = FindPlayerCharacter(data.connection)) character->aimPosition = aimPosition;
}

// Takes the first owned object that is a player's character; null for an unknown connection and
// for a player who has none.
BasePlayerCharacterEntity* BaseGameNetworkManager::FindPlayerCharacter(engine::ConnectionId connection) const {
  const engine::NetworkPlayer* player = FindPlayer(connection);
  if (!player) return nullptr;
  for (const engine::NetworkObject* object : player->ownedObjects)
    if (auto* character = object->gameObject->GetComponent<BasePlayerCharacterEntity>()) return character;
  return nullptr;
}

void BaseGameNetworkManager::HandleMovementAtServer(const MessageHandlerData& data) {
  const BasePlayerCharacterEntity* character = FindPlayerCharacter(data.connection);
  // The active movement may belong to another entity than the character, such as a vehicle, so the
  // owner is checked next.
  IEntityMovementComponent* movement = character ? character->ActiveMovement() : nullptr;
  // Of all who ride in a vehicle only its driver steers it.
  if (movement && movement->Entity()->OwnerConnection() == data.connection) (movement->*RouteOf(data).atServer)(data);
}

void BaseGameNetworkManager::HandleMovementAtClient(const MessageHandlerData& data) {
  // The entity's id stands first and is read here, so the handler goes on behind it. The server
  // needs none, as it starts from the connection. Messages about an entity that isn't found are
  // dropped.
  const auto* entity = Find<BaseGameEntity>(data.reader.ReadPackedUInt());
  if (entity && entity->Movement()) (entity->Movement()->*RouteOf(data).atClient)(data);
}

}  // namespace Kalvora
