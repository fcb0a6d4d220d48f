#include "world/buildings/CampFireEntity.h"

#include "character/CharacterItem.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"
#include "net/server/ServerStorages.h"
#include "world/objects/ItemDropEntity.h"

namespace Kalvora {

static const engine::Register<CampFireEntity> registered;

void ConvertItem::Describe(ClassBuilder<ConvertItem>& convert) {
  convert
      .Fields<&ConvertItem::item, &ConvertItem::isFuel, &ConvertItem::convertInterval, &ConvertItem::convertedItem>();
}
void CampFireEntity::Describe(ClassBuilder<CampFireEntity>& building) {
  building.Fields<&CampFireEntity::convertItems, &CampFireEntity::onInitialTurnOn, &CampFireEntity::onInitialTurnOff,
                  &CampFireEntity::onTurnOn, &CampFireEntity::onTurnOff>();
}

void CampFireEntity::PrepareRelatesData() {
  StorageEntity::PrepareRelatesData();
  for (const struct ConvertItem& convert : convertItems)
    GameInstance::AddItems({convert.item.item, convert.convertedItem.item});
}

static const CampFireEntity::ConvertMap& ByInput(std::optional<CampFireEntity::ConvertMap>& cache,
                                                 const std::vector<struct ConvertItem>& convertItems, bool fuelOnly) {
  if (!cache) {
    cache.emplace();
    for (const struct ConvertItem& convert : convertItems)
      if (convert.item.item && (convert.isFuel || !fuelOnly)) (*cache)[convert.item.item->DataId()] = convert;
  }
  return *cache;
}
const CampFireEntity::ConvertMap& CampFireEntity::CacheFuelItems() const {
  return ByInput(cacheFuelItems_, convertItems, true);
}
const CampFireEntity::ConvertMap& CampFireEntity::CacheConvertItems() const {
  return ByInput(cacheConvertItems_, convertItems, false);
}

// ---------------------------------------------------------------- on and off

void CampFireEntity::OnIsTurnOnChange(bool isInitial, const bool& on) {
  JoinFrames();
  if (isInitial) (on ? onInitialTurnOn : onInitialTurnOff).Raise();
  else (on ? onTurnOn : onTurnOff).Raise();
}

void CampFireEntity::TurnOn() {
  if (!CanTurnOn()) return;
  isTurnOn.Set(true);
  turnOnElapsed.Set(0);
}
void CampFireEntity::TurnOff() {
  isTurnOn.Set(false);
  turnOnElapsed.Set(0);
}

bool CampFireEntity::CanTurnOn() const {
  if (CacheFuelItems().Empty()) return true;
  IServerStorageHandlers* storages = GameInstance::ServerStorageHandlers();
  if (!storages) return false;
  OrderedMap<int32_t, int64_t> amounts;
  for (const CharacterItemPtr& item : storages->GetStorageEntityItems(this)) {
    const struct ConvertItem* fuel = IsEmptySlot(item) ? nullptr : CacheFuelItems().Find(item->dataId);
    if (fuel && (amounts[item->dataId] += item->amount) >= fuel->item.amount) return true;
  }
  return false;
}

std::string CampFireEntity::ExtraData() const { return engine::Str(IsTurnOn() ? 255 : 0, ":", TurnOnElapsed()); }
void CampFireEntity::SetExtraData(std::string data) {
  const std::vector<std::string> pieces = engine::Split(data, ':');
  if (pieces.size() != 2) return;
  if (const auto on = engine::ParseNumber<uint8_t>(pieces[0])) isTurnOn.Set(*on != 0);
  if (const auto elapsed = engine::ParseNumber<float>(pieces[1])) turnOnElapsed.Set(*elapsed);
}

// ---------------------------------------------------------------- burning

// So many conversions in a frame, for all fires of a map have begun in the same one. What is put off is done when its
// fire is looked at again.
static bool IsItsTurn() {
  constexpr int IN_A_FRAME = 100;
  struct RoastsOfAFrame {
    int64_t frame = -1;
    int count = 0;
  };
  auto& roasts = engine::App::Current().Shared<RoastsOfAFrame>();
  if (const int64_t frame = engine::App::Current().time.frameCount; roasts.frame != frame) roasts = {frame};
  return ++roasts.count <= IN_A_FRAME;
}

void CampFireEntity::EntityUpdate() {
  StorageEntity::EntityUpdate();
  if (!IsServer()) return;
  if (!IsTurnOn()) return convertRemainsDuration_.Clear();
  constexpr float LOOK = 0.2f;  // seconds between two looks at what is in it: one guest can light hundreds
  burnt_ += engine::App::Current().time.unscaledDeltaTime;
  if (burnt_ < LOOK) return;
  const float burnt = std::exchange(burnt_, 0.0f);
  if (IsDestroyed() || !CanTurnOn()) return TurnOff();

  turnOnElapsed.Set(TurnOnElapsed() + burnt);
  IServerStorageHandlers* storages = GameInstance::ServerStorageHandlers();
  if (!storages) return;
  // A kind in two slots is converted twice as fast.
  for (const CharacterItemPtr& item : storages->GetStorageEntityItems(this)) {
    const struct ConvertItem* convert = IsEmptySlot(item) ? nullptr : CacheConvertItems().Find(item->dataId);
    if (!convert) continue;
    convertRemainsDuration_.TryAdd(item->dataId, convert->convertInterval);
    float& remains = convertRemainsDuration_[item->dataId];
    remains -= burnt;
    if (remains > 0 || !IsItsTurn()) continue;
    remains += convert->convertInterval;
    ConvertItem(*convert).Forget();
  }
}

engine::Task<> CampFireEntity::ConvertItem(struct ConvertItem convertData) {
  const struct StorageId storageId = StorageId();
  const DecreaseStorageItemsResult taken = co_await GameInstance::ServerStorageHandlers()->DecreaseStorageItems(
      storageId, convertData.item.item->DataId(), convertData.item.amount);
  if (!taken.isSuccess || !convertData.convertedItem.item) co_return;
  const CharacterItemPtr made =
      CharacterItem::Create(*convertData.convertedItem.item, 1, convertData.convertedItem.amount);
  if (co_await GameInstance::ServerStorageHandlers()->IncreaseStorageItems(storageId, made)) co_return;
  // Into one pile: many full fires would cover the place with items.
  Ref<ItemDropEntity>& pile = beside_[made->dataId];
  if (!pile || !pile->Add(*this, *made)) pile = ItemDropEntity::DropItem(*this, made, {});
}

}  // namespace Kalvora
