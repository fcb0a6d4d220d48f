#include "net/client/ClientInventoryHandlersExtensions.h"

#include "character/CharacterRecords.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/ItemExtension.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/InventoryMessages.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// The left hand takes shields and what is made for it, and the second of two blades.
static bool IsForLeftHand(const IWeaponItem& weapon, const IPlayerCharacterData& character) {
  using enum WeaponItemEquipType;
  const WeaponItemEquipType type = ItemExtension::GetEquipType(&weapon);
  if (type != DualWieldable) return type == OffHandOnly;
  const CharacterItemPtr rightHand = character.EquipWeapons()->rightHand;
  const IWeaponItem* held = rightHand ? rightHand->GetWeaponItem() : nullptr;
  return held && ItemExtension::GetEquipType(held) == DualWieldable;
}

// The first free slot; when all are taken, the last.
static uint8_t SlotFor(const IArmorItem& armor, const IPlayerCharacterData& character) {
  const auto isTaken = [&](uint8_t slot) {
    return std::ranges::any_of(character.EquipItems(), [&](const CharacterItemPtr& worn) {
      const IArmorItem* other = worn->GetArmorItem();
      return other && other->ArmorType() == armor.ArmorType() && worn->equipSlotIndex == slot;
    });
  };
  const uint8_t slots = armor.ArmorType()->equippableSlots;
  for (uint8_t slot = 0; slot < slots; ++slot)
    if (!isTaken(slot)) return slot;
  return static_cast<uint8_t>(slots - 1);
}

// The server sees the end of a blow a little later than the player, and refuses without a reason until then.
template <auto REQUEST, class Asked, class Answered>
static engine::Task<Wishes::Answer> Ask(const RequestSender<REQUEST, engine::Request<Asked, Answered>>& request,
                                        Asked asked, engine::ResponseCallback<Answered> callback) {
  const engine::Answer<Answered> answer = co_await request.Ask(asked);
  if (answer.code == engine::AckCode::Error && answer.response.message == UITextKeys::NONE)
    co_return Wishes::Answer::Busy;
  if (callback) callback(answer.data, answer.code, answer.response);
  else ClientRequests::ShowAnswer(answer.code, UITextKeys::NONE, false);
  co_return answer.code == engine::AckCode::Success ? Wishes::Answer::Fulfilled : Wishes::Answer::Refused;
}
// choose: where a thing goes, decided when its turn comes: by then the hands may hold what was clicked before it.
template <auto REQUEST, class Asked, class Answered>
static void AskWhenFree(const RequestSender<REQUEST, engine::Request<Asked, Answered>>& request,
                        std::type_identity_t<Asked> asked,
                        std::type_identity_t<engine::ResponseCallback<Answered>> callback,
                        std::function<void(std::type_identity_t<Asked>&)> choose = {}) {
  BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  if (!hero || hero->IsDead()) {  // refused there
    if (choose) choose(asked);
    return (void)request(asked, std::move(callback));
  }
  int16_t Asked::* place = nullptr;
  const CharacterItemList* list = &hero->NonEquipItems();
  if constexpr (std::same_as<Asked, RequestUnEquipArmorMessage>) place = &Asked::equipIndex, list = &hero->EquipItems();
  else if constexpr (std::same_as<Asked, RequestEquipArmorMessage> || std::same_as<Asked, RequestEquipWeaponMessage>)
    place = &Asked::nonEquipIndex;
  hero->wishes.Add(
      place ? Wishes::Thing(*hero, *list, asked.*place) : Wishes::Thing(),
      [&request, asked, place, callback, choose = std::move(choose)](int16_t now) mutable {
        if (place) asked.*place = now;
        if (choose) choose(asked);
        return Ask(request, asked, callback);
      },
      [callback] { callback({}, engine::AckCode::Error, {}); });
}

void ClientInventoryHandlersExtensions::RequestEquipItem(IClientInventoryHandlers& handlers,
                                                         const IPlayerCharacterData& character, int16_t nonEquipIndex,
                                                         Callback<ResponseEquipArmorMessage> responseEquipArmor,
                                                         Callback<ResponseEquipWeaponMessage> responseEquipWeapon) {
  if (nonEquipIndex < 0 || nonEquipIndex >= character.NonEquipItems().Count()) return;
  const CharacterItem& item = *character.NonEquipItems()[nonEquipIndex];
  const IWeaponItem* weapon = item.GetWeaponItem();
  if (weapon || item.GetShieldItem())
    AskWhenFree(handlers.RequestEquipWeapon, {.nonEquipIndex = nonEquipIndex}, std::move(responseEquipWeapon),
                [&character, weapon](RequestEquipWeaponMessage& asked) {
                  asked.equipWeaponSet = character.EquipWeaponSet();
                  asked.isLeftHand = !weapon || IsForLeftHand(*weapon, character);
                });
  else if (const IArmorItem* armor = item.GetArmorItem(); armor && armor->ArmorType())
    AskWhenFree(
        handlers.RequestEquipArmor, {.nonEquipIndex = nonEquipIndex}, std::move(responseEquipArmor),
        [&character, armor](RequestEquipArmorMessage& asked) { asked.equipSlotIndex = SlotFor(*armor, character); });
}

void ClientInventoryHandlersExtensions::RequestEquipItem(IClientInventoryHandlers& handlers, int16_t nonEquipIndex,
                                                         InventoryType inventoryType, uint8_t equipSlotIndex,
                                                         Callback<ResponseEquipArmorMessage> responseEquipArmor,
                                                         Callback<ResponseEquipWeaponMessage> responseEquipWeapon) {
  const bool isLeftHand = inventoryType == InventoryType::EquipWeaponLeft;
  if (isLeftHand || inventoryType == InventoryType::EquipWeaponRight)
    AskWhenFree(handlers.RequestEquipWeapon,
                {.nonEquipIndex = nonEquipIndex, .equipWeaponSet = equipSlotIndex, .isLeftHand = isLeftHand},
                std::move(responseEquipWeapon));
  else if (inventoryType == InventoryType::EquipItems)
    AskWhenFree(handlers.RequestEquipArmor, {.nonEquipIndex = nonEquipIndex, .equipSlotIndex = equipSlotIndex},
                std::move(responseEquipArmor));
}

void ClientInventoryHandlersExtensions::RequestUnEquipItem(
    IClientInventoryHandlers& handlers, InventoryType inventoryType, int16_t equipItemIndex, uint8_t equipWeaponSet,
    int16_t nonEquipIndex, Callback<ResponseUnEquipArmorMessage> responseUnEquipArmor,
    Callback<ResponseUnEquipWeaponMessage> responseUnEquipWeapon) {
  const bool isLeftHand = inventoryType == InventoryType::EquipWeaponLeft;
  if (isLeftHand || inventoryType == InventoryType::EquipWeaponRight)
    AskWhenFree(handlers.RequestUnEquipWeapon,
                {.equipWeaponSet = equipWeaponSet, .isLeftHand = isLeftHand, .nonEquipIndex = nonEquipIndex},
                std::move(responseUnEquipWeapon));
  else if (inventoryType == InventoryType::EquipItems)
    AskWhenFree(handlers.RequestUnEquipArmor, {.equipIndex = equipItemIndex, .nonEquipIndex = nonEquipIndex},
                std::move(responseUnEquipArmor));
}

void ClientInventoryHandlersExtensions::RequestSwitchEquipWeaponSet(
    IClientInventoryHandlers& handlers, uint8_t equipWeaponSet,
    Callback<ResponseSwitchEquipWeaponSetMessage> responseSwitchEquipWeaponSet) {
  AskWhenFree(handlers.RequestSwitchEquipWeaponSet, {.equipWeaponSet = equipWeaponSet},
              std::move(responseSwitchEquipWeaponSet));
}

}  // namespace Kalvora
