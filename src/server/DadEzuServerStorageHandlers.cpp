#include "server/DadEzuServerStorageHandlers.h"

#include "core/GameSettings.h"
#include "core/Unbuilt.h"

namespace Kalvora {

static const engine::Register<DadEzuServerStorageHandlers> registered;

void DadEzuServerStorageHandlers::OpenStorage(ConnectionId connection, IPlayerCharacterData& character,
                                              const StorageId& storageId) {
  Unbuilt();
}
void DadEzuServerStorageHandlers::CloseStorage(ConnectionId connection) { Unbuilt(); }
std::optional<StorageId> DadEzuServerStorageHandlers::TryGetOpenedStorageId(ConnectionId connection) const {
  return {};
}
engine::Task<bool> DadEzuServerStorageHandlers::IncreaseStorageItems(StorageId storageId, CharacterItemPtr addingItem) {
  co_return false;
}
engine::Task<DecreaseStorageItemsResult> DadEzuServerStorageHandlers::DecreaseStorageItems(StorageId storageId,
                                                                                           int32_t dataId,
                                                                                           int16_t amount) {
  co_return DecreaseStorageItemsResult{};
}
bool DadEzuServerStorageHandlers::IsStorageEntityOpen(const StorageEntity* storage) const { return Unbuilt(); }
std::vector<CharacterItemPtr> DadEzuServerStorageHandlers::GetStorageEntityItems(const StorageEntity* storage) {
  return {};
}
Storage DadEzuServerStorageHandlers::GetStorage(const StorageId& storageId, uint32_t& objectId) const { return {}; }
bool DadEzuServerStorageHandlers::CanAccessStorage(const IPlayerCharacterData& character,
                                                   const StorageId& storageId) const {
  return Unbuilt();
}
void DadEzuServerStorageHandlers::NotifyStorageItemsUpdated(StorageType storageType,
                                                            const std::string& storageOwnerId) {
  Unbuilt();
}

}  // namespace Kalvora
