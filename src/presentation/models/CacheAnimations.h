// Which animations a model has for a weapon type or a skill, found by their numbers. Models ask in every action, so the
// designer's lists are sorted and completed once for all models with the same id: those of whichever asked first.
#pragma once

#include <unordered_map>

#include "core/Names.h"

namespace Kalvora {

// What a model plays with one type of weapon, or for one skill.
class IWeaponAnims {
 public:
  virtual ~IWeaponAnims() = default;
  virtual WeaponType* Data() const = 0;  // none: it is never found
};
class ISkillAnims {
 public:
  virtual ~ISkillAnims() = default;
  virtual BaseSkill* Data() const = 0;
};

class ICacheAnimations {
 public:
  virtual ~ICacheAnimations() = default;

 protected:
  static int32_t DataIdOf(const WeaponType& weaponType);
  static int32_t DataIdOf(const BaseSkill& skill);
};

template <class TWeaponAnims, class TSkillAnims>
class CacheAnimations final : public ICacheAnimations {
 public:
  CacheAnimations(const std::vector<TWeaponAnims>& weaponAnimations, const std::vector<TSkillAnims>& skillAnimations)
      : cacheWeaponAnimations(Sorted(weaponAnimations)), cacheSkillAnimations(Sorted(skillAnimations)) {}
  std::unordered_map<int32_t, TWeaponAnims> cacheWeaponAnimations;
  std::unordered_map<int32_t, TSkillAnims> cacheSkillAnimations;

 private:
  template <class Anims>
  static std::unordered_map<int32_t, Anims> Sorted(const std::vector<Anims>& list) {
    std::unordered_map<int32_t, Anims> sorted;
    for (const Anims& anims : list) {
      const auto* data = anims.Data();
      if (!data) continue;
      Anims& kept = sorted[DataIdOf(*data)] = anims;  // the later one counts
      if constexpr (requires { kept.CompleteDirections(); }) kept.CompleteDirections();
    }
    return sorted;
  }
};

class CacheAnimationsManager {
 public:
  // The result stays valid until other lists are set for that id. None when there is no set.
  template <class TWeaponAnims, class TSkillAnims>
  static const TWeaponAnims* SetAndTryGetCacheWeaponAnimations(int32_t id,
                                                               const std::vector<TWeaponAnims>& weaponAnimations,
                                                               const std::vector<TSkillAnims>& skillAnimations,
                                                               int32_t dataId) {
    const auto* cache = SetAndGetCacheAnimations(id, weaponAnimations, skillAnimations);
    return cache ? Find(cache->cacheWeaponAnimations, dataId) : nullptr;
  }
  template <class TWeaponAnims, class TSkillAnims>
  static const TSkillAnims* SetAndTryGetCacheSkillAnimations(int32_t id,
                                                             const std::vector<TWeaponAnims>& weaponAnimations,
                                                             const std::vector<TSkillAnims>& skillAnimations,
                                                             int32_t dataId) {
    const auto* cache = SetAndGetCacheAnimations(id, weaponAnimations, skillAnimations);
    return cache ? Find(cache->cacheSkillAnimations, dataId) : nullptr;
  }

  template <class TWeaponAnims, class TSkillAnims>
  static void SetCacheAnimations(int32_t id, const std::vector<TWeaponAnims>& weaponAnimations,
                                 const std::vector<TSkillAnims>& skillAnimations) {
    CacheAnims()[id] = std::make_unique<CacheAnimations<TWeaponAnims, TSkillAnims>>(weaponAnimations, skillAnimations);
  }
  // None for an id of another kind of model.
  template <class TWeaponAnims, class TSkillAnims>
  static const CacheAnimations<TWeaponAnims, TSkillAnims>* GetCacheAnimations(int32_t id) {
    const auto found = CacheAnims().find(id);
    return found == CacheAnims().end()
               ? nullptr
               : dynamic_cast<const CacheAnimations<TWeaponAnims, TSkillAnims>*>(found->second.get());
  }
  template <class TWeaponAnims, class TSkillAnims>
  static const CacheAnimations<TWeaponAnims, TSkillAnims>* SetAndGetCacheAnimations(
      int32_t id, const std::vector<TWeaponAnims>& weaponAnimations, const std::vector<TSkillAnims>& skillAnimations) {
    if (!CacheAnims().contains(id)) SetCacheAnimations(id, weaponAnimations, skillAnimations);
    return GetCacheAnimations<TWeaponAnims, TSkillAnims>(id);
  }

 private:
  using Caches = std::unordered_map<int32_t, std::unique_ptr<ICacheAnimations>>;
  static Caches& CacheAnims();  // of the running program, by model id
  template <class Anims>
  static const Anims* Find(const std::unordered_map<int32_t, Anims>& sorted, int32_t dataId) {
    const auto found = sorted.find(dataId);
    return found == sorted.end() ? nullptr : &found->second;
  }
};

}  // namespace Kalvora
