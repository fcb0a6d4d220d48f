#include "server/DefaultServerCharacterMessageHandlers.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "inventory/PlayerProgress.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/CharacterMessages.h"
#include "net/server/ServerUsers.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<DefaultServerCharacterMessageHandlers> registered;

using Player = BasePlayerCharacterEntity;

static bool IncreaseAttributeAmount(Player& player, const RequestIncreaseAttributeAmountMessage& asked,
                                    ResponseMessage& answer) {
  if (!PlayerCharacterDataExtension::AddAttribute(player, answer.message, asked.dataId)) return false;
  player.SetStatPoint(player.StatPoint() - 1);
  return true;
}

static bool IncreaseSkillLevel(Player& player, const RequestIncreaseSkillLevelMessage& asked, ResponseMessage& answer) {
  if (!PlayerCharacterDataExtension::AddSkill(player, answer.message, asked.dataId)) return false;
  player.SetSkillPoint(player.SkillPoint() - 1);
  return true;
}

static bool Respawn(Player& player, const RequestRespawnMessage& asked, ResponseMessage& answer) {
  if (!player.IsDead()) {
    answer.message = UITextKeys::UI_ERROR_NOT_DEAD;
    return false;
  }
  GameInstance::ServerCharacterHandlers()->Respawn(asked.option, player);
  return true;
}

static bool Ping(Player&, const engine::EmptyMessage&, engine::EmptyMessage&) { return true; }

void DefaultServerCharacterMessageHandlers::RegisterRequests(engine::NetworkLink& server) {
  using Consts = GameNetworkingConsts;
  Answer(server, Consts::INCREASE_ATTRIBUTE_AMOUNT, IncreaseAttributeAmount);
  Answer(server, Consts::INCREASE_SKILL_LEVEL, IncreaseSkillLevel);
  Answer(server, Consts::RESPAWN, Respawn);
  Answer(server, Consts::PING, Ping);
}

}  // namespace Kalvora
