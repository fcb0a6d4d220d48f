// Is there anything in it, and where? An empty record is none, or the Empty of its class itself; an empty slot is also
// one whose item is unknown or whose amount is 0.
#pragma once

#include "character/CharacterBuff.h"
#include "character/CharacterQuest.h"
#include "character/CharacterRecords.h"
#include "character/CharacterSummon.h"

namespace Kalvora {

template <class Record>
  requires requires { Record::Empty; }
bool IsEmpty(const std::shared_ptr<Record>& record) {
  return !record || record == Record::Empty;
}
inline bool IsEmpty(const CharacterStats& stats) { return stats == CharacterStats::Empty; }

inline bool NotEmptySlot(const CharacterItemPtr& item) { return !IsEmpty(item) && item->GetItem() && item->amount > 0; }
inline bool IsEmptySlot(const CharacterItemPtr& item) { return !NotEmptySlot(item); }
// Whether something may take its place. An item that the game has no data for today can't be used, but is kept for the
// day it has.
inline bool IsFreeSlot(const CharacterItemPtr& item) { return IsEmpty(item) || item->dataId == 0 || item->amount <= 0; }

inline bool NotEmptyRightHandSlot(const EquipWeaponsPtr& weapons) {
  return weapons && NotEmptySlot(weapons->rightHand);
}
inline bool NotEmptyLeftHandSlot(const EquipWeaponsPtr& weapons) { return weapons && NotEmptySlot(weapons->leftHand); }
inline bool IsEmptyRightHandSlot(const EquipWeaponsPtr& weapons) { return !NotEmptyRightHandSlot(weapons); }
inline bool IsEmptyLeftHandSlot(const EquipWeaponsPtr& weapons) { return !NotEmptyLeftHandSlot(weapons); }

// What a hand holds, as what it is; none for an empty hand or anything else.
inline IWeaponItem* GetRightHandWeaponItem(const EquipWeaponsPtr& weapons) {
  return NotEmptyRightHandSlot(weapons) ? weapons->rightHand->GetWeaponItem() : nullptr;
}
inline IWeaponItem* GetLeftHandWeaponItem(const EquipWeaponsPtr& weapons) {
  return NotEmptyLeftHandSlot(weapons) ? weapons->leftHand->GetWeaponItem() : nullptr;
}
inline IShieldItem* GetLeftHandShieldItem(const EquipWeaponsPtr& weapons) {
  return NotEmptyLeftHandSlot(weapons) ? weapons->leftHand->GetShieldItem() : nullptr;
}
inline IEquipmentItem* GetRightHandEquipmentItem(const EquipWeaponsPtr& weapons) {
  return NotEmptyRightHandSlot(weapons) ? weapons->rightHand->GetEquipmentItem() : nullptr;
}
inline IEquipmentItem* GetLeftHandEquipmentItem(const EquipWeaponsPtr& weapons) {
  return NotEmptyLeftHandSlot(weapons) ? weapons->leftHand->GetEquipmentItem() : nullptr;
}

// The first of a list that matches; -1 for none.
template <class Record, class Predicate>
int32_t IndexOf(const RecordList<std::shared_ptr<Record>>& list, const Predicate& matches) {
  for (int i = 0; i < list.Count(); ++i)
    if (list[i] && matches(*list[i])) return i;
  return -1;
}

}  // namespace Kalvora
