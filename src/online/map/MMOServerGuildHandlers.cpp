#include "online/map/MMOServerGuildHandlers.h"

#include "core/GenericUtils.h"
#include "online/map/MMOServerGuildMessageHandlers.h"
#include "server/ServerGuildHandlersExtensions.h"

namespace Kalvora::MMO {

static const engine::Register<MMOServerGuildHandlers> registered;

void MMOServerGuildHandlers::ClearGuild() {
  DefaultServerGuildHandlers::ClearGuild();
  earned_.Clear();
}

void MMOServerGuildHandlers::IncreaseGuildExp(IPlayerCharacterData& member, int32_t exp) {
  if (exp <= 0 || !ServerGuildHandlersExtensions::CanIncreaseGuildExp(*this, member, exp).IsSuccess()) return;
  const bool isGathering = earned_.Has(member.GuildId());
  int32_t& earned = earned_[member.GuildId()];
  earned = GenericUtils::Increase(earned, exp);
  if (!isGathering) SaveExp(member.GuildId()).Forget();
}

engine::Task<> MMOServerGuildHandlers::SaveExp(int32_t guildId) {
  constexpr int64_t GATHERING_MS = 1000;
  co_await engine::Delay(GATHERING_MS, engine::Clock::Unscaled);
  const int32_t earned = earned_.Get(guildId);
  if (!earned_.Remove(guildId)) co_return;
  MapPersistence& persistence = gameObject->GetComponent<MapNetworkManager>()->Persistence();
  const auto saved = co_await persistence.Ask(Ref<BasePlayerCharacterEntity>(),
                                              DatabaseRequestTypes::RequestIncreaseGuildExp, {guildId, earned});
  if (saved.code == engine::AckCode::Success)
    gameObject->GetComponent<MMOServerGuildMessageHandlers>()->TellGrowth(saved.response.GuildData);
}

}  // namespace Kalvora::MMO
