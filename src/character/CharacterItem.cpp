#include "character/CharacterItem.h"

#include "character/WireLists.h"
#include "core/ExpTree.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemExtension.h"

namespace Kalvora {

const CharacterItemPtr CharacterItem::Empty = std::make_shared<CharacterItem>();

// ---------------------------------------------------------------- making one

CharacterItemPtr CharacterItem::Create(const BaseItem& item, int16_t level, int16_t amount) {
  return Create(item.DataId(), level, amount);
}

CharacterItemPtr CharacterItem::Create(int32_t dataId, int16_t level, int16_t amount) {
  auto made = std::make_shared<CharacterItem>();
  made->id = GenericUtils::GetUniqueId();
  made->dataId = dataId;
  made->level = level;
  made->amount = amount;
  if (const IEquipmentItem* equipment = made->GetEquipmentItem()) {
    made->durability = equipment->MaxDurability();
    made->lockRemainsDuration = equipment->LockDuration();
    made->randomSeed = static_cast<int16_t>(engine::App::Current().random.Range(INT16_MIN, INT16_MAX));
  }
  return made;
}

CharacterItemPtr CharacterItem::CreateEmptySlot() { return Create(0, 1, 0); }

CharacterItemPtr CharacterItem::Clone(bool generateNewId) const {
  auto clone = std::make_shared<CharacterItem>(*this);
  if (generateNewId) clone->id = GenericUtils::GetUniqueId();
  return clone;
}

// ---------------------------------------------------------------- on the wire

static bool Has(uint8_t flags, CharacterItemSyncState flag) { return flags & static_cast<uint8_t>(flag); }

void CharacterItem::Serialize(ByteWriter& writer) const {
  const Views& views = GetViews();
  uint8_t flags = 0;
  if (views.equipment) flags |= static_cast<uint8_t>(CharacterItemSyncState::IsEquipment);
  if (views.weapon) flags |= static_cast<uint8_t>(CharacterItemSyncState::IsWeapon);
  if (views.pet) flags |= static_cast<uint8_t>(CharacterItemSyncState::IsPet);
  if (!views.item) {  // a program that knows it must find all that it had
    if (durability != 0 || exp != 0 || randomSeed != 0 || !sockets.empty())
      flags |= static_cast<uint8_t>(CharacterItemSyncState::IsEquipment);
    if (ammo != 0) flags |= static_cast<uint8_t>(CharacterItemSyncState::IsWeapon);
  }

  writer.Write(flags);
  writer.Write(id);
  writer.WritePackedLong(expireTime);
  writer.WritePackedInt(dataId);
  writer.WritePackedShort(level);
  writer.WritePackedShort(amount);
  writer.Write(equipSlotIndex);
  writer.Write(lockRemainsDuration);
  if (Has(flags, CharacterItemSyncState::IsEquipment)) {
    writer.Write(durability);
    writer.WritePackedInt(exp);
    const int count = WriteCount<uint8_t>(writer, sockets.size(), "sockets");
    for (int i = 0; i < count; ++i) writer.WritePackedInt(sockets[static_cast<size_t>(i)]);
    writer.WritePackedShort(randomSeed);
  }
  if (Has(flags, CharacterItemSyncState::IsWeapon)) writer.WritePackedShort(ammo);
  if (Has(flags, CharacterItemSyncState::IsPet)) writer.WritePackedInt(exp);
}

void CharacterItem::Deserialize(ByteReader& reader) {
  const auto flags = reader.Read<uint8_t>();
  id = ReadId(reader);
  expireTime = reader.ReadPackedLong();
  dataId = reader.ReadPackedInt();
  level = reader.ReadPackedShort();
  amount = reader.ReadPackedShort();
  equipSlotIndex = reader.Read<uint8_t>();
  lockRemainsDuration = reader.Read<float>();
  if (Has(flags, CharacterItemSyncState::IsEquipment)) {
    durability = reader.Read<float>();
    exp = reader.ReadPackedInt();
    sockets.clear();
    for (int left = ReadCount<uint8_t>(reader); left > 0; --left) sockets.push_back(reader.ReadPackedInt());
    randomSeed = reader.ReadPackedShort();
  }
  if (Has(flags, CharacterItemSyncState::IsWeapon)) ammo = reader.ReadPackedShort();
  if (Has(flags, CharacterItemSyncState::IsPet)) exp = reader.ReadPackedInt();
}

// ---------------------------------------------------------------- the item behind it

const CharacterItem::Views& CharacterItem::FindViews() const {
  viewedDataId_ = dataId;
  views_ = {};
  BaseItem* item = views_.item = GameInstance::Items().Get(dataId);
  // An item may answer more interfaces than its kind: the kind decides.
  if (ItemExtension::IsUsable(item)) views_.usable = dynamic_cast<IUsableItem*>(item);
  if (ItemExtension::IsEquipment(item)) views_.equipment = dynamic_cast<IEquipmentItem*>(item);
  if (ItemExtension::IsDefendEquipment(item)) views_.defend = dynamic_cast<IDefendEquipmentItem*>(item);
  if (ItemExtension::IsArmor(item)) views_.armor = dynamic_cast<IArmorItem*>(item);
  if (ItemExtension::IsWeapon(item)) views_.weapon = dynamic_cast<IWeaponItem*>(item);
  if (ItemExtension::IsShield(item)) views_.shield = dynamic_cast<IShieldItem*>(item);
  if (ItemExtension::IsPotion(item)) views_.potion = dynamic_cast<IPotionItem*>(item);
  if (ItemExtension::IsAmmo(item)) views_.ammo = dynamic_cast<IAmmoItem*>(item);
  if (ItemExtension::IsBuilding(item)) views_.building = dynamic_cast<IBuildingItem*>(item);
  if (ItemExtension::IsPet(item)) views_.pet = dynamic_cast<IPetItem*>(item);
  if (ItemExtension::IsSocketEnhancer(item)) views_.socketEnhancer = dynamic_cast<ISocketEnhancerItem*>(item);
  if (ItemExtension::IsMount(item)) views_.mount = dynamic_cast<IMountItem*>(item);
  if (ItemExtension::IsSkill(item)) views_.skill = dynamic_cast<ISkillItem*>(item);
  return views_;
}

// ---------------------------------------------------------------- its state

int16_t CharacterItem::GetMaxStack() const { return GetItem() ? GetItem()->MaxStack() : int16_t{0}; }
float CharacterItem::GetMaxDurability() const {
  const IEquipmentItem* equipment = GetEquipmentItem();
  return equipment ? equipment->MaxDurability() : 0;
}
bool CharacterItem::IsAmmoEmpty() const { return GetWeaponItem() && GetWeaponItem()->AmmoCapacity() > 0 && ammo == 0; }
bool CharacterItem::IsAmmoFull() const {
  return !GetWeaponItem() || GetWeaponItem()->AmmoCapacity() <= 0 || ammo >= GetWeaponItem()->AmmoCapacity();
}

int32_t CharacterItem::GetNextLevelExp() const {
  const GameInstance* game = GameInstance::Singleton();
  return GetPetItem() && game ? ExpToNextLevel(game->expTree, level) : 0;
}

// ---------------------------------------------------------------- its sockets as text

std::string CharacterItem::WriteSockets(char separator) const {
  std::string text;
  for (const int32_t socket : sockets) text += engine::Str(socket, separator);
  return text;
}

void CharacterItem::ReadSockets(std::string_view text, char separator) {
  sockets.clear();
  for (const std::string& piece : engine::Split(text, separator))
    if (const auto socket = engine::ParseNumber<int32_t>(piece)) sockets.push_back(*socket);
}

}  // namespace Kalvora
