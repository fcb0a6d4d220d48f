// Makes a LanguageManager with these languages: Speak({{"ENG", {{"UI_LABEL_YES", "Yes"}}}, {"DEU", {}}});
#pragma once

#include "core/localisation/LanguageManager.h"
#include "engine/object/GameObject.h"

inline void Speak(const std::vector<Kalvora::Language>& languages) {
  engine::GameObject& object = engine::CreateObject("Languages");
  object.SetActive(false);
  object.AddComponent<Kalvora::LanguageManager>().languageList = languages;
  object.SetActive(true);
}
