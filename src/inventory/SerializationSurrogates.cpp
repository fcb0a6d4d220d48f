/*
 * Turns whole objects into save records and back, and lists the members of the kinds that stand in
 * files as a whole, with the guilds among them. ToSaveRecord names a record after its type and
 * lets a Writer go through the Members list; FromSaveRecord checks that name, lets a Reader go
 * through the same list and returns the reader's problem, which is empty when all went well. For
 * player characters the hooks of add-ons run after the list, in both directions. The templates are
 * instantiated at the end for five kinds, and other code can use them for these.
 */
#include "inventory/SerializationSurrogates.h"

#include <algorithm>
#include <array>

#include "character/CharacterData.h"
#include "core/GenericUtils.h"
#include "engine/object/Hooks.h"
#include "inventory/SaveData.h"
#include "inventory/SavedRecords.h"
#include "net/server/PeopleSaveData.h"

namespace Kalvora {

using engine::SaveRecord;

// ---------------------------------------------------------------- types

static constexpr std::string_view NAMESPACE = "Kalvora.";

// Gives "Kalvora.CharacterItem" for "CharacterItem". A name that already has its namespace isn't
// in the list and gives an empty string, and so does an unknown one.
std::string PlayerCharacterDataTypeBinder::BindToType(std::string_view typeName) {
  // Kinds that aren't listed, such as PeopleSaveData, are accepted under their full name only. The
  // search compares text, not pointers, since typeName is a string_view.
  static constexpr std::array NAMES{
      "PlayerCharacterData",  "CharacterAttribute", "CharacterBuff",       "CharacterHotkey", "CharacterItem",
      "CharacterQuest",       "CharacterSkill",     "CharacterSkillUsage", "CharacterSummon", "EquipWeapons",
      "StorageCharacterItem", "StorageSaveData",    "BuildingSaveData",    "WorldSaveData",   "SummonBuffsSaveData"};
  return std::ranges::find(NAMES, typeName) != NAMES.end() ? engine::Str(NAMESPACE, typeName) : std::string();
}

// The name written into files and compared on reading. It is made from the name of the C++ type,
// so renaming such a type makes existing files unreadable unless the old name is accepted too.
template <class Record>
static std::string TypeName() {
  return engine::Str(NAMESPACE, engine::detail::TypeName<Record>());
}
// Accepts both spellings: "Kalvora.WorldSaveData" matches at once, "WorldSaveData" after
// BindToType. The empty string for other names matches nothing, as a full name at least holds the
// namespace.
template <class Record>
static bool IsA(const SaveRecord& saved) {
  return saved.TypeName() == TypeName<Record>() ||
         PlayerCharacterDataTypeBinder::BindToType(saved.TypeName()) == TypeName<Record>();
}

// ---------------------------------------------------------------- what the records of whole files have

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
  // Plain values go straight through. Members and skill levels take a detour over local copies,
  // because they are saved in another form than the guild keeps them in.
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
    // In the file each member carries its role. emplace_back returns the copy just made, so the
    // role is set on that copy and the guild's own entry stays untouched.
    for (const auto& [id, character] : guild.members)
      members.emplace_back(character).guildRole = guild.GetMemberRole(id);
    member("members", members);
    // Levels are saved as 32-bit numbers, though the guild keeps 16-bit ones.
    OrderedMap<int32_t, int32_t> skillLevels;
    for (const auto& [id, level] : guild.skillLevels) skillLevels[id] = level;
    member("skillLevels", skillLevels);
    // Uses the two local copies, so it must stand after both have been read and can't outlive this
    // call.
    member.WhenRead([&] {
      for (const SocialCharacterData& character : members) guild.AddMember(character, character.guildRole);
      // A level too large for 16 bits is held at the limit instead of wrapping round: 40000
      // becomes 32767.
      for (const auto& [id, level] : skillLevels) guild.skillLevels[id] = engine::SaturateTo<int16_t>(level);
    });
  }
};

template <>
struct SerializationSurrogate<PeopleSaveData> {
  static void Members(auto& member, PeopleSaveData& people) { member("guilds", people.guilds); }
};

// ---------------------------------------------------------------- whole records

template <class Record>
std::shared_ptr<SaveRecord> ToSaveRecord(const Record& object) {
  auto saved = std::make_shared<SaveRecord>(TypeName<Record>());
  SaveMembers::Writer writer(*saved);
  // The cast is needed because Members serves reading too. Changes to a record, such as new ids,
  // therefore belong under WhenRead.
  SerializationSurrogate<Record>::Members(writer, const_cast<Record&>(object));  // it only reads
  // Comes last, so that add-ons find the record with all regular members in it.
  if constexpr (std::is_same_v<Record, PlayerCharacterData>)
    engine::RunStaticHooks<SerializationSurrogate<Record>>("GetObjectData", object, *saved);
  return saved;
}

// With a wrong type the object is left untouched. With a later problem it may be partly filled, so
// a caller should drop it.
template <class Record>
std::string FromSaveRecord(const SaveRecord& saved, Record& object) {
  if (!IsA<Record>(saved))
    return engine::Str("a ", saved.TypeName(), " stands where a ", TypeName<Record>(), " belongs");
  SaveMembers::Reader reader(saved);
  SerializationSurrogate<Record>::Members(reader, object);
  // Add-ons get to see the character only once its regular members were read without a problem.
  if constexpr (std::is_same_v<Record, PlayerCharacterData>)
    if (reader.Problem().empty())
      engine::RunStaticHooks<SerializationSurrogate<Record>>("SetObjectData", object, saved);
  return std::move(reader.Problem());
}

// The bodies of the templates are in this file, so each kind needs its line here to be linked. A
// new kind takes one for each direction.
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
