// An item on the ground. Either it was dropped, by a character or a death: then it shows the item, may be reserved for
// some players, and disappears after a while. Or it belongs to the map: then its items are random, and it respawns.
#pragma once

#include "combat/SpawnOrigin.h"
#include "core/Amounts.h"
#include "world/objects/Loot.h"

namespace Kalvora {

class ItemDropTable;

// The replicated part.
struct ItemDropData {
  bool putOnPlaceholder = false;
  int32_t dataId = 0;
  int16_t level = 0;
  int16_t amount = 0;
  bool operator==(const ItemDropData&) const = default;
  void Serialize(ByteWriter& writer) const;
  void Deserialize(ByteReader& reader);
};

class ItemDropEntity : public Described<ItemDropEntity, BaseGameEntity> {
 public:
  static void Describe(ClassBuilder<ItemDropEntity>& drop);

  // ---- set by the designer
  Ref<GameObject> modelContainer;  // where its item is shown; not set: itself
  float destroyDelay = 0;          // seconds it stays after it was taken
  float destroyRespawnDelay = 5;   // and until there is another one
  Event<> onItemDropDestroy;       // taken; on every client
  uint8_t maxDropItems = 5;        // draws of
  std::vector<ItemDrop> randomItems;
  ItemDropTable* itemDropTable = nullptr;  // and what others have too

  // Server: drops an item beside a character, or at a place. Only the looters may take it at once; without any, all
  // players.
  static ItemDropEntity* DropItem(const BaseGameEntity& dropper, CharacterItemPtr item,
                                  const std::set<std::string>& looters);
  static ItemDropEntity* DropItem(const Ref<ItemDropEntity>& prefab, const BaseGameEntity& dropper,
                                  CharacterItemPtr item, const std::set<std::string>& looters, float appearDuration);
  static ItemDropEntity* DropItem(const Ref<ItemDropEntity>& prefab, const LootPlace& place, CharacterItemPtr item,
                                  const std::set<std::string>& looters, float appearDuration);

  // Server: puts more of the same onto it, and it lies as long as if it were new. False: it has been taken, or so much
  // wouldn't fit into one place of a bag.
  bool Add(const BaseGameEntity& dropper, const CharacterItem& more);

  std::string EntityTitle() const override;
  void PrepareRelatesData() override;
  const std::vector<ItemDrop>& CacheRandomItems() const;

  // ---- on the server
  bool PutOnPlaceholder() const { return putOnPlaceholder_; }
  const std::vector<CharacterItemPtr>& DropItems() const { return dropItems_; }
  const std::set<std::string>& Looters() const { return lock_.looters; }
  bool IsAbleToLoot(const BaseCharacterEntity& character) const {
    return !life_.HasEnded() && lock_.IsOpenTo(character);
  }
  void PickedUp();             // it was taken completely
  void MakeWayForBuildings();  // when its scene has loaded
  void MoveTo(const Vector3& position);
  virtual void SetSpawnArea(SpawnOrigin<ItemDropEntity> origin) { life_.origin = std::move(origin); }

  engine::SyncField<ItemDropData> itemDropData{*this, {.delivery = engine::Delivery::ReliableOrdered}};

 protected:
  bool NeedsFrames() const override { return HasParts(); }
  void EntityAwake() override;
  void OnSetup() override;
  virtual void InitDropItems();
  virtual void AllOnItemDropDestroy() { onItemDropDestroy.Raise(); }
  void AllMoveTo(Vector3 position) { transform->SetPosition(position); }
  virtual void OnItemDropDataChange(bool isInitial, const ItemDropData& data);

 private:
  void DrawItems();
  void LieThere();  // for all to see, for a while if it was put there

  bool putOnPlaceholder_ = false;
  std::vector<CharacterItemPtr> dropItems_;
  LootLock lock_;
  float appearDuration_ = 0;                      // seconds
  Respawning<ItemDropEntity> life_{*this, true};  // rooted
  Ref<GameObject> dropModel_;                     // what its item looks like
  mutable std::optional<std::vector<ItemDrop>> cacheRandomItems_;
};

}  // namespace Kalvora
