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
    handlers.RequestEquipArmor({.nonEquipIndex = nonEquipIndex, .equipSlotIndex = SlotFor(*armor, character)},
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
    handlers.RequestEquipArmor({.nonEquipIndex = nonEquipIndex, .equipSlotIndex = equipSlotIndex},
                               std::move(responseEquipArmor));
}

static int32_t PlaceOfWorn(const std::string& id) {  // -1: it has come off
  const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  return hero ? IndexOf(hero->EquipItems(), [&](const CharacterItem& worn) { return worn.id == id; }) : -1;
}
static std::string WornAt(int32_t index) {
  const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  return hero && hero->EquipItems().HasIndex(index) ? hero->EquipItems()[index]->id : std::string();
}

// The server knows a piece by its place alone, and when one comes off, those behind it move up. So each waits until the
// one before has come off.
static engine::Task<> TakeOff(engine::Task<> before, Ref<IClientInventoryHandlers> handlers, int16_t index,
                              int16_t nonEquipIndex, engine::ResponseCallback<ResponseUnEquipArmorMessage> answered) {
  constexpr double MAX_WAIT = 1;  // seconds from the answer on
  const std::string id = WornAt(index);
  if (!before.IsDone()) {
    while (!before.IsDone()) co_await engine::NextFrame();
    index = static_cast<int16_t>(PlaceOfWorn(id));
    if (index < 0 || !handlers) co_return;
  }
  const auto answer = co_await handlers->RequestUnEquipArmor.Ask({.equipIndex = index, .nonEquipIndex = nonEquipIndex});
  if (answered) answered(answer.data, answer.code, answer.response);
  else ClientRequests::ShowAnswer(answer.code, UITextKeys::NONE, false);
  const engine::Time& time = engine::App::Current().time;
  const double until = time.unscaledTime + MAX_WAIT;
  while (answer.code == engine::AckCode::Success && PlaceOfWorn(id) >= 0 && time.unscaledTime < until)
    co_await engine::NextFrame();
}
struct LastTakenOff {
  engine::Task<> task;
};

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
  else if (inventoryType == InventoryType::EquipItems) {
    engine::Task<>& last = engine::App::Current().Shared<LastTakenOff>().task;
    last = TakeOff(last, &handlers, equipItemIndex, nonEquipIndex, std::move(responseUnEquipArmor));
  }
}

}  // namespace Kalvora
