// A character's totals and what follows from them, kept until something changes: a change of the character marks its
// cache, and the next question has it worked out anew, once.
#pragma once

#include <optional>

#include "character/CharacterTotals.h"

namespace Kalvora {

struct Buff;

class CharacterDataCache : public CharacterTotals {
 public:
  bool isRecaching = true;  // to be worked out at the next look-up
  float totalItemWeight = 0;
  int16_t totalItemSlot = 0;
  float limitItemWeight = 0;
  int16_t limitItemSlot = 0;
  bool disallowMove = false, disallowAttack = false, disallowUseSkill = false, disallowUseItem = false;
  bool freezeAnimation = false, isHide = false, muteFootstepSound = false;
  bool isOverweight = false;

  void MakeCache(const ICharacterData& character);  // when it was marked
  void UpdateAppliedAilments(const Buff& buff);
  bool AllAilmentsWereApplied() const {
    return disallowMove && disallowAttack && disallowUseSkill && disallowUseItem && freezeAnimation && isHide &&
           muteFootstepSound;
  }

  // By data id, or by the Id it is the hash of; 0 for what the character lacks.
  float GetAttribute(int32_t dataId) const;
  int16_t GetSkill(int32_t dataId) const;
  float GetResistance(int32_t dataId) const;
  float GetArmor(int32_t dataId) const;
  MinMaxFloat GetIncreaseDamage(int32_t dataId) const;
  int32_t GetEquipmentSet(int32_t dataId) const;
  float GetAttribute(std::string_view id) const;
  int16_t GetSkill(std::string_view id) const;
  float GetResistance(std::string_view id) const;
  float GetArmor(std::string_view id) const;
  MinMaxFloat GetIncreaseDamage(std::string_view id) const;
  int32_t GetEquipmentSet(std::string_view id) const;

 private:
  friend class CharacterDataCacheManager;
  std::optional<uint64_t> madeFrom_;  // what the totals were worked out from
};

class CharacterDataCacheManager {
 public:
  static CharacterDataCache& GetCaches(const ICharacterData& character);  // up to date
  static void MarkToMakeCaches(const ICharacterData& character);
  // One of its lists has changed. Its totals are worked out anew only if that counts for them: most wear doesn't.
  static void MarkListChange(const ICharacterData& character);
};

}  // namespace Kalvora
