// Writes lists of items as text and back, place by place: "Axe Potion*5 -" is an axe, five potions, a free slot.
#pragma once

#include "character/CharacterRelatesDataExtension.h"
#include "engine/base/Text.h"
#include "gamedata/BaseItem.h"

inline std::string Show(const Kalvora::CharacterItemPtr& item) {
  if (Kalvora::IsEmptySlot(item)) return "-";
  return item->GetItem()->Id() + (item->amount == 1 ? "" : engine::Str('*', item->amount));
}
inline std::string Show(const Kalvora::CharacterItemList& items) {
  std::string text;
  for (const auto& item : items) text += (text.empty() ? "" : " ") + Show(item);
  return text;
}
inline void Fill(Kalvora::CharacterItemList& items, const std::string& text) {
  items.Clear();
  for (const std::string& entry : engine::Split(text, ' ')) {
    if (entry.empty()) continue;
    const auto parts = engine::Split(entry, '*');
    const int16_t amount = parts.size() > 1 ? engine::ParseNumber<int16_t>(parts[1]).value_or(1) : int16_t{1};
    items.Add(entry == "-" ? Kalvora::CharacterItem::CreateEmptySlot()
                           : Kalvora::CharacterItem::Create(Kalvora::BaseGameData::MakeDataId(parts[0]), 1, amount));
  }
}
