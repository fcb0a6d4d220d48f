#include "presentation/models/CacheAnimations.h"

#include "engine/object/App.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"

namespace Kalvora {

int32_t ICacheAnimations::DataIdOf(const WeaponType& weaponType) { return weaponType.DataId(); }
int32_t ICacheAnimations::DataIdOf(const BaseSkill& skill) { return skill.DataId(); }

CacheAnimationsManager::Caches& CacheAnimationsManager::CacheAnims() {
  struct CachedAnimationsOfModels {
    Caches byModelId;
  };
  return engine::App::Current().Shared<CachedAnimationsOfModels>().byModelId;
}

}  // namespace Kalvora
