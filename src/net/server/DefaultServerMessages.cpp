#include "net/server/DefaultServerMessages.h"

#include "core/GameInstance.h"
#include "engine/base/Utf8.h"
#include "engine/net/NetworkPlayer.h"
#include "engine/net/WorldNetworkManager.h"
#include "entities/PlayerRateLimits.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/GameMessages.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "server/GMCommands.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using Consts = GameNetworkingConsts;
using engine::ConnectionId;

static const engine::Register<DefaultServerGameMessageHandlers, DefaultServerChatHandlers> registered;

static engine::NetworkLink& Server(const Component& part) {
  return part.gameObject->GetComponent<engine::NetworkManager>()->server;
}

// The connections of all players in the game, without those that haven't authenticated.
static std::vector<ConnectionId> Players(const Component& part) {
  std::vector<ConnectionId> all;
  for (const engine::NetworkPlayer* player : part.gameObject->GetComponent<engine::WorldNetworkManager>()->Players())
    all.push_back(player->connection);
  return all;
}

// ---------------------------------------------------------------- notices

void DefaultServerGameMessageHandlers::SendTo(std::span<const ConnectionId> to, const engine::MessageType& type,
                                              const engine::PayloadWriter& write) {
  Server(*this).Send(to, type, write);
}
void DefaultServerGameMessageHandlers::SendGameMessage(ConnectionId connection, UITextKeys message) {
  Send(connection, Consts::GAME_MESSAGE, {message});
}
void DefaultServerGameMessageHandlers::NotifyRewardExp(ConnectionId connection, int32_t exp) {
  if (exp > 0) Send(connection, Consts::NOTIFY_REWARD_EXP, {exp});
}
void DefaultServerGameMessageHandlers::NotifyRewardGold(ConnectionId connection, int32_t gold) {
  if (gold > 0) Send(connection, Consts::NOTIFY_REWARD_GOLD, {gold});
}
void DefaultServerGameMessageHandlers::NotifyRewardItem(ConnectionId connection, int32_t dataId, int16_t amount) {
  if (amount > 0) Send(connection, Consts::NOTIFY_REWARD_ITEM, {dataId, amount});
}
void DefaultServerGameMessageHandlers::NotifyRewardCurrency(ConnectionId connection, int32_t dataId, int32_t amount) {
  if (amount > 0) Send(connection, Consts::NOTIFY_REWARD_CURRENCY, {dataId, amount});
}

// ---------------------------------------------------------------- chat

void DefaultServerChatHandlers::Send(const std::vector<ConnectionId>& to, const ChatMessage& message) const {
  Server(*this).Send(to, Consts::CHAT, message);
}

void DefaultServerChatHandlers::OnChatMessage(const ChatMessage& message, BasePlayerCharacterEntity* sender) {
  if (message.channel == ChatChannel::Local) return OnLocalMessage(message, sender);
  if (!MayWrite(sender) || (message.sender.empty() && message.channel != ChatChannel::System)) return;
  ChatMessage line = message;
  const std::string whyUnheard = sender ? ChatError(line) : "";
  Deliver(line, sender);
  onSaid.Raise(line);
  if (!whyUnheard.empty()) Send({sender->ConnectionId()}, {.channel = ChatChannel::System, .message = whyUnheard});
}
void DefaultServerChatHandlers::Deliver(const ChatMessage& message, const BasePlayerCharacterEntity* sender) {
  constexpr size_t MAX_SHOUTS = 1000;  // more than players could read
  IServerPartyHandlers* parties = GameInstance::ServerPartyHandlers();
  IServerGuildHandlers* guilds = GameInstance::ServerGuildHandlers();
  switch (message.channel) {
    case ChatChannel::Global:
      if (shouts_.size() < MAX_SHOUTS) shouts_.push_back(message);
      return;
    case ChatChannel::System:
      return Send(Players(*this), message);
    case ChatChannel::Whisper:
      return OnWhisper(message, sender);
    case ChatChannel::Party:
      return SendToMembers(parties ? parties->TryGetParty(message.channelId) : nullptr, message);
    case ChatChannel::Guild:
      return SendToMembers(guilds ? guilds->TryGetGuild(message.channelId) : nullptr, message);
    default:
      return;
  }
}

void DefaultServerChatHandlers::Update() {
  constexpr int SHOUTS_A_STEP = 2;
  for (int i = 0; i < SHOUTS_A_STEP && !shouts_.empty(); ++i) {
    Send(Players(*this), shouts_.front());
    shouts_.pop_front();
  }
}

bool DefaultServerChatHandlers::MayWrite(const BasePlayerCharacterEntity* sender) const {
  if (!sender || TryAcquire(*sender, Limit::Chat)) return true;
  Send({sender->ConnectionId()}, {.channel = ChatChannel::System, .message = "You are writing too fast."});
  return false;
}

bool DefaultServerChatHandlers::CanSendSystemAnnounce(const BasePlayerCharacterEntity* sender) const {
  return sender && sender->userLevel > 0;
}

void DefaultServerChatHandlers::SendToMembers(const SocialGroupData* group, const ChatMessage& message) const {
  const IServerUserHandlers* users = GameInstance::ServerUserHandlers();
  if (!group || !users) return;
  std::vector<ConnectionId> members;
  for (const auto& [characterId, member] : group->members)
    if (const auto connection = users->TryGetConnectionId(characterId)) members.push_back(*connection);
  Send(members, message);
}

// What the server itself says in a player's name is always a command.
void DefaultServerChatHandlers::OnLocalMessage(const ChatMessage& message, BasePlayerCharacterEntity* sender) const {
  if (!sender && !message.sendByServer) return;
  BaseGMCommands* commands = GameInstance::Singleton()->gmCommands;
  std::string command;
  if (message.sendByServer ||
      (commands && commands->IsGMCommand(message.message, command) && commands->CanUseGMCommand(sender, command))) {
    const std::string reply = commands ? commands->HandleGMCommand(message.sender, sender, message.message) : "";
    if (sender && !reply.empty()) Send({sender->ConnectionId()}, {.channel = ChatChannel::System, .message = reply});
    return;
  }
  if (!MayWrite(sender)) return;
  std::vector<ConnectionId> near;
  if (const IServerUserHandlers* users = GameInstance::ServerUserHandlers()) {
    const Vector3 at = sender->transform->Position();
    for (const BasePlayerCharacterEntity* each : users->GetPlayerCharacters())
      if (each != sender &&
          engine::Distance(each->transform->Position(), at) <= GameInstance::Singleton()->localChatDistance)
        near.push_back(each->ConnectionId());
  }
  near.push_back(sender->ConnectionId());
  Send(near, message);
}

// The reason why a message can't be delivered, for its sender; empty when it can. Sets the receiver's full name in a
// whisper.
std::string DefaultServerChatHandlers::ChatError(ChatMessage& message) const {
  IServerPartyHandlers* parties = GameInstance::ServerPartyHandlers();
  IServerGuildHandlers* guilds = GameInstance::ServerGuildHandlers();
  if (message.channel == ChatChannel::Whisper && !FindReceiver(message)) return "Nobody of that name is playing.";
  if (message.channel == ChatChannel::Party && !(parties && parties->TryGetParty(message.channelId)))
    return "You are in no party.";
  if (message.channel == ChatChannel::Guild && !(guilds && guilds->TryGetGuild(message.channelId)))
    return "You are in no guild.";
  return {};
}

// As players type it: few write capitals.
static const BasePlayerCharacterEntity* FindByTypedName(const IServerUserHandlers& users, const std::string& typed) {
  if (const BasePlayerCharacterEntity* found = users.TryGetPlayerCharacterByName(typed)) return found;
  const std::string name = engine::FoldCase(typed);
  for (const BasePlayerCharacterEntity* each : users.GetPlayerCharacters())
    if (engine::FoldCase(each->CharacterName()) == name) return each;
  return nullptr;
}

// The window takes the first word for the name, though the next words may belong to it. The longest name that the line
// begins with is meant: a whisper to "Anna Lee" isn't for Anna.
bool DefaultServerChatHandlers::FindReceiver(ChatMessage& whisper) const {
  const IServerUserHandlers* users = GameInstance::ServerUserHandlers();
  const std::string typed = engine::FoldCase(whisper.receiver) + " ", line = typed + engine::FoldCase(whisper.message);
  std::string meant;
  const auto look = [&](const std::string& name) {
    const std::string known = engine::FoldCase(name) + " ";
    if (known.size() >= std::max(typed.size(), meant.size()) && line.starts_with(known)) meant = known;
  };
  if (users)
    for (const BasePlayerCharacterEntity* each : users->GetPlayerCharacters()) look(each->CharacterName());
  if (visitNamesElsewhere) visitNamesElsewhere(look);
  for (auto words = std::ranges::count(meant, ' ') - std::ranges::count(typed, ' '); words > 0; --words) {
    const size_t wordEnd = whisper.message.find(' ');
    whisper.receiver += " " + whisper.message.substr(0, wordEnd);
    whisper.message.erase(0, wordEnd + 1);
  }
  return !meant.empty();
}

// The writer sees the line too, whether or not the receiver is there.
void DefaultServerChatHandlers::OnWhisper(const ChatMessage& message, const BasePlayerCharacterEntity* sender) const {
  const IServerUserHandlers* users = GameInstance::ServerUserHandlers();
  if (!users) return;
  const BasePlayerCharacterEntity* writer = sender ? sender : users->TryGetPlayerCharacterByName(message.sender);
  const BasePlayerCharacterEntity* reader = FindByTypedName(*users, message.receiver);
  std::vector<ConnectionId> to;
  if (writer) to.push_back(writer->ConnectionId());
  if (reader && reader != writer && message.receiver != message.sender) to.push_back(reader->ConnectionId());
  Send(to, message);
}

}  // namespace Kalvora
