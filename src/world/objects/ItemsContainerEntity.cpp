/*
 * Makes loot containers on the server, names each after whoever dropped it, and ends it when it is
 * emptied or its time is up. DropItems writes the contents, the lock, the lifetime and the owner
 * before it spawns the object, and OnSetup turns that lifetime into a timed removal. PickedUp can
 * end the container sooner, while EntityTitle builds the shown name from the two synced owner
 * fields.
 */
#include "world/objects/ItemsContainerEntity.h"

#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "entities/OwnershipTransfer.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

static const engine::Register<ItemsContainerEntity> registered;

void ItemsContainerEntity::Describe(ClassBuilder<ItemsContainerEntity>& container) {
  container
      .Fields<&ItemsContainerEntity::destroyDelay, &ItemsContainerEntity::formatKeyCorpseTitle,
              &ItemsContainerEntity::onItemsContainerDestroy>()
      .Receives<&ItemsContainerEntity::AllOnItemsContainerDestroy>(engine::To::All, engine::From::Server);
}

ItemsContainerEntity* ItemsContainerEntity::DropItems(const Ref<ItemsContainerEntity>& prefab,
                                                      const BaseGameEntity& dropper,
                                                      const std::vector<CharacterItemPtr>& dropItems,
                                                      const std::set<std::string>& looters, float appearDuration,
                                                      bool randomPosition, bool randomRotation) {
  return DropItems(prefab, &dropper, LootPlace::Beside(dropper, randomPosition, randomRotation), dropItems, looters,
                   appearDuration);
}
ItemsContainerEntity* ItemsContainerEntity::DropItems(const Ref<ItemsContainerEntity>& prefab,
                                                      const BaseGameEntity* dropper, const LootPlace& place,
                                                      const std::vector<CharacterItemPtr>& dropItems,
                                                      const std::set<std::string>& looters, float appearDuration) {
  engine::NetworkObject* made = prefab ? MakeLoot(*prefab, place) : nullptr;
  auto* container = made ? made->gameObject->GetComponent<ItemsContainerEntity>() : nullptr;
  if (!container) return nullptr;
  for (const CharacterItemPtr& item : dropItems) container->items.Add(item);
  container->lock_ = LootLock(looters);
  container->appearDuration_ = appearDuration;
  // At most one owner field is set. A dropper with a synced title "Ann" fills dropperTitle; one
  // without a title leaves only its entity id, which EntityTitle looks up among the monsters.
  // Without a dropper both stay unset.
  if (dropper && dropper->syncTitle.Get().empty()) container->dropperEntityId.Set(dropper->EntityId());
  else if (dropper) container->dropperTitle.Set(dropper->syncTitle.Get());
  if (!made->Manager()->Spawn(*made)) return nullptr;
  if (dropper) OnOwnershipTransfer().Raise(*dropper, *container);
  return container;
}

void ItemsContainerEntity::OnSetup() {
  BaseGameEntity::OnSetup();
  NetworkDestroy(appearDuration_);
}

void ItemsContainerEntity::PickedUp() {
  // The exchange comes last, so the flag is set only on the server and only once nothing is left.
  // A second call stops here, and the message and the removal happen once.
  if (!IsServer() || !items.Empty() || std::exchange(isDestroyed_, true)) return;
  Call<&ItemsContainerEntity::AllOnItemsContainerDestroy>();
  NetworkDestroy(destroyDelay);
}

std::string ItemsContainerEntity::EntityTitle() const {
  if (!dropperTitle.Get().empty()) return engine::Format(formatKeyCorpseTitle.ToFormat(), dropperTitle.Get());
  // When the id matches no monster, the container goes by its plain base title.
  const auto monster = GameInstance::MonsterCharacterEntities().Get(dropperEntityId.Get());
  return monster ? engine::Format(formatKeyCorpseTitle.ToFormat(), monster->EntityTitle())
                 : BaseGameEntity::EntityTitle();
}

}  // namespace Kalvora
