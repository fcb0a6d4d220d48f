// A window about other people, opened by a hero called Ann. The test says who else exists, and who of them is online.
//
//   SocialWindow window("ui/social/Party");
//   window.others.offlineOffsets["Ben"] = 90;      offline for 90 seconds; all others are online
#pragma once

#include <gmock/gmock.h>

#include <map>

#include "net/social/SocialCharacterData.h"
#include "tests/kit/HeroWindow.h"
#include "ui/hud/social/UISocialGroup.h"

struct KnownPeople : Kalvora::Described<KnownPeople, Kalvora::Component>, Kalvora::IClientOnlineCharacterHandlers {
  std::map<std::string, int32_t> offlineOffsets;
  bool IsCharacterOnline(const std::string& id) const override { return GetCharacterOfflineOffsets(id) < 6; }
  int32_t GetCharacterOfflineOffsets(const std::string& id) const override {
    if (id.empty()) return INT32_MAX;
    const auto found = offlineOffsets.find(id);
    return found == offlineOffsets.end() ? 0 : found->second;
  }
};

inline Kalvora::SocialCharacterData Person(const std::string& name) {
  return {.id = name, .characterName = name, .level = 7, .currentHp = 40, .maxHp = 80, .currentMp = 10, .maxMp = 10};
}

class SocialWindow : public HeroWindow {
 public:
  explicit SocialWindow(const std::string& layout) : HeroWindow(layout) {
    engine::CreateObject("Languages").AddComponent<Kalvora::LanguageManager>();
    hero.SetId("Ann");
    hero.SetCharacterName("Ann");
    Kalvora::GameInstance::Slots().clientOnlineCharacterHandlers =
        Kalvora::Ref<Kalvora::IClientOnlineCharacterHandlers>(&others);
  }
  // The names in a list, the selected one in brackets.
  std::vector<std::string> Listed(Kalvora::UISocialGroup& group) {
    Frames(2);
    std::vector<std::string> names;
    for (const auto* entry : group.uiMemberContainer->GetComponentsInChildren<Kalvora::UISocialCharacter>())
      names.push_back(entry->IsSelected() ? "[" + entry->Data().characterName + "]" : entry->Data().characterName);
    return names;
  }
  // The text of the front dialog; empty without one.
  std::string Dialog() {
    Frame();
    auto& dialog = *Kalvora::UISceneGlobal::Singleton()->uiMessageDialog;
    return dialog.IsVisible() ? dialog.uiTextDescription->GetText() : "";
  }
  void Answer(bool yes) {
    auto& dialog = *Kalvora::UISceneGlobal::Singleton()->uiMessageDialog;
    hand.Click(Hand::MiddleOf(*(yes ? dialog.buttonYes : dialog.buttonNo)->gameObject));
    Frames(2);
  }

  KnownPeople& others = engine::CreateObject("Others").AddComponent<KnownPeople>();
};
