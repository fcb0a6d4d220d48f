#include "server/DadEzuServerStorageMessageHandlers.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/StorageMessages.h"
#include "net/server/ServerStorages.h"
#include "world/buildings/StorageEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<DadEzuServerStorageMessageHandlers> registered;

using engine::Task;
using Player = BasePlayerCharacterEntity;

static IServerStorageHandlers& Storages() { return *GameInstance::ServerStorageHandlers(); }

// A chest is opened where it stands, by its own request, which asks for the key; this one is for all other storages.
static bool OpenStorage(Player& player, const RequestOpenStorageMessage& asked, ResponseMessage& answer) {
  StorageId storageId;
  if (asked.storageType != StorageType::Player && asked.storageType != StorageType::Guild)
    answer.message = UITextKeys::UI_ERROR_CANNOT_ACCESS_STORAGE;
  else if (!ServerStorageHandlersExtensions::GetStorageId(player, asked.storageType, 0, storageId))
    answer.message = UITextKeys::UI_ERROR_STORAGE_NOT_FOUND;
  else Storages().OpenStorage(player.ConnectionId(), player, storageId);
  return answer.message == UITextKeys::NONE;
}

static bool CloseStorage(Player& player, const engine::EmptyMessage&, ResponseMessage&) {
  Storages().CloseStorage(player.ConnectionId());
  return true;
}

// Why a player may not move things in a storage; NONE when it is allowed. A chest has to be open, for its password is
// asked when it is opened, and the player still beside it. Other storages are shut while one is open: a guest's program
// saves its player's own storage, and would double or lose what is moved there from then on.
static UITextKeys StorageAccessError(const Player& player, const StorageId& storageId) {
  const bool isNamed = storageId.storageType == StorageType::Player || storageId.storageType == StorageType::Guild;
  const StorageEntity* chest = ServerStorageHandlersExtensions::FindStorageEntity(storageId);
  const std::optional<StorageId> open = Storages().TryGetOpenedStorageId(player.ConnectionId());
  if ((!isNamed && !chest) || !Storages().CanAccessStorage(player, storageId) ||
      (open ? *open != storageId : chest != nullptr))
    return UITextKeys::UI_ERROR_CANNOT_ACCESS_STORAGE;
  if (chest && !player.IsGameEntityInDistance(*chest, GameInstance::Singleton()->conversationDistance, true))
    return UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR;
  return UITextKeys::NONE;
}

template <class Asked>
static Task<bool> MoveItem(Ref<Player> player, const Asked& asked, ResponseMessage& answer) {
  answer.message = StorageAccessError(*player, {asked.storageType, asked.storageOwnerId});
  if (answer.message != UITextKeys::NONE) co_return false;
  co_return co_await Storages().MoveItem(player, asked, answer.message);
}

void DadEzuServerStorageMessageHandlers::RegisterRequests(engine::NetworkLink& server) {
  using Consts = GameNetworkingConsts;
  Answer(server, Consts::OPEN_STORAGE, OpenStorage);
  Answer(server, Consts::CLOSE_STORAGE, CloseStorage);
  Answer(server, Consts::MOVE_ITEM_TO_STORAGE, MoveItem<RequestMoveItemToStorageMessage>);
  Answer(server, Consts::MOVE_ITEM_FROM_STORAGE, MoveItem<RequestMoveItemFromStorageMessage>);
  Answer(server, Consts::SWAP_OR_MERGE_STORAGE_ITEM, MoveItem<RequestSwapOrMergeStorageItemMessage>);
}

}  // namespace Kalvora
