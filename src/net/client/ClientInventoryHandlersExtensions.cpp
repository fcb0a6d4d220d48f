#include "net/client/ClientInventoryHandlersExtensions.h"

#include "character/CharacterRecords.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/ItemExtension.h"
#include "inventory/ItemStacks.h"
#include "net/client/QueuedWeaponSwitch.h"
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

// The server knows a piece by its place alone, and when one goes on or comes off, those behind it move up. So each
// waits until the one before has left its list.
template <auto REQUEST, class Asked, class Answered>
static engine::Task<> ChangeArmor(engine::Task<> before, Ref<IClientInventoryHandlers> handlers,
                                  const RequestSender<REQUEST, engine::Request<Asked, Answered>>& request, Asked asked,
                                  engine::ResponseCallback<Answered> answered) {
  constexpr double MAX_WAIT = 1;  // seconds from the answer on
  constexpr bool IS_WORN = std::same_as<Asked, RequestUnEquipArmorMessage>;
  int16_t* place = nullptr;
  if constexpr (IS_WORN) place = &asked.equipIndex;
  else place = &asked.nonEquipIndex;
  const std::string id = QueuedWeaponSwitch::ItemAt(*place, IS_WORN);
  if (!before.IsDone()) {
    while (!before.IsDone()) co_await engine::NextFrame();
    if (!handlers || !QueuedWeaponSwitch::FindItem(id, *place, IS_WORN)) co_return;
  }
  const engine::Completion<engine::AckCode> end;
  QueuedWeaponSwitch::Ask(
      request, asked,
      [end, answered](const engine::ResponseHandlerData& data, engine::AckCode code, const Answered& answer) {
        if (answered) answered(data, code, answer);
        else ClientRequests::ShowAnswer(code, UITextKeys::NONE, false);
        end.Set(code);
      });
  if (co_await end.Result() != engine::AckCode::Success) co_return;
  const engine::Time& time = engine::App::Current().time;
  const double until = time.unscaledTime + MAX_WAIT;
  while (QueuedWeaponSwitch::FindItem(id, *place, IS_WORN) && time.unscaledTime < until) co_await engine::NextFrame();
}
struct LastArmorChange {
  engine::Task<> task;
};
template <auto REQUEST, class Asked, class Answered>
static void ChangeArmor(IClientInventoryHandlers& handlers,
                        const RequestSender<REQUEST, engine::Request<Asked, Answered>>& request,
                        std::type_identity_t<Asked> asked,
                        std::type_identity_t<engine::ResponseCallback<Answered>> answered) {
  engine::Task<>& last = engine::App::Current().Shared<LastArmorChange>().task;
  last = ChangeArmor<REQUEST, Asked, Answered>(last, &handlers, request, std::move(asked), std::move(answered));
}

void ClientInventoryHandlersExtensions::RequestEquipItem(IClientInventoryHandlers& handlers,
                                                         const IPlayerCharacterData& character, int16_t nonEquipIndex,
                                                         Callback<ResponseEquipArmorMessage> responseEquipArmor,
                                                         Callback<ResponseEquipWeaponMessage> responseEquipWeapon) {
  if (nonEquipIndex < 0 || nonEquipIndex >= character.NonEquipItems().Count()) return;
  const CharacterItem& item = *character.NonEquipItems()[nonEquipIndex];
  const IWeaponItem* weapon = item.GetWeaponItem();
  if (weapon || item.GetShieldItem())
    QueuedWeaponSwitch::Ask(handlers.RequestEquipWeapon,
                            {.nonEquipIndex = nonEquipIndex,
                             .equipWeaponSet = character.EquipWeaponSet(),
                             .isLeftHand = !weapon || IsForLeftHand(*weapon, character)},
                            std::move(responseEquipWeapon));
  else if (const IArmorItem* armor = item.GetArmorItem(); armor && armor->ArmorType())
    ChangeArmor(handlers, handlers.RequestEquipArmor,
                {.nonEquipIndex = nonEquipIndex, .equipSlotIndex = SlotFor(*armor, character)},
                std::move(responseEquipArmor));
}

void ClientInventoryHandlersExtensions::RequestEquipItem(IClientInventoryHandlers& handlers, int16_t nonEquipIndex,
                                                         InventoryType inventoryType, uint8_t equipSlotIndex,
                                                         Callback<ResponseEquipArmorMessage> responseEquipArmor,
                                                         Callback<ResponseEquipWeaponMessage> responseEquipWeapon) {
  const bool isLeftHand = inventoryType == InventoryType::EquipWeaponLeft;
  if (isLeftHand || inventoryType == InventoryType::EquipWeaponRight)
    QueuedWeaponSwitch::Ask(
        handlers.RequestEquipWeapon,
        {.nonEquipIndex = nonEquipIndex, .equipWeaponSet = equipSlotIndex, .isLeftHand = isLeftHand},
        std::move(responseEquipWeapon));
  else if (inventoryType == InventoryType::EquipItems)
    ChangeArmor(handlers, handlers.RequestEquipArmor,
                {.nonEquipIndex = nonEquipIndex, .equipSlotIndex = equipSlotIndex}, std::move(responseEquipArmor));
}

void ClientInventoryHandlersExtensions::RequestUnEquipItem(
    IClientInventoryHandlers& handlers, InventoryType inventoryType, int16_t equipItemIndex, uint8_t equipWeaponSet,
    int16_t nonEquipIndex, Callback<ResponseUnEquipArmorMessage> responseUnEquipArmor,
    Callback<ResponseUnEquipWeaponMessage> responseUnEquipWeapon) {
  const bool isLeftHand = inventoryType == InventoryType::EquipWeaponLeft;
  if (isLeftHand || inventoryType == InventoryType::EquipWeaponRight)
    QueuedWeaponSwitch::Ask(
        handlers.RequestUnEquipWeapon,
        {.equipWeaponSet = equipWeaponSet, .isLeftHand = isLeftHand, .nonEquipIndex = nonEquipIndex},
        std::move(responseUnEquipWeapon));
  else if (inventoryType == InventoryType::EquipItems)
    ChangeArmor(handlers, handlers.RequestUnEquipArmor, {.equipIndex = equipItemIndex, .nonEquipIndex = nonEquipIndex},
                std::move(responseUnEquipArmor));
}

}  // namespace Kalvora
