#include "presentation/models/GameEntityModel.h"

#include "core/GameInstance.h"

namespace Kalvora {

static const engine::Register<GameEntityModel> registered;

void GameEntityModel::Describe(ClassBuilder<GameEntityModel>& model) {
  model.Fields<&GameEntityModel::id, &GameEntityModel::isIdAssigned>();
}

int32_t GameEntityModel::Id() const { return isIdAssigned ? id : gameObject->InstanceId(); }
void GameEntityModel::AssignId() {
  id = ++GameInstance::Tables().generatingModelId;
  isIdAssigned = true;
}

}  // namespace Kalvora
