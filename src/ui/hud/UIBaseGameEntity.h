// Shows something that stands in the world, beginning with its name. The same views serve twice: as labels over heads,
// and on the screen for the selected entity (UISceneGameplay). The creator passes the entity as data.
//
// A view decides itself whether it is seen. It does so with a canvas of its own, and stays active meanwhile.
//
//   UIBaseGameEntity            people to talk to, things that lie about, vehicles
//     UIDamageableEntity        and how much is left of it: buildings, harvestables
//       UICharacterEntity       and what it is up to: players, monsters
#pragma once

#include "core/localisation/LanguageManager.h"
#include "entities/DamageableEntity.h"
#include "ui/framework/UIGageValue.h"
#include "ui/framework/UISelectionEntry.h"

namespace engine {
class Canvas;
}

namespace Kalvora {

class UIBaseGameEntity : public Described<UIBaseGameEntity, UISelectionEntry<Ref<BaseGameEntity>>> {
 public:
  enum class Visibility : uint8_t { VisibleWhenSelected, VisibleWhenNearby, AlwaysVisible };
  static void Describe(ClassBuilder<UIBaseGameEntity>& view);

  UILocaleKeySetting formatKeyTitle = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyTitleB = UIFormatKeys::UI_FORMAT_SIMPLE;
  Ref<TextWrapper> uiTextTitle, uiTextTitleB;  // hidden while there is nothing to say
  enum Visibility visibility = Visibility::VisibleWhenSelected;
  float visibleDistance = 30;  // from the player's character; always seen is seen from anywhere

  BaseGameEntity* Entity() const { return Data(); }
  engine::Canvas& CacheCanvas();

  void Awake() override;
  void Update() override;

 protected:
  virtual bool ValidateToUpdateUI() const;  // it may be seen at all
  virtual void ShowEntity();                // in each frame in which it is seen
  void UpdateData() override;
  void UpdateUI() override;

 private:
  bool IsInSight(const BasePlayerCharacterEntity& player) const;
  bool IsBehindWindow() const;

  Ref<engine::Canvas> canvas_;
  std::string shownTitle_, shownTitleB_;
  bool hasShownTitles_ = false;  // in this language
};

class UIDamageableEntity : public Described<UIDamageableEntity, UIBaseGameEntity> {
 public:
  static void Describe(ClassBuilder<UIDamageableEntity>& view);
  UIGageValue uiGageHp;
  bool hideWhileDead = false;

  DamageableEntity* Damageable() const { return engine::Cast<DamageableEntity>(Entity()); }

 protected:
  bool ValidateToUpdateUI() const override;
  void ShowEntity() override;
};

}  // namespace Kalvora
