#include "world/objects/ItemDropEntity.h"

#include <algorithm>

#include "character/CharacterItem.h"
#include "combat/GameSpawnArea.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "core/PickOne.h"
#include "engine/physics/Collider.h"
#include "entities/OwnershipTransfer.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemDropTable.h"

namespace Kalvora {

static const engine::Register<ItemDropEntity> registered;

void ItemDropEntity::Describe(ClassBuilder<ItemDropEntity>& drop) {
  drop.Fields<&ItemDropEntity::modelContainer, &ItemDropEntity::destroyDelay, &ItemDropEntity::destroyRespawnDelay,
              &ItemDropEntity::onItemDropDestroy, &ItemDropEntity::maxDropItems, &ItemDropEntity::randomItems,
              &ItemDropEntity::itemDropTable>()
      .Receives<&ItemDropEntity::AllOnItemDropDestroy, &ItemDropEntity::AllMoveTo>(engine::To::All,
                                                                                   engine::From::Server);
}

void ItemDropData::Serialize(ByteWriter& writer) const {
  writer.Write(putOnPlaceholder);
  writer.WritePackedInt(dataId);
  writer.WritePackedShort(level);
  writer.WritePackedShort(amount);
}
void ItemDropData::Deserialize(ByteReader& reader) {
  putOnPlaceholder = reader.Read<bool>();
  dataId = reader.ReadPackedInt();
  level = reader.ReadPackedShort();
  amount = reader.ReadPackedShort();
}

// ---------------------------------------------------------------- put there

ItemDropEntity* ItemDropEntity::DropItem(const BaseGameEntity& dropper, CharacterItemPtr item,
                                         const std::set<std::string>& looters) {
  const GameInstance& game = *GameInstance::Singleton();
  return DropItem(game.itemDropEntityPrefab, dropper, std::move(item), looters, game.itemAppearDuration);
}
ItemDropEntity* ItemDropEntity::DropItem(const Ref<ItemDropEntity>& prefab, const BaseGameEntity& dropper,
                                         CharacterItemPtr item, const std::set<std::string>& looters,
                                         float appearDuration) {
  ItemDropEntity* drop = DropItem(prefab, LootPlace::Beside(dropper), std::move(item), looters, appearDuration);
  if (drop) OnOwnershipTransfer().Raise(dropper, *drop);
  return drop;
}
ItemDropEntity* ItemDropEntity::DropItem(const Ref<ItemDropEntity>& prefab, const LootPlace& place,
                                         CharacterItemPtr item, const std::set<std::string>& looters,
                                         float appearDuration) {
  engine::NetworkObject* made = prefab ? MakeLoot(*prefab, place) : nullptr;
  auto* drop = made ? made->gameObject->GetComponent<ItemDropEntity>() : nullptr;
  if (!drop) return nullptr;
  drop->putOnPlaceholder_ = true;
  drop->dropItems_ = {std::move(item)};
  drop->lock_ = LootLock(looters);
  drop->appearDuration_ = appearDuration;
  return made->Manager()->Spawn(*made) ? drop : nullptr;
}

bool ItemDropEntity::Add(const BaseGameEntity& dropper, const CharacterItem& more) {
  if (life_.HasEnded() || dropItems_.size() != 1) return false;
  CharacterItem& lying = *dropItems_[0];
  if (lying.dataId != more.dataId || lying.level != more.level || lying.amount + more.amount > lying.GetMaxStack())
    return false;
  lying.amount = static_cast<int16_t>(lying.amount + more.amount);
  LieThere();
  OnOwnershipTransfer().Raise(dropper, *this);
  return true;
}

// ---------------------------------------------------------------- made and filled

void ItemDropEntity::EntityAwake() {
  BaseGameEntity::EntityAwake();
  const GameInstance& game = *GameInstance::Singleton();
  gameObject->tag = game.itemDropTag;
  gameObject->layer = game.itemDropLayer;
}

void ItemDropEntity::OnSetup() {
  BaseGameEntity::OnSetup();
  itemDropData.onChange.Add(this, &ItemDropEntity::OnItemDropDataChange);
  life_.Begin();
  InitDropItems();
}

void ItemDropEntity::InitDropItems() {
  if (!IsServer()) return;
  if (!putOnPlaceholder_) DrawItems();
  if (dropItems_.empty() || !GameInstance::Items().Has(dropItems_[0]->dataId)) return NetworkDestroy(1);
  LieThere();
}
void ItemDropEntity::LieThere() {
  const CharacterItem& shown = *dropItems_[0];
  itemDropData.Set({putOnPlaceholder_, shown.dataId, shown.level, shown.amount});
  if (putOnPlaceholder_) NetworkDestroy(appearDuration_);
}

void ItemDropEntity::DrawItems() {
  dropItems_.clear();
  lock_ = {};
  const std::vector<ItemDrop>& items = CacheRandomItems();
  if (items.empty()) return;
  engine::Random& random = engine::App::Current().random;
  const auto draw = [&](bool isCertain) {
    const ItemDrop& drawn = PickOne(items);
    if (!isCertain && random.Value() > drawn.dropRate) return;
    const int32_t min = std::max<int32_t>(drawn.minAmount, 1);
    dropItems_.push_back(
        CharacterItem::Create(*drawn.item, 1, static_cast<int16_t>(random.Range(min, drawn.maxAmount))));
  };
  for (auto left = std::min<ptrdiff_t>(std::ssize(items), maxDropItems); left > 0; --left) draw(false);
  if (dropItems_.empty()) draw(true);
}

const std::vector<ItemDrop>& ItemDropEntity::CacheRandomItems() const {
  if (cacheRandomItems_) return *cacheRandomItems_;
  cacheRandomItems_.emplace();
  const auto add = [&](const std::vector<ItemDrop>& items) {
    std::ranges::copy_if(items, std::back_inserter(*cacheRandomItems_),
                         [](const ItemDrop& drop) { return drop.item != nullptr; });
  };
  add(randomItems);
  if (itemDropTable) add(itemDropTable->randomItems);
  return *cacheRandomItems_;
}

void ItemDropEntity::PrepareRelatesData() {
  BaseGameEntity::PrepareRelatesData();
  GameInstance::AddItems(CacheRandomItems());
}

// ---------------------------------------------------------------- taken

void ItemDropEntity::PickedUp() {
  if (!IsServer() || !life_.End()) return;
  Call<&ItemDropEntity::AllOnItemDropDestroy>();
  life_.Replace(destroyDelay, destroyRespawnDelay);
}

void ItemDropEntity::MakeWayForBuildings() { life_.MakeWayForBuildings(); }
void ItemDropEntity::MoveTo(const Vector3& position) { Call<&ItemDropEntity::AllMoveTo>(position); }

// ---------------------------------------------------------------- how it is seen

static BaseItem* ShownItem(const ItemDropData& data) {
  return data.putOnPlaceholder ? GameInstance::Items().Get(data.dataId) : nullptr;
}

std::string ItemDropEntity::EntityTitle() const {
  const BaseItem* item = ShownItem(itemDropData.Get());
  return item ? item->BaseGameData::Title() : BaseGameEntity::EntityTitle();  // names are shown without colours
}

void ItemDropEntity::OnItemDropDataChange(bool /*isInitial*/, const ItemDropData& data) {
  if (!IsClient()) return;
  if (dropModel_) engine::Destroy(*dropModel_);
  const BaseItem* item = ShownItem(data);
  if (!item || !item->dropModel) return;
  dropModel_ = &engine::Instantiate(
      *item->dropModel,
      {.parent = modelContainer ? modelContainer.Get() : gameObject, .worldPose = false, .active = true});
  for (engine::Collider* collider : dropModel_->GetComponentsInChildren<engine::Collider>()) engine::Destroy(*collider);
  dropModel_->transform.SetLocalPosition({});
  GenericUtils::SetLayerRecursively(*dropModel_, gameObject->layer, true);
}

}  // namespace Kalvora
