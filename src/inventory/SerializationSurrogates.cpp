#include "inventory/SerializationSurrogates.h"

#include <algorithm>
#include <array>

#include "character/CharacterData.h"
#include "character/CharacterSummon.h"
#include "core/GenericUtils.h"
#include "engine/object/Hooks.h"
#include "inventory/SaveData.h"
#include "inventory/SaveMembers.h"
#include "net/server/PeopleSaveData.h"

namespace Kalvora {

using engine::SaveRecord;
using SaveMembers::Property;

// ---------------------------------------------------------------- types

static constexpr std::string_view NAMESPACE = "Kalvora.";

std::string PlayerCharacterDataTypeBinder::BindToType(std::string_view typeName) {
  static constexpr std::array NAMES{
      "PlayerCharacterData",  "CharacterAttribute", "CharacterBuff",       "CharacterHotkey", "CharacterItem",
      "CharacterQuest",       "CharacterSkill",     "CharacterSkillUsage", "CharacterSummon", "EquipWeapons",
      "StorageCharacterItem", "StorageSaveData",    "BuildingSaveData",    "WorldSaveData",   "SummonBuffsSaveData"};
  return std::ranges::find(NAMES, typeName) != NAMES.end() ? engine::Str(NAMESPACE, typeName) : std::string();
}

template <class Record>
static std::string TypeName() {
  return engine::Str(NAMESPACE, engine::detail::TypeName<Record>());
}
template <class Record>
static bool IsA(const SaveRecord& saved) {
  return saved.TypeName() == TypeName<Record>() ||
         PlayerCharacterDataTypeBinder::BindToType(saved.TypeName()) == TypeName<Record>();
}

// ---------------------------------------------------------------- what each record has

template <>
struct SerializationSurrogate<CharacterAttribute> {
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
    member.WhenRead([&] {
      if (buff.id.empty()) buff.id = GenericUtils::GetUniqueId();
    });
  }
};

template <>
struct SerializationSurrogate<CharacterSummon> {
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

static void ItemMembers(auto& member, CharacterItem& item, bool isWorn) {
  member.Optional("id", item.id);
  member("dataId", item.dataId);
  member("level", item.level);
  member("amount", item.amount);
  if (isWorn) member("equipSlotIndex", item.equipSlotIndex);
  member("durability", item.durability);
  member("exp", item.exp);
  member("lockRemainsDuration", item.lockRemainsDuration);
  member.Optional("expireTime", item.expireTime);
  member.Optional("randomSeed", item.randomSeed);
  member("ammo", item.ammo);
  member("sockets", item.sockets);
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
  static void Members(auto& member, StorageCharacterItem& stored) {
    member("storageType", stored.storageType);
    member("storageId", stored.storageOwnerId);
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
  static void Members(auto& member, PlayerCharacterData& character) {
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
    member.Optional([&] {
      member("userGold", Property<&P::UserGold, &P::SetUserGold>{character});
      member("userCash", Property<&P::UserCash, &P::SetUserCash>{character});
    });
    member("currentMapName", Property<&P::CurrentMapName, &P::SetCurrentMapName>{character});
    member("currentPosition", Property<&P::CurrentPosition, &P::SetCurrentPosition>{character});
    member.Optional("currentRotation", Property<&P::CurrentRotation, &P::SetCurrentRotation>{character});
    member("respawnMapName", Property<&P::RespawnMapName, &P::SetRespawnMapName>{character});
    member("respawnPosition", Property<&P::RespawnPosition, &P::SetRespawnPosition>{character});
    member.Optional("mountDataId", Property<&P::MountDataId, &P::SetMountDataId>{character});
    member.Optional("lastDeadTime", Property<&P::LastDeadTime, &P::SetLastDeadTime>{character});
    member("lastUpdate", Property<&P::LastUpdate, &P::SetLastUpdate>{character});
    member("hotkeys", character.Hotkeys());
    member("quests", character.Quests());
    member("equipWeapons", Property<&P::EquipWeapons, &P::SetEquipWeapons>{character});
    member("currencies", character.Currencies());
  }
};

template <>
struct SerializationSurrogate<BuildingSaveData> {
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

template <>
struct SerializationSurrogate<WorldSaveData> {
  static void Members(auto& member, WorldSaveData& world) { member("buildings", world.buildings); }
};
template <>
struct SerializationSurrogate<StorageSaveData> {
  static void Members(auto& member, StorageSaveData& storages) { member("storageItems", storages.storageItems); }
};
template <>
struct SerializationSurrogate<SummonBuffsSaveData> {
  static void Members(auto& member, SummonBuffsSaveData& buffs) { member("summonBuffs", buffs.summonBuffs); }
};

template <>
struct SerializationSurrogate<KnownCharacter> {
  static void Members(auto& member, KnownCharacter& character) {
    member("id", character.id);
    member("publicKey", character.publicKey);
  }
};

template <>
struct SerializationSurrogate<SocialCharacterData> {
  static void Members(auto& member, SocialCharacterData& character) {
    member("id", character.id);
    member("characterName", character.characterName);
    member("dataId", character.dataId);
    member("level", character.level);
    member("guildRole", character.guildRole);
  }
};

template <>
struct SerializationSurrogate<PartyData> {
  static void Members(auto& member, PartyData& party) {
    member("id", party.id);
    member("leaderId", party.leaderId);
    member("shareExp", party.shareExp);
    member("shareItem", party.shareItem);
    std::vector<SocialCharacterData> members;
    for (const auto& [id, character] : party.members) members.push_back(character);
    member("members", members);
    member.WhenRead([&] {
      for (const SocialCharacterData& character : members) party.AddMember(character);
    });
  }
};

template <>
struct SerializationSurrogate<GuildRoleData> {
  static void Members(auto& member, GuildRoleData& role) {
    member("roleName", role.roleName);
    member("canInvite", role.canInvite);
    member("canKick", role.canKick);
    member("shareExpPercentage", role.shareExpPercentage);
  }
};

template <>
struct SerializationSurrogate<GuildData> {
  static void Members(auto& member, GuildData& guild) {
    member("id", guild.id);
    member("leaderId", guild.leaderId);
    member("guildName", guild.guildName);
    member("level", guild.level);
    member("exp", guild.exp);
    member("skillPoint", guild.skillPoint);
    member("guildMessage", guild.guildMessage);
    member("guildMessage2", guild.guildMessage2);
    member("gold", guild.gold);
    member("score", guild.score);
    member("options", guild.options);
    member("autoAcceptRequests", guild.autoAcceptRequests);
    member("rank", guild.rank);
    member("roles", guild.roles);
    std::vector<SocialCharacterData> members;
    for (const auto& [id, character] : guild.members)
      members.emplace_back(character).guildRole = guild.GetMemberRole(id);
    member("members", members);
    OrderedMap<int32_t, int32_t> skillLevels;
    for (const auto& [id, level] : guild.skillLevels) skillLevels[id] = level;
    member("skillLevels", skillLevels);
    member.WhenRead([&] {
      for (const SocialCharacterData& character : members) guild.AddMember(character, character.guildRole);
      for (const auto& [id, level] : skillLevels) guild.skillLevels[id] = engine::SaturateTo<int16_t>(level);
    });
  }
};

template <>
struct SerializationSurrogate<PeopleSaveData> {
  static void Members(auto& member, PeopleSaveData& people) {
    member("characters", people.characters);
    member("parties", people.parties);
    member("guilds", people.guilds);
  }
};

// ---------------------------------------------------------------- whole records

template <class Record>
std::shared_ptr<SaveRecord> ToSaveRecord(const Record& object) {
  auto saved = std::make_shared<SaveRecord>(TypeName<Record>());
  SaveMembers::Writer writer(*saved);
  SerializationSurrogate<Record>::Members(writer, const_cast<Record&>(object));  // it only reads
  if constexpr (std::is_same_v<Record, PlayerCharacterData>)
    engine::RunStaticHooks<SerializationSurrogate<Record>>("GetObjectData", object, *saved);
  return saved;
}

template <class Record>
std::string FromSaveRecord(const SaveRecord& saved, Record& object) {
  if (!IsA<Record>(saved))
    return engine::Str("a ", saved.TypeName(), " stands where a ", TypeName<Record>(), " belongs");
  SaveMembers::Reader reader(saved);
  SerializationSurrogate<Record>::Members(reader, object);
  if constexpr (std::is_same_v<Record, PlayerCharacterData>)
    if (reader.Problem().empty())
      engine::RunStaticHooks<SerializationSurrogate<Record>>("SetObjectData", object, saved);
  return std::move(reader.Problem());
}

template std::shared_ptr<SaveRecord> ToSaveRecord(const PlayerCharacterData&);
template std::shared_ptr<SaveRecord> ToSaveRecord(const WorldSaveData&);
template std::shared_ptr<SaveRecord> ToSaveRecord(const StorageSaveData&);
template std::shared_ptr<SaveRecord> ToSaveRecord(const SummonBuffsSaveData&);
template std::shared_ptr<SaveRecord> ToSaveRecord(const PeopleSaveData&);
template std::string FromSaveRecord(const SaveRecord&, PlayerCharacterData&);
template std::string FromSaveRecord(const SaveRecord&, WorldSaveData&);
template std::string FromSaveRecord(const SaveRecord&, StorageSaveData&);
template std::string FromSaveRecord(const SaveRecord&, SummonBuffsSaveData&);
template std::string FromSaveRecord(const SaveRecord&, PeopleSaveData&);

}  // namespace Kalvora
