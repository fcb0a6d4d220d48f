#include "character/PlayerCharacterDataExtension.h"

#include <set>

#include "character/CharacterRelatesDataExtension.h"
#include "character/WireLists.h"
#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "engine/object/Hooks.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/ItemExtension.h"
#include "inventory/ItemStacks.h"

namespace Kalvora::PlayerCharacterDataExtension {

// ---------------------------------------------------------------- what a character consists of

template <auto Get, auto Set>
struct Value {
  static decltype(auto) Of(const IPlayerCharacterData& character) { return (character.*Get)(); }
  template <class T>
  static void Put(IPlayerCharacterData& character, T&& value) {
    (character.*Set)(std::forward<T>(value));
  }
  using Type = std::decay_t<decltype(Of(std::declval<const IPlayerCharacterData&>()))>;
};

// Its plain values, in the order of the format.
template <class Visit>
static void EachValue(bool withTransforms, const Visit& visit) {
  using Player = IPlayerCharacterData;
  visit(Value<&Player::Id, &Player::SetId>{});
  visit(Value<&Player::DataId, &Player::SetDataId>{});
  visit(Value<&Player::EntityId, &Player::SetEntityId>{});
  visit(Value<&Player::UserId, &Player::SetUserId>{});
  visit(Value<&Player::FactionId, &Player::SetFactionId>{});
  visit(Value<&Player::CharacterName, &Player::SetCharacterName>{});
  visit(Value<&Player::Level, &Player::SetLevel>{});
  visit(Value<&Player::Exp, &Player::SetExp>{});
  visit(Value<&Player::CurrentHp, &Player::SetCurrentHp>{});
  visit(Value<&Player::CurrentMp, &Player::SetCurrentMp>{});
  visit(Value<&Player::CurrentStamina, &Player::SetCurrentStamina>{});
  visit(Value<&Player::CurrentFood, &Player::SetCurrentFood>{});
  visit(Value<&Player::CurrentWater, &Player::SetCurrentWater>{});
  visit(Value<&Player::StatPoint, &Player::SetStatPoint>{});
  visit(Value<&Player::SkillPoint, &Player::SetSkillPoint>{});
  visit(Value<&Player::Gold, &Player::SetGold>{});
  visit(Value<&Player::UserGold, &Player::SetUserGold>{});
  visit(Value<&Player::UserCash, &Player::SetUserCash>{});
  visit(Value<&Player::PartyId, &Player::SetPartyId>{});
  visit(Value<&Player::GuildId, &Player::SetGuildId>{});
  visit(Value<&Player::GuildRole, &Player::SetGuildRole>{});
  visit(Value<&Player::SharedGuildExp, &Player::SetSharedGuildExp>{});
  visit(Value<&Player::CurrentMapName, &Player::SetCurrentMapName>{});
  if (withTransforms) {
    visit(Value<&Player::CurrentPosition, &Player::SetCurrentPosition>{});
    visit(Value<&Player::CurrentRotation, &Player::SetCurrentRotation>{});
  }
  visit(Value<&Player::RespawnMapName, &Player::SetRespawnMapName>{});
  if (withTransforms) visit(Value<&Player::RespawnPosition, &Player::SetRespawnPosition>{});
  visit(Value<&Player::MountDataId, &Player::SetMountDataId>{});
  visit(Value<&Player::LastDeadTime, &Player::SetLastDeadTime>{});
  visit(Value<&Player::UnmuteTime, &Player::SetUnmuteTime>{});
  visit(Value<&Player::LastUpdate, &Player::SetLastUpdate>{});
}

// Its lists but the weapon sets, in the order of the format: the type of the count, the name, the list.
template <class Visit>
static void EachList(const CharacterSections& with, const Visit& visit) {
  if (with.attributes) visit(uint8_t{}, "attributes", [](auto& character) -> auto& { return character.Attributes(); });
  if (with.buffs) visit(uint8_t{}, "buffs", [](auto& character) -> auto& { return character.Buffs(); });
  if (with.skills) visit(int16_t{}, "skills", [](auto& character) -> auto& { return character.Skills(); });
  if (with.skillUsages) visit(uint8_t{}, "cooldowns", [](auto& character) -> auto& { return character.SkillUsages(); });
  if (with.summons) visit(uint8_t{}, "summons", [](auto& character) -> auto& { return character.Summons(); });
  if (with.equipItems) visit(uint8_t{}, "worn items", [](auto& character) -> auto& { return character.EquipItems(); });
  if (with.nonEquipItems)
    visit(int16_t{}, "carried items", [](auto& character) -> auto& { return character.NonEquipItems(); });
  if (with.hotkeys) visit(uint8_t{}, "hotkeys", [](auto& character) -> auto& { return character.Hotkeys(); });
  if (with.quests) visit(int16_t{}, "quests", [](auto& character) -> auto& { return character.Quests(); });
  if (with.currencies) visit(uint8_t{}, "currencies", [](auto& character) -> auto& { return character.Currencies(); });
}

// ---------------------------------------------------------------- on the wire

static void WriteValue(ByteWriter& writer, int16_t value) { writer.WritePackedShort(value); }
static void WriteValue(ByteWriter& writer, int32_t value) { writer.WritePackedInt(value); }
static void WriteValue(ByteWriter& writer, int64_t value) { writer.WritePackedLong(value); }
static void WriteValue(ByteWriter& writer, const auto& value) { writer.Write(value); }

static void ReadValue(ByteReader& reader, int16_t& value) { value = reader.ReadPackedShort(); }
static void ReadValue(ByteReader& reader, int32_t& value) { value = reader.ReadPackedInt(); }
static void ReadValue(ByteReader& reader, int64_t& value) { value = reader.ReadPackedLong(); }
static void ReadValue(ByteReader& reader, auto& value) { engine::ReadWire(reader, value); }

void SerializeCharacterData(const IPlayerCharacterData& character, ByteWriter& writer,
                            const CharacterSections& sections) {
  EachValue(sections.transforms, [&](auto value) { WriteValue(writer, value.Of(character)); });
  EachList(sections, [&](auto count, const char* what, auto list) {
    WriteRecords<decltype(count)>(writer, list(character), what);
  });
  writer.Write(character.EquipWeaponSet());
  if (sections.equipWeapons) WriteRecords<uint8_t>(writer, character.SelectableWeaponSets(), "weapon sets");
  engine::RunStaticHooks<Hooks>("SerializeCharacterData", character, writer);
}

template <class T>
static void Append(RecordList<T>& to, const RecordList<T>& from) {
  for (const T& record : from) to.Add(record);
}

bool DeserializeCharacterData(IPlayerCharacterData& character, ByteReader& reader, const CharacterSections& sections) {
  PlayerCharacterData read;  // the character changes only when everything has arrived
  EachValue(sections.transforms, [&](auto value) {
    typename decltype(value)::Type got{};
    ReadValue(reader, got);
    value.Put(read, std::move(got));
  });
  EachList(sections, [&](auto count, const char*, auto list) { ReadRecords<decltype(count)>(reader, list(read)); });
  read.SetEquipWeaponSet(reader.Read<uint8_t>());
  if (sections.equipWeapons) ReadRecords<uint8_t>(reader, read.SelectableWeaponSets());
  if (reader.Failed()) return false;

  EachValue(sections.transforms, [&](auto value) { value.Put(character, value.Of(read)); });
  EachList(sections, [&](auto, const char*, auto list) { Append(list(character), list(std::as_const(read))); });
  character.SetEquipWeaponSet(read.EquipWeaponSet());
  Append(character.SelectableWeaponSets(), read.SelectableWeaponSets());
  engine::RunStaticHooks<Hooks>("DeserializeCharacterData", character, reader);
  return !reader.Failed();
}

// Armour alone is worn, and one piece in each place: the last of several. The rest is carried.
static void TakeOffMisfits(IPlayerCharacterData& character) {
  CharacterItemList& worn = character.EquipItems();
  std::set<std::pair<std::string, uint8_t>> taken;
  for (int i = worn.Count() - 1; i >= 0; --i) {
    const CharacterItemPtr item = worn[i];
    const IArmorItem* armor = NotEmptySlot(item) ? item->GetArmorItem() : nullptr;
    if (armor && ItemExtension::HasEquipSlot(armor, item->equipSlotIndex) &&
        taken.emplace(ItemExtension::GetEquipPosition(armor), item->equipSlotIndex).second)
      continue;
    if (!IsFreeSlot(item)) CharacterDataExtension::AddOrSetNonEquipItems(character, item);
    worn.RemoveAt(i);
  }
}

// More weapon sets than the game has would be a second bag, replicated to all players.
static void TakeDownWeapons(IPlayerCharacterData& character) {
  const int most = std::max<int>(1, GameInstance::Singleton()->maxEquipWeaponSet);
  RecordList<EquipWeaponsPtr>& sets = character.SelectableWeaponSets();
  while (sets.Count() > most) {
    const EquipWeaponsPtr hands = sets[sets.Count() - 1];
    sets.RemoveAt(sets.Count() - 1);
    for (const CharacterItemPtr& item : {hands->rightHand, hands->leftHand})
      if (!IsFreeSlot(item)) CharacterDataExtension::AddOrSetNonEquipItems(character, item);
  }
  if (character.EquipWeaponSet() >= most) character.SetEquipWeaponSet(0);
}

void CloneTo(const IPlayerCharacterData& from, IPlayerCharacterData& to) {
  EachValue(true, [&](auto value) { value.Put(to, value.Of(from)); });
  to.SetEquipWeaponSet(from.EquipWeaponSet());
  EachList({}, [&](auto, const char*, auto list) { list(to) = list(from); });
  to.SelectableWeaponSets() = from.SelectableWeaponSets();
  if (dynamic_cast<const BaseCharacterEntity*>(&to)) {  // records keep what they were given
    TakeOffMisfits(to);
    TakeDownWeapons(to);
  }
  engine::RunStaticHooks<Hooks>("CloneTo", from, to);
}

// ---------------------------------------------------------------- small questions and changes

int32_t IndexOfHotkey(const IPlayerCharacterData& character, std::string_view hotkeyId) {
  if (hotkeyId.empty()) return -1;
  return IndexOf(character.Hotkeys(), [&](const CharacterHotkey& hotkey) { return hotkey.hotkeyId == hotkeyId; });
}
int32_t IndexOfQuest(const IPlayerCharacterData& character, int32_t dataId) {
  return IndexOf(character.Quests(), [&](const CharacterQuest& quest) { return quest.dataId == dataId; });
}
int32_t IndexOfCurrency(const IPlayerCharacterData& character, int32_t dataId) {
  return IndexOf(character.Currencies(), [&](const CharacterCurrency& currency) { return currency.dataId == dataId; });
}

void ClearParty(IPlayerCharacterData& character) { character.SetPartyId(0); }

void ClearGuild(IPlayerCharacterData& character) {
  character.SetGuildId(0);
  character.SetGuildRole(0);
  character.SetSharedGuildExp(0);
}

bool IsMuting(const IPlayerCharacterData& character) {
  return engine::App::Current().time.UnixSeconds() < character.UnmuteTime();
}

}  // namespace Kalvora::PlayerCharacterDataExtension
