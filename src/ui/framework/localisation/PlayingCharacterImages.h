// Pictures that follow the character being played: what it fights with, and what it is.
#pragma once

#include <unordered_map>
#include <vector>

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/ui/Image.h"

namespace Kalvora {

// Two components keep an image in step with the played character, one by weapon type and one by
// character record. Each has a list of VariesSprite pairs, a key and its sprite, that Describe
// opens to layouts. Awake copies the list into a private map, and Update reads that map each
// frame.
class ImageBasedOnEquippedWeaponType : public Described<ImageBasedOnEquippedWeaponType, Component> {
 public:
  static void Describe(ClassBuilder<ImageBasedOnEquippedWeaponType>& component);
  struct VariesSprite {
    class WeaponType* weaponType = nullptr;
    engine::Sprite* sprite = nullptr;
    static void Describe(ClassBuilder<VariesSprite>& varies);
  };
  Ref<engine::Image> image;                 // not set: the one on its own object
  engine::Sprite* defaultSprite = nullptr;  // for all others
  std::vector<VariesSprite> variesSprites;

  void Awake() override;
  void Update() override;

 private:
  // Filled in Awake. It owns neither the types nor the sprites it points to.
  std::unordered_map<const class WeaponType*, engine::Sprite*> variesSpritesDict_;
};

class ImageBasedOnPlayingCharacterClass : public Described<ImageBasedOnPlayingCharacterClass, Component> {
 public:
  static void Describe(ClassBuilder<ImageBasedOnPlayingCharacterClass>& component);
  struct VariesSprite {
    PlayerCharacter* characterClass = nullptr;
    engine::Sprite* sprite = nullptr;
    static void Describe(ClassBuilder<VariesSprite>& varies);
  };
  // Not set: Awake looks for one on its own object, and without one Update does nothing.
  Ref<engine::Image> image;
  engine::Sprite* defaultSprite = nullptr;
  std::vector<VariesSprite> variesSprites;

  void Awake() override;
  void Update() override;

 private:
  std::unordered_map<const PlayerCharacter*, engine::Sprite*> variesSpritesDict_;
};

}  // namespace Kalvora
