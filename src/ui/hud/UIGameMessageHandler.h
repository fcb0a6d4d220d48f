// Notifications: short lines that disappear by themselves, for messages and announcements of the game, and for rewards.
// Other code adds lines with AddMessage.
#pragma once

#include <map>

#include "core/localisation/LanguageManager.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

struct ChatMessage;

class UIGameMessageHandler : public Described<UIGameMessageHandler, Component> {
 public:
  static void Describe(ClassBuilder<UIGameMessageHandler>& ticker);
  UILocaleKeySetting formatKeyRewardExp = UIFormatKeys::UI_FORMAT_NOTIFY_REWARD_EXP;
  UILocaleKeySetting formatKeyRewardGold = UIFormatKeys::UI_FORMAT_NOTIFY_REWARD_GOLD;
  UILocaleKeySetting formatKeyRewardItem = UIFormatKeys::UI_FORMAT_NOTIFY_REWARD_ITEM;  // {0}: what, {1}: how many
  UILocaleKeySetting formatKeyRewardCurrency = UIFormatKeys::UI_FORMAT_NOTIFY_REWARD_CURRENCY;  // the same
  Ref<TextWrapper> messagePrefab;
  Ref<TextWrapper> rewardExpPrefab, rewardGoldPrefab, rewardItemPrefab, rewardCurrencyPrefab;  // not set: messagePrefab
  Color errorMessageColor{1, 0, 0, 1};
  Ref<GameObject> messageContainer;
  Ref<GameObject> newsContainer;  // while it is shown, it takes what AddMessage makes: it may stand aside
  float visibleDuration = 0;      // seconds
  float secondsPerLetter = 0;     // in addition: long lines take longer to read

  TextWrapper& AddMessage(const TextWrapper& prefab);
  void OnReceiveGameMessage(UITextKeys message);
  void OnReceiveChat(const ChatMessage& line);
  void OnNotifyRewardExp(int32_t exp);
  void OnNotifyRewardGold(int32_t gold);
  void OnNotifyRewardItem(int32_t dataId, int16_t amount);
  void OnNotifyRewardCurrency(int32_t dataId, int32_t amount);

  void Awake() override;
  void OnEnable() override;
  void OnDisable() override;
  void LateUpdate() override;

 private:
  TextWrapper& AddLine(const TextWrapper& prefab, GameObject* container);
  TextWrapper& AddWarning();
  GameObject* PlaceOfNews() const;
  void MoveNews();
  template <class Listen>
  void ForEachNotice(Listen listen);
  template <class... Args>
  void Tell(const Ref<TextWrapper>& prefab, const UILocaleKeySetting& format, const Args&... args);

  struct Sum {
    Ref<TextWrapper> line;
    int64_t total = 0;
  };
  template <class... Args>
  void TellSum(Sum& sum, const Ref<TextWrapper>& prefab, const UILocaleKeySetting& format, int32_t amount,
               const Args&... what);

  std::optional<int> placeBehind_;  // of the lines among their siblings, while they are in front
  Ref<TextWrapper> lastLine_;       // none: all have gone
  std::vector<Ref<TextWrapper>> news_;
  Ref<TextWrapper> lastMessage_;  // of the game
  Ref<TextWrapper> newMessage_;   // the same, of this frame
  Sum newExp_, newGold_;          // the same
  std::map<int32_t, Sum> newItems_;
};

}  // namespace Kalvora
