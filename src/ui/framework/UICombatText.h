// Combat text: an amount that appears over a character that is hit, healed or missed, for a moment. Its layouts:
// assets/ui/combat/.
#pragma once

#include "ui/framework/UIFollowWorldPosition.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

class UICombatText : public Described<UICombatText, Component> {
 public:
  static void Describe(ClassBuilder<UICombatText>& text);
  float lifeTime = 2;  // seconds
  std::string format = "{0}";
  std::string formatKey;  // of the same in other languages
  bool showPositiveSign = false;
  int32_t leastAmount = 0;       // what is less isn't worth a text, like what comes back by itself in each second
  Ref<UICombatText> overPlayer;  // in its place over the player's own character: what it takes, not what it deals

  int32_t Amount() const { return amount_; }
  void SetAmount(int32_t amount);

  UIFollowWorldObject* CacheObjectFollower();
  TextWrapper* CacheText();
  bool AlreadyCachedComponents() const { return alreadyCachedComponents_; }
  void CacheComponents();

  void Awake() override;

 private:
  int32_t amount_ = 0;
  bool alreadyCachedComponents_ = false;
  Ref<UIFollowWorldObject> objectFollower_;
  Ref<TextWrapper> text_;
};

// Lets a widget rise from its place and fade at last, so that one amount doesn't cover the next.
class UIFloatAway : public Described<UIFloatAway, Component> {
 public:
  static void Describe(ClassBuilder<UIFloatAway>& floating);
  float duration = 2;  // seconds
  float height = 90;   // that it rises
  float scatter = 0;   // how far beside its place it begins, at most
  float fadeAfter = 1;

  void Awake() override;
  void Update() override;

 private:
  float age_ = 0, aside_ = 0;
};

}  // namespace Kalvora
