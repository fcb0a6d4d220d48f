// A corpse or a bag, with items to be taken one by one. It disappears when it is empty, or after a while.
#pragma once

#include "character/SyncLists.h"
#include "core/localisation/LanguageManager.h"
#include "world/objects/Loot.h"

namespace Kalvora {

class ItemsContainerEntity : public Described<ItemsContainerEntity, BaseGameEntity> {
 public:
  static void Describe(ClassBuilder<ItemsContainerEntity>& container);

  // ---- set by the designer
  float destroyDelay = 0;                                                          // seconds it stays when it is empty
  UILocaleKeySetting formatKeyCorpseTitle = UIFormatKeys::UI_FORMAT_CORPSE_TITLE;  // {0}: the owner's name
  Event<> onItemsContainerDestroy;                                                 // emptied; on every client

  // Server: drops one beside a character, or at a place. Only the looters may take from it at once; without any, all
  // players.
  static ItemsContainerEntity* DropItems(const Ref<ItemsContainerEntity>& prefab, const BaseGameEntity& dropper,
                                         const std::vector<CharacterItemPtr>& dropItems,
                                         const std::set<std::string>& looters, float appearDuration,
                                         bool randomPosition = false, bool randomRotation = false);
  static ItemsContainerEntity* DropItems(const Ref<ItemsContainerEntity>& prefab, const BaseGameEntity* dropper,
                                         const LootPlace& place, const std::vector<CharacterItemPtr>& dropItems,
                                         const std::set<std::string>& looters, float appearDuration);

  std::string EntityTitle() const override;

  // ---- on the server
  const std::set<std::string>& Looters() const { return lock_.looters; }
  bool IsAbleToLoot(const BaseCharacterEntity& character) const { return !isDestroyed_ && lock_.IsOpenTo(character); }
  void PickedUp();  // something was taken; it goes when it is empty

  engine::SyncField<std::string> dropperTitle{*this};  // a player's name ...
  engine::SyncField<int32_t> dropperEntityId{*this};   // ... or which monster it was
  SyncListCharacterItem items{*this};

 protected:
  bool NeedsFrames() const override { return HasParts(); }
  void OnSetup() override;
  virtual void AllOnItemsContainerDestroy() { onItemsContainerDestroy.Raise(); }

 private:
  LootLock lock_;
  bool isDestroyed_ = false;
  float appearDuration_ = 0;  // seconds
};

}  // namespace Kalvora
