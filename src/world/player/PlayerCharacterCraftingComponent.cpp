#include "world/player/PlayerCharacterCraftingComponent.h"

#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<PlayerCharacterCraftingComponent> registered;

void PlayerCharacterCraftingComponent::Describe(ClassBuilder<PlayerCharacterCraftingComponent>& crafting) {
  crafting.Fields<&PlayerCharacterCraftingComponent::maxQueueSize>();
}

bool PlayerCharacterCraftingComponent::CanCraft() const { return !Entity()->IsDead(); }

void PlayerCharacterCraftingComponent::EntityUpdate() {
  if (IsServer()) CraftingQueueSourceExtension::UpdateQueue(*this);
}

}  // namespace Kalvora
