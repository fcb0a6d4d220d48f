// Computing a character's totals, with 12 pieces of equipment, their sockets and sets, 5 attributes and 20 buffs,
// against adding the same numbers from an array.
#include <vector>

#include "bench/Bench.h"
#include "character/CharacterBuff.h"
#include "character/CharacterData.h"
#include "character/CharacterDataCache.h"
#include "character/DefaultGameplayRule.h"
#include "core/GameInstance.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/StatusEffect.h"

using namespace Kalvora;

namespace {

constexpr int PIECES = 12, SOCKETS = 2, BUFFS = 20, ATTRIBUTES = 5, SET_EFFECTS = 3;

// A knight with all that equipment and all those buffs.
void Equip(PlayerCharacterData& knight) {
  engine::Assets& assets = engine::App::Current().assets;
  auto& game = engine::CreateObject("Game").AddComponent<GameInstance>();
  game.gameplayRule = &assets.Create<DefaultGameplayRule>("Rule");
  game.defaultDamageElement = &assets.Create<DamageElement>("Fire");
  GameInstance::SetSingleton(&game);
  const CharacterStats stats{.hp = 10, .mp = 5, .accuracy = 1, .evasion = 1, .criRate = 0.01f};

  std::vector<Attribute*> attributes;
  for (int i = 0; i < ATTRIBUTES; ++i) {
    attributes.push_back(&assets.Create<Attribute>(engine::Str("Attribute", i)));
    attributes.back()->statsIncreaseEachLevel = stats;
  }
  GameInstance::AddAttributes(attributes);
  auto& knights = assets.Create<PlayerCharacter>("Knight");
  knights.stats = {stats, stats};
  GameInstance::AddCharacters({&knights});
  auto& set = assets.Create<EquipmentSet>("Set");
  set.effects.resize(SET_EFFECTS, {.stats = stats, .attributes = {{attributes[0], 1}}});
  auto& gem = assets.Create<SocketEnhancerItem>("Gem");
  gem.socketEnhanceEffect = {.stats = stats, .attributes = {{attributes[1], 1}}};
  auto& armor = assets.Create<ArmorItem>("Armor");
  armor.equipmentSet = &set;
  armor.armorAmount = {game.defaultDamageElement, {3, 1}};
  armor.increaseStats = {stats, stats};
  armor.increaseStatsRate = {stats, {}};
  armor.increaseAttributes = {{attributes[2], {1, 1}}};
  armor.increaseResistances = {{game.defaultDamageElement, {0.01f}}};
  GameInstance::AddItems({&gem, &armor});
  auto& blessing = assets.Create<StatusEffect>("Blessing");
  blessing.buff.increaseStats = {stats, stats};
  blessing.buff.increaseAttributes = {{attributes[3], {1, 1}}};
  GameInstance::AddStatusEffects({&blessing});

  knight.SetDataId(knights.DataId());
  knight.SetLevel(10);
  knight.SelectableWeaponSets().Add(std::make_shared<EquipWeapons>());
  for (const Attribute* attribute : attributes) knight.Attributes().Add(CharacterAttribute::Create(*attribute, 10));
  for (int i = 0; i < PIECES; ++i) {
    const auto piece = CharacterItem::Create(armor, 3);
    piece->sockets.assign(SOCKETS, gem.DataId());
    knight.EquipItems().Add(piece);
  }
  for (int i = 0; i < BUFFS; ++i)
    knight.Buffs().Add(CharacterBuff::Create(BuffType::StatusEffect, blessing.DataId(), 2));
}

const Benchmark totals("character", [] {
  engine::App app;
  PlayerCharacterData knight;
  Equip(knight);

  // The stats of each source and of the attribute that it raises, and the rates of the equipment.
  constexpr int SOURCES = 1 + ATTRIBUTES + PIECES * (3 + 2 * SOCKETS) + 2 * SET_EFFECTS + 2 * BUFFS;
  std::vector<CharacterStats> numbers(SOURCES, CharacterStats{.hp = 1});
  const auto ours = [&] {
    CharacterDataCacheManager::MarkToMakeCaches(knight);
    Keep(CharacterDataCacheManager::GetCaches(knight).maxHp);
  };
  const auto plain = [&] {
    CharacterStats sum;
    for (const CharacterStats& each : numbers)
      for (size_t i = 0; i < sizeof sum / sizeof(float); ++i) (&sum.hp)[i] += (&each.hp)[i];
    Keep(sum);
  };
  Report("character's totals", Measure(ours, plain), "µs a rebuild");
  const auto afterABlow = [&] {
    CharacterDataCacheManager::MarkListChange(knight);
    Keep(CharacterDataCacheManager::GetCaches(knight).maxHp);
  };
  Report("character's totals, a piece worn", Measure(afterABlow, plain), "µs a look-up");
});

}  // namespace
