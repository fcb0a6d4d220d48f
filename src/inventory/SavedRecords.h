// What is saved of each record that a character, a storage or a map consists of: in save files
// (SerializationSurrogates.cpp) and in the databases of the online game (online/database/StoredRecords.cpp). A new
// member is one line, an Optional one: what was saved before lacks it.
#pragma once

#include "character/CharacterBuff.h"
#include "character/CharacterData.h"
#include "character/CharacterSummon.h"
#include "core/GenericUtils.h"
#include "inventory/BuildingSaveData.h"
#include "inventory/SaveMembers.h"

namespace Kalvora {

// The quoted names are what stands in the saves and databases. A C++ field may be renamed freely,
// but with a changed string the value saved under the old one is no longer found.
template <>
struct SerializationSurrogate<CharacterAttribute> {
  // The one list serves both ways: a SaveMembers::Writer stores each value it is called with, a
  // SaveMembers::Reader fills it in. That is why the record isn't const here, although
  // ToSaveRecord starts from a const one.
  static void Members(auto& member, CharacterAttribute& attribute) {
    member("dataId", attribute.dataId);
    member("amount", attribute.amount);
  }
};

template <>
struct SerializationSurrogate<CharacterCurrency> {
  static void Members(auto& member, CharacterCurrency& currency) {
    member("dataId", currency.dataId);
    member("amount", currency.amount);
  }
};

template <>
struct SerializationSurrogate<CharacterSkill> {
  static void Members(auto& member, CharacterSkill& skill) {
    member("dataId", skill.dataId);
    member("level", skill.level);
  }
};

template <>
struct SerializationSurrogate<CharacterSkillUsage> {
  static void Members(auto& member, CharacterSkillUsage& usage) {
    member("type", usage.type);
    member("dataId", usage.dataId);
    member("coolDownRemainsDuration", usage.coolDownRemainsDuration);
  }
};

template <>
struct SerializationSurrogate<CharacterHotkey> {
  static void Members(auto& member, CharacterHotkey& hotkey) {
    member("hotkeyId", hotkey.hotkeyId);
    member("type", hotkey.type);
    member("relateId", hotkey.relateId);
  }
};

template <>
struct SerializationSurrogate<CharacterQuest> {
  static void Members(auto& member, CharacterQuest& quest) {
    member("dataId", quest.dataId);
    member("isComplete", quest.isComplete);
    // Optional, so a quest saved without it is still read.
    member.Optional("isTracking", quest.isTracking);
    member("killedMonsters", quest.killedMonsters);
    member.Optional("completedTasks", quest.completedTasks);
  }
};

template <>
struct SerializationSurrogate<CharacterBuff> {
  static void Members(auto& member, CharacterBuff& buff) {
    member.Optional("id", buff.id);
    member("type", buff.type);
    member("dataId", buff.dataId);
    member("level", buff.level);
    member("buffRemainsDuration", buff.buffRemainsDuration);
    // WhenRead runs its function for a reader and not for a writer, so saving gives no new ids. It
    // must stand after the id has been read: a buff whose id is still empty then gets a fresh one.
    // A save without ids therefore yields other ids each time it is loaded, until it is written
    // again.
    member.WhenRead([&] {
      if (buff.id.empty()) buff.id = GenericUtils::GetUniqueId();
    });
  }
};

template <>
struct SerializationSurrogate<CharacterSummon> {
  // Level, experience, health and mana are the summon's own and are required. Its buffs aren't
  // part of this record: SummonBuffsSaveData holds summonBuffs as a whole record of its own.
  static void Members(auto& member, CharacterSummon& summon) {
    member("type", summon.type);
    member("dataId", summon.dataId);
    member("summonRemainsDuration", summon.summonRemainsDuration);
    member("level", summon.level);
    member("exp", summon.exp);
    member("currentHp", summon.currentHp);
    member("currentMp", summon.currentMp);
  }
};

// The members that an item has wherever it lies, shared by CharacterItem and StorageCharacterItem
// so that the two can't drift apart. A member added here reaches both.
inline void ItemMembers(auto& member, CharacterItem& item, bool isWorn) {
  member.Optional("id", item.id);
  member("dataId", item.dataId);
  member("level", item.level);
  member("amount", item.amount);
  // Left out for items in a storage. CharacterItem passes true for each of its items, also for
  // those in nonEquipItems, so there the slot is always written and expected. Writing and reading
  // must pass the same value, or the reader would ask for a slot that was never stored.
  if (isWorn) member("equipSlotIndex", item.equipSlotIndex);
  member("durability", item.durability);
  member("exp", item.exp);
  member("lockRemainsDuration", item.lockRemainsDuration);
  member.Optional("expireTime", item.expireTime);
  member.Optional("randomSeed", item.randomSeed);
  member("ammo", item.ammo);
  member("sockets", item.sockets);
  // As for buffs: an item saved without an id gets a new one on reading, after the Optional id
  // above had its chance.
  member.WhenRead([&] {
    if (item.id.empty()) item.id = GenericUtils::GetUniqueId();
  });
}

template <>
struct SerializationSurrogate<CharacterItem> {
  static void Members(auto& member, CharacterItem& item) { ItemMembers(member, item, true); }
};

template <>
struct SerializationSurrogate<StorageCharacterItem> {
  // The item isn't nested: its members stand beside storageType and storageId in the same record.
  // So no member of an item may take one of these two names.
  static void Members(auto& member, StorageCharacterItem& stored) {
    member("storageType", stored.storageType);
    // Saved as "storageId", though the field is called storageOwnerId. The string has to stay as
    // it is for existing saves.
    member("storageId", stored.storageOwnerId);
    // ItemMembers takes a reference, so there must be an item before the pointer is followed. When
    // a new object is read there is none yet; an item that is already there is filled in place.
    if (!stored.characterItem) stored.characterItem = std::make_shared<CharacterItem>();
    ItemMembers(member, *stored.characterItem, false);
  }
};

template <>
struct SerializationSurrogate<EquipWeapons> {
  static void Members(auto& member, EquipWeapons& weapons) {
    member("rightHand", weapons.rightHand);
    member("leftHand", weapons.leftHand);
  }
};

template <>
struct SerializationSurrogate<PlayerCharacterData> {
  // Values behind a getter and a setter are wrapped in a Property, which lets the reader store
  // them through the setter. The lists, such as Attributes(), are handed over by their accessor
  // and need no setter.
  static void Members(auto& member, PlayerCharacterData& character) {
    using SaveMembers::Property;
    using P = IPlayerCharacterData;
    member("id", Property<&P::Id, &P::SetId>{character});
    member("dataId", Property<&P::DataId, &P::SetDataId>{character});
    member("entityId", Property<&P::EntityId, &P::SetEntityId>{character});
    member.Optional("factionId", Property<&P::FactionId, &P::SetFactionId>{character});
    member("characterName", Property<&P::CharacterName, &P::SetCharacterName>{character});
    member("level", Property<&P::Level, &P::SetLevel>{character});
    member("exp", Property<&P::Exp, &P::SetExp>{character});
    member("currentHp", Property<&P::CurrentHp, &P::SetCurrentHp>{character});
    member("currentMp", Property<&P::CurrentMp, &P::SetCurrentMp>{character});
    member("currentStamina", Property<&P::CurrentStamina, &P::SetCurrentStamina>{character});
    member("currentFood", Property<&P::CurrentFood, &P::SetCurrentFood>{character});
    member("currentWater", Property<&P::CurrentWater, &P::SetCurrentWater>{character});
    // One Optional covers both members, which are listed inside it as ordinary ones. A character
    // saved without the weapon sets is still read.
    member.Optional([&] {
      member("equipWeaponSet", Property<&P::EquipWeaponSet, &P::SetEquipWeaponSet>{character});
      member("selectableWeaponSets", character.SelectableWeaponSets());
    });
    member("attributes", character.Attributes());
    member("skills", character.Skills());
    member("skillUsages", character.SkillUsages());
    member("buffs", character.Buffs());
    member("equipItems", character.EquipItems());
    member("nonEquipItems", character.NonEquipItems());
    member("summons", character.Summons());
    member("statPoint", Property<&P::StatPoint, &P::SetStatPoint>{character});
    member("skillPoint", Property<&P::SkillPoint, &P::SetSkillPoint>{character});
    member("gold", Property<&P::Gold, &P::SetGold>{character});
    // Grouped like the weapon sets. The character's own gold above is required, while userGold and
    // userCash may be missing.
    member.Optional([&] {
      member("userGold", Property<&P::UserGold, &P::SetUserGold>{character});
      member("userCash", Property<&P::UserCash, &P::SetUserCash>{character});
    });
    member("currentMapName", Property<&P::CurrentMapName, &P::SetCurrentMapName>{character});
    member("currentPosition", Property<&P::CurrentPosition, &P::SetCurrentPosition>{character});
    // Position is required but rotation isn't, so a character can be read without knowing which
    // way it faced.
    member.Optional("currentRotation", Property<&P::CurrentRotation, &P::SetCurrentRotation>{character});
    member("respawnMapName", Property<&P::RespawnMapName, &P::SetRespawnMapName>{character});
    member("respawnPosition", Property<&P::RespawnPosition, &P::SetRespawnPosition>{character});
    member.Optional("mountDataId", Property<&P::MountDataId, &P::SetMountDataId>{character});
    member.Optional("lastDeadTime", Property<&P::LastDeadTime, &P::SetLastDeadTime>{character});
    member("lastUpdate", Property<&P::LastUpdate, &P::SetLastUpdate>{character});
    member("hotkeys", character.Hotkeys());
    member("quests", character.Quests());
    // Required, unlike the weapon sets above: a save that lacks those still tells what both hands
    // hold.
    member("equipWeapons", Property<&P::EquipWeapons, &P::SetEquipWeapons>{character});
    member("currencies", character.Currencies());
  }
};

template <>
struct SerializationSurrogate<BuildingSaveData> {
  // All of these are required. parentId refers to another building by its id, so ids have to be
  // kept as they were saved.
  static void Members(auto& member, BuildingSaveData& building) {
    member("id", building.id);
    member("parentId", building.parentId);
    member("entityId", building.entityId);
    member("currentHp", building.currentHp);
    member("remainsLifeTime", building.remainsLifeTime);
    member("position", building.position);
    member("rotation", building.rotation);
    member("isLocked", building.isLocked);
    member("lockPassword", building.lockPassword);
    member("creatorId", building.creatorId);
    member("creatorName", building.creatorName);
    member("extraData", building.extraData);
  }
};

}  // namespace Kalvora
