// For windows that write their texts only when something happens: each frame they ask whether to write them anew,
// since the player has chosen another language.
//
//   if (language_.HasChanged()) ShowTitle();
#pragma once

#include "core/localisation/LanguageManager.h"

namespace Kalvora {

class LanguageWatch {
 public:
  bool HasChanged() {
    const std::string& now = LanguageManager::CurrentLanguageKey();
    return key_ != now && !std::exchange(key_, now).empty();
  }

 private:
  std::string key_;  // of the last time; empty before that
};

}  // namespace Kalvora
