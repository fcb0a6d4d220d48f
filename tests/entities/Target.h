// Targets for tests of combat: each blow takes its full amount, and is noted.
#pragma once

#include "engine/physics/Colliders3D.h"
#include "entities/DamageableHitBox.h"
#include "gamedata/IItem.h"
#include "tests/character/Fighter.h"

class Target : public engine::Described<Target, Kalvora::DamageableEntity> {
 public:
  std::vector<int32_t> blows;
  std::function<void()> onBlow;  // called once, at the next blow

 protected:
  void ApplyReceiveDamage(const engine::Vector3&, const Kalvora::EntityInfo&, const Kalvora::DamageMap& amounts,
                          const Kalvora::HitWith&, int32_t, Kalvora::CombatAmountType& type, int32_t& damage) override {
    for (const auto& [element, amount] : amounts) damage += static_cast<int32_t>(amount.max);
    type = Kalvora::CombatAmountType::NormalDamage;
    blows.push_back(damage);
    SetCurrentHp(CurrentHp() - damage);
    if (const auto react = std::exchange(onBlow, nullptr)) react();
  }
};

// Makes a solid box on a layer.
inline engine::GameObject& MakeBlock(const std::string& name, const engine::Vector3& position,
                                     const engine::Vector3& size, int32_t layer = 0) {
  engine::GameObject& block = engine::CreateObject(name);
  block.layer = layer;
  block.transform.SetPosition(position);
  block.AddComponent<engine::BoxCollider>().SetSize(size);
  return block;
}
// Makes a target that is one metre wide. For each rate it gets one more hit box of that size, at heights 0, 1 ...,
// which multiplies the damage by the rate.
inline Target& MakeTarget(const std::string& name, const engine::Vector3& position,
                          const std::vector<float>& rates = {}) {
  engine::GameObject& object = MakeBlock(name, position, {1, 1, 1}, Kalvora::GameInstance::Singleton()->characterLayer);
  for (size_t i = 0; i < rates.size(); ++i) {
    engine::GameObject& part = engine::CreateObject("HitBox", &object);
    part.transform.SetLocalPosition({0, static_cast<float>(i), 0});
    part.AddComponent<engine::BoxCollider>().SetTrigger(true);
    part.AddComponent<Kalvora::DamageableHitBox>().damageRate = rates[i];
  }
  auto& target = object.AddComponent<Target>();
  target.SetCurrentHp(1000);
  Host().Spawn(target.Identity());
  return target;
}
