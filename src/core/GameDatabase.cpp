#include "core/GameDatabase.h"

#include "combat/BaseMonsterCharacterEntity.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/GuildSkill.h"
#include "gamedata/Harvestable.h"
#include "gamedata/ItemCraft.h"
#include "gamedata/MapInfo.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/Quest.h"
#include "gamedata/StatusEffect.h"
#include "world/BasePlayerCharacterEntity.h"
#include "world/VehicleEntity.h"

namespace Kalvora {

static const engine::Register<GameDatabase, ResourcesFolderGameDatabase> registered;

void GameDatabase::Describe(ClassBuilder<GameDatabase>& database) {
  database.Fields<
      &GameDatabase::playerCharacterEntities, &GameDatabase::monsterCharacterEntities, &GameDatabase::vehicleEntities,
      &GameDatabase::attributes, &GameDatabase::currencies, &GameDatabase::damageElements, &GameDatabase::items,
      &GameDatabase::itemCraftFormulas, &GameDatabase::armorTypes, &GameDatabase::weaponTypes, &GameDatabase::ammoTypes,
      &GameDatabase::skills, &GameDatabase::guildSkills, &GameDatabase::guildIcons, &GameDatabase::statusEffects,
      &GameDatabase::playerCharacters, &GameDatabase::monsterCharacters, &GameDatabase::harvestables,
      &GameDatabase::mapInfos, &GameDatabase::quests, &GameDatabase::factions>();
}

void BaseGameDatabase::LoadData(GameInstance& gameInstance) { Unbuilt(); }
engine::Task<> BaseGameDatabase::LoadThenTell(Ref<GameInstance> gameInstance) { return Unbuilt(); }
void GameDatabase::LoadReferredData() { Unbuilt(); }
engine::Task<> GameDatabase::LoadDataImplement(Ref<GameInstance> gameInstance) { return Unbuilt(); }
engine::Task<> ResourcesFolderGameDatabase::LoadDataImplement(Ref<GameInstance> gameInstance) { return Unbuilt(); }

}  // namespace Kalvora
