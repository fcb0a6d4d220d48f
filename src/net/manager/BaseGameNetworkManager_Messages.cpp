// Message dispatch. Messages about an entity go to its movement, requests of players to their components (server/).
#include "character/PlayerCharacterDataExtension.h"
#include "core/DayNightTime.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/base/Text.h"
#include "engine/object/Hooks.h"
#include "entities/IEntityMovement.h"
#include "gamedata/AimPosition.h"
#include "net/GameNetworkingConsts.h"
#include "net/client/ClientGenericActions.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientMessageHandlers.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/messages/GameMessages.h"
#include "net/server/ServerMessageHandlers.h"
#include "net/server/ServerNotices.h"
#include "net/server/ServerUsers.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using engine::MessageHandlerData;

namespace {

using Handler = void (IEntityMovementComponent::*)(const MessageHandlerData&);
struct MovementRoute {
  uint16_t id;
  Handler atServer, atClient;
};
using IMovement = IEntityMovementComponent;
constexpr MovementRoute MOVEMENT_ROUTES[] = {
    {GameNetworkingConsts::MOVEMENT_INPUT.id, &IMovement::HandleMovementInputAtServer, nullptr},
    {GameNetworkingConsts::SYNC_TRANSFORM.id, &IMovement::HandleSyncTransformAtServer,
     &IMovement::HandleSyncTransformAtClient},
    {GameNetworkingConsts::TELEPORT.id, nullptr, &IMovement::HandleTeleportAtClient},
    {GameNetworkingConsts::STOP_MOVE.id, &IMovement::HandleStopMoveAtServer, nullptr},
    {GameNetworkingConsts::JUMP.id, &IMovement::HandleJumpAtServer, &IMovement::HandleJumpAtClient},
};
const MovementRoute& RouteOf(const MessageHandlerData& data) {
  return *std::ranges::find(MOVEMENT_ROUTES, data.messageId, &MovementRoute::id);
}

}  // namespace

void BaseGameNetworkManager::RegisterMessages() {
  using Self = BaseGameNetworkManager;
  using Consts = GameNetworkingConsts;
  WorldNetworkManager::RegisterMessages();
  for (const MovementRoute& route : MOVEMENT_ROUTES) {
    if (route.atServer) server.OnMessage(route.id, this, &Self::HandleMovementAtServer);
    if (route.atClient) client.OnMessage(route.id, this, &Self::HandleMovementAtClient);
  }
  server.OnMessage(Consts::SET_AIM_POSITION.id, this, &Self::HandleSetAimPositionAtServer);
  server.OnMessage(Consts::CHAT, this, &Self::HandleChatAtServer);
  client.OnMessage(Consts::CHAT, this, &Self::HandleChatAtClient);
  client.OnMessage(Consts::WARP, this, &Self::HandleWarpAtClient);
  client.OnMessage(Consts::UPDATE_TIME_OF_DAY, this, &Self::HandleUpdateTimeOfDayAtClient);
  client.OnMessage(Consts::UPDATE_MAP_INFO, this, &Self::HandleUpdateMapInfoAtClient);
  if (IClientOnlineCharacterHandlers* online = clientHandlers.clientOnlineCharacterHandlers)
    client.OnMessage(Consts::NOTIFY_ONLINE_CHARACTER.type.id, this,
                     [online](const MessageHandlerData& data) { online->HandleNotifyOnlineCharacter(data); });
  if (IServerCharacterHandlers* characters = serverHandlers.serverCharacterHandlers)
    server.OnMessage(Consts::REQUEST_ONLINE_CHARACTER.type.id, this,
                     [characters](const MessageHandlerData& data) { characters->HandleRequestOnlineCharacter(data); });
  for (auto* answering : gameObject->GetComponents<ServerMessageHandlers>()) answering->RegisterRequests(server);
  for (auto* hearing : gameObject->GetComponents<ClientMessageHandlers>()) hearing->RegisterMessages(client);
  for (const char* hook : {"RegisterClientMessages", "RegisterServerMessages", "RegisterMessages"})
    engine::RunHooks(*this, hook);
}

// ---------------------------------------------------------------- at a client

void BaseGameNetworkManager::HandleWarpAtClient(const MessageHandlerData&) { ClientGenericActions::ClientWarp(); }
void BaseGameNetworkManager::HandleChatAtClient(const MessageHandlerData&, const ChatMessage& message) {
  ClientGenericActions::ClientReceiveChatMessage(message);
}
// Versions of the game play together, though one may have monsters and buildings that the other lacks.
void BaseGameNetworkManager::OnUnknownObject() {
  if (std::exchange(toldOfUnknown_, true)) return;
  ClientGenericActions::ClientReceiveChatMessage(
      {.channel = ChatChannel::System,
       .message = "Something here is invisible to you: this world is of another version of the game.",
       .sender = std::string(CHAT_SYSTEM_ANNOUNCER_SENDER),
       .sendByServer = true});
}
void BaseGameNetworkManager::HandleUpdateTimeOfDayAtClient(const MessageHandlerData&,
                                                           const UpdateTimeOfDayMessage& message) {
  BaseDayNightTimeUpdater* clock = GameInstance::Singleton()->dayNightTimeUpdater;
  if (!IsServer() && clock) clock->SetTimeOfDay(message.timeOfDay);
}
void BaseGameNetworkManager::HandleUpdateMapInfoAtClient(const MessageHandlerData&,
                                                         const UpdateMapInfoMessage& message) {
  if (!IsServer()) SetMapInfo(message.mapId);
}

// ---------------------------------------------------------------- about an entity

void BaseGameNetworkManager::HandleSetAimPositionAtServer(const MessageHandlerData& data,
                                                          const AimPosition& aimPosition) {
  if (BasePlayerCharacterEntity* character = FindPlayerCharacter(data.connection)) character->aimPosition = aimPosition;
}
void BaseGameNetworkManager::HandleMovementAtServer(const MessageHandlerData& data) {
  const BasePlayerCharacterEntity* character = FindPlayerCharacter(data.connection);
  IEntityMovementComponent* movement = character ? character->ActiveMovement() : nullptr;
  // Only the driver steers a vehicle, not its other passengers.
  if (movement && movement->Entity()->OwnerConnection() == data.connection) (movement->*RouteOf(data).atServer)(data);
}

void BaseGameNetworkManager::HandleMovementAtClient(const MessageHandlerData& data) {
  const auto* entity = Find<BaseGameEntity>(data.reader.ReadPackedUInt());
  if (entity && entity->Movement()) (entity->Movement()->*RouteOf(data).atClient)(data);
}

// ---------------------------------------------------------------- chat

// The sender's name comes from the server's character, whatever the client has sent.
void BaseGameNetworkManager::HandleChatAtServer(const MessageHandlerData& data, const ChatMessage& received) {
  BasePlayerCharacterEntity* sender = FindPlayerCharacter(data.connection);
  if (!sender) return;
  constexpr size_t MAX_TEXT = 200;  // letters, as the chat's window takes: a longer one would fill that of others
  ChatMessage message = received;
  for (std::string* text : {&message.message, &message.receiver}) *text = engine::TruncateUtf16(*text, MAX_TEXT);
  message.message = GenericUtils::OneLine(message.message);
  message.sender = sender->CharacterName();
  message.sendByServer = false;
  if (PlayerCharacterDataExtension::IsMuting(*sender)) {
    server.Send(data.connection, GameNetworkingConsts::CHAT,
                {.channel = ChatChannel::System, .message = "You have been muted."});
    return;
  }
  Say(std::move(message), sender);
}

void BaseGameNetworkManager::Say(ChatMessage message, BasePlayerCharacterEntity* sender) {
  IServerChatHandlers* chat = serverHandlers.serverChatHandlers;
  if (!chat) return;
  message.channelId = !sender                                 ? 0
                      : message.channel == ChatChannel::Party ? sender->PartyId()
                      : message.channel == ChatChannel::Guild ? sender->GuildId()
                                                              : 0;
  const bool mayAnnounce = message.sendByServer || chat->CanSendSystemAnnounce(sender);
  if (message.channel != ChatChannel::System || mayAnnounce) chat->OnChatMessage(message, sender);
  else if (sender)
    server.Send(sender->ConnectionId(), GameNetworkingConsts::CHAT,
                {.channel = ChatChannel::System, .message = "Only game masters speak to everybody at once."});
}

void BaseGameNetworkManager::ServerSendSystemAnnounce(const std::string& message) {
  if (!IsServer()) return;
  Say({.channel = ChatChannel::System,
       .message = message,
       .sender = std::string(CHAT_SYSTEM_ANNOUNCER_SENDER),
       .sendByServer = true},
      nullptr);
}
void BaseGameNetworkManager::ServerSendLocalMessage(BasePlayerCharacterEntity* sender, const std::string& message) {
  if (!IsServer()) return;
  Say({.channel = ChatChannel::Local,
       .message = message,
       .sender = sender ? sender->CharacterName() : std::string(),
       .sendByServer = true},
      sender);
}

}  // namespace Kalvora
