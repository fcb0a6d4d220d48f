// A player's character as a whole: written, read and copied. Works on records and on characters in the world alike.
//
//   Id text, DataId, EntityId packed ints, UserId text, FactionId packed int, CharacterName text, Level packed short,
//   Exp, CurrentHp, CurrentMp, CurrentStamina, CurrentFood, CurrentWater packed ints, StatPoint, SkillPoint floats,
//   Gold, UserGold, UserCash, PartyId, GuildId packed ints, GuildRole byte, SharedGuildExp packed int, CurrentMapName text,
//   [transforms: CurrentPosition, CurrentRotation], RespawnMapName text, [transforms: RespawnPosition], MountDataId packed int,
//   LastDeadTime, UnmuteTime, LastUpdate packed longs; then the sections asked for, each a count and its records:
//   attributes byte, buffs byte, skills short, skillUsages byte, summons byte, equipItems byte, nonEquipItems short,
//   hotkeys byte, quests short, currencies byte; EquipWeaponSet byte; equipWeapons byte; what the add-on hooks write
#pragma once

#include "character/CharacterData.h"

namespace Kalvora {

// Which sections of a character travel.
struct CharacterSections {
  bool transforms = true, equipWeapons = true, attributes = true, skills = true, skillUsages = true, buffs = true;
  bool equipItems = true, nonEquipItems = true, summons = true, hotkeys = true, quests = true, currencies = true;
};

namespace PlayerCharacterDataExtension {

// Add-ons join in with engine::Hook<PlayerCharacterDataExtension::Hooks>: "SerializeCharacterData" and
// "DeserializeCharacterData" (character, writer or reader), "CloneTo" (from, to), "SetNewCharacterData",
// "ValidateCharacterData".
struct Hooks {};

void SerializeCharacterData(const IPlayerCharacterData& character, ByteWriter& writer,
                            const CharacterSections& sections = {});
// False when the bytes are cut or damaged; the character is untouched then. What arrives is added to the lists it has.
bool DeserializeCharacterData(IPlayerCharacterData& character, ByteReader& reader,
                              const CharacterSections& sections = {});
void CloneTo(const IPlayerCharacterData& from, IPlayerCharacterData& to);  // the lists share their records afterwards

int32_t IndexOfHotkey(const IPlayerCharacterData& character, std::string_view hotkeyId);  // -1: none, as for the others
int32_t IndexOfQuest(const IPlayerCharacterData& character, int32_t dataId);
int32_t IndexOfCurrency(const IPlayerCharacterData& character, int32_t dataId);
void ClearParty(IPlayerCharacterData& character);
void ClearGuild(IPlayerCharacterData& character);
bool IsMuting(const IPlayerCharacterData& character);

}  // namespace PlayerCharacterDataExtension

// Orders characters by when they were last played.
class PlayerCharacterDataLastUpdateComparer {
 public:
  PlayerCharacterDataLastUpdateComparer& Asc() { return sign_ = 1, *this; }
  PlayerCharacterDataLastUpdateComparer& Desc() { return sign_ = -1, *this; }
  int Compare(const IPlayerCharacterData& a, const IPlayerCharacterData& b) const {
    return sign_ * ((a.LastUpdate() > b.LastUpdate()) - (a.LastUpdate() < b.LastUpdate()));
  }
  bool operator()(const std::shared_ptr<PlayerCharacterData>& a, const std::shared_ptr<PlayerCharacterData>& b) const {
    return Compare(*a, *b) < 0;
  }

 private:
  int sign_ = 1;
};

}  // namespace Kalvora
