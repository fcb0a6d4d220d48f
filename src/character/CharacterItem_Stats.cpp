#include "character/BaseGameplayRule.h"
#include "character/CharacterItem.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemExtension.h"

namespace Kalvora {

// ---------------------------------------------------------------- the piece itself

float CharacterItem::GetEquipmentStatsRate() const {
  return GameInstance::Singleton()->gameplayRule->GetEquipmentStatsRate(*this);
}
std::pair<DamageElement*, float> CharacterItem::GetArmorAmount() const {
  if (!GetDefendItem()) return {};
  return ItemExtension::GetArmorAmount(GetDefendItem(), level, GetEquipmentStatsRate());
}
std::pair<DamageElement*, MinMaxFloat> CharacterItem::GetDamageAmount(const ICharacterData& character) const {
  if (!GetWeaponItem()) return {};
  return ItemExtension::GetDamageAmount(GetWeaponItem(), level, GetEquipmentStatsRate(), character);
}

// ---------------------------------------------------------------- kept with the piece

struct CharacterItem::KeptIncreases : Increases {
  int32_t dataId;
  int16_t level, randomSeed;
  std::vector<int32_t> ofSockets;
};

// A socket may name anything, or what the game no longer has.
static Bonus SumSockets(const std::vector<int32_t>& sockets) {
  Bonus sum;
  for (const int32_t enhancerId : sockets) {
    BaseItem* enhancer = enhancerId == 0 ? nullptr : GameInstance::Items().Get(enhancerId);
    if (!ItemExtension::IsSocketEnhancer(enhancer)) continue;
    if (const auto* effect = engine::Cast<ISocketEnhancerItem>(enhancer)) sum += effect->SocketEnhanceEffect();
  }
  return sum;
}

const CharacterItem::Increases& CharacterItem::GetIncreases() const {
  static const Increases nothing;
  const IEquipmentItem* equipment = GetEquipmentItem();
  if (!equipment) return nothing;
  if (!increases_ || increases_->dataId != dataId || increases_->level != level ||
      increases_->randomSeed != randomSeed || increases_->ofSockets != sockets)
    increases_ = std::make_shared<const KeptIncreases>(
        KeptIncreases{{Gift(ItemExtension::GetIncreases(equipment, level, randomSeed)), Gift(SumSockets(sockets))},
                      dataId,
                      level,
                      randomSeed,
                      sockets});
  return *increases_;
}

}  // namespace Kalvora
