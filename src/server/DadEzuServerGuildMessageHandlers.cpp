#include "server/DadEzuServerGuildMessageHandlers.h"

#include "engine/base/NameRules.h"
#include "engine/object/App.h"
#include "net/server/ServerStorages.h"
#include "net/social/SocialSystemSetting.h"

namespace Kalvora {

static const engine::Register<DadEzuServerGuildMessageHandlers> registered;

int32_t& DadEzuServerGuildMessageHandlers::Id() {
  struct LastGuildId {
    int32_t id = 0;
  };
  return engine::App::Current().Shared<LastGuildId>().id;
}

// A guild's number leads to what it has stored, also when the guild is no more.
engine::Task<int32_t> DadEzuServerGuildMessageHandlers::SaveNew(GuildData founded, Ref<Player> leader,
                                                                UITextKeys& refusal) {
  IServerGuildHandlers& guilds = *GameInstance::ServerGuildHandlers();
  for (const GuildData* other : guilds.GetGuilds())
    if (engine::AreConfusable(other->guildName, founded.guildName)) {
      refusal = UITextKeys::UI_ERROR_GUILD_NAME_EXISTED;
      co_return 0;
    }
  GameInstance::Singleton()->socialSystemSetting->DecreaseCreateGuildResource(*leader);
  IServerStorageHandlers* storages = GameInstance::ServerStorageHandlers();
  do ++Id();
  while (guilds.TryGetGuild(Id()) ||
         (storages && storages->GetAllStorageItems().Has({StorageType::Guild, engine::Str(Id())})));
  co_return Id();
}

}  // namespace Kalvora
