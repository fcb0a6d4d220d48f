#include "ui/hud/UIGameMessageHandler.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/task/Task.h"
#include "engine/ui/LayoutGroup.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseItem.h"
#include "net/client/ClientGenericActions.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/messages/GameMessages.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UISceneGlobal.h"

namespace Kalvora {

static const engine::Register<UIGameMessageHandler> registered;

void UIGameMessageHandler::Describe(ClassBuilder<UIGameMessageHandler>& ticker) {
  using Self = UIGameMessageHandler;
  ticker.Fields<&Self::formatKeyRewardExp, &Self::formatKeyRewardGold, &Self::formatKeyRewardItem,
                &Self::formatKeyRewardCurrency, &Self::messagePrefab, &Self::rewardExpPrefab, &Self::rewardGoldPrefab,
                &Self::rewardItemPrefab, &Self::rewardCurrencyPrefab, &Self::errorMessageColor, &Self::messageContainer,
                &Self::newsContainer, &Self::visibleDuration, &Self::secondsPerLetter>();
}

template <class Listen>
void UIGameMessageHandler::ForEachNotice(Listen listen) {
  listen(ClientGenericActions::OnClientReceiveGameMessage(), &UIGameMessageHandler::OnReceiveGameMessage);
  listen(ClientGenericActions::OnClientReceiveChatMessage(), &UIGameMessageHandler::OnReceiveChat);
  listen(ClientGenericActions::OnNotifyRewardExp(), &UIGameMessageHandler::OnNotifyRewardExp);
  listen(ClientGenericActions::OnNotifyRewardGold(), &UIGameMessageHandler::OnNotifyRewardGold);
  listen(ClientGenericActions::OnNotifyRewardItem(), &UIGameMessageHandler::OnNotifyRewardItem);
  listen(ClientGenericActions::OnNotifyRewardCurrency(), &UIGameMessageHandler::OnNotifyRewardCurrency);
}
void UIGameMessageHandler::Awake() {
  for (auto* prefab : {&rewardExpPrefab, &rewardGoldPrefab, &rewardItemPrefab, &rewardCurrencyPrefab})
    if (!*prefab) *prefab = messagePrefab;
}
void UIGameMessageHandler::OnEnable() {
  ForEachNotice([this](auto& event, auto method) { event.Add(this, method); });
}
void UIGameMessageHandler::OnDisable() {
  ForEachNotice([this](auto& event, auto method) { event.Remove(this, method); });
}

// Lines stand where their container aligns them.
static void AlignLike(const GameObject* container, const GameObject& line) {
  const auto* lines = container ? container->GetComponent<engine::LayoutGroup>() : nullptr;
  auto* words = line.GetComponent<engine::LayoutGroup>();
  if (lines && words) words->SetAlign(lines->align);
}
// The line gets its text meanwhile.
static engine::Task<> RemoveWhenRead(Ref<TextWrapper> line, float seconds, float secondsPerLetter) {
  co_await engine::DelaySeconds(seconds);
  if (!line) co_return;
  engine::Destroy(*line->gameObject, secondsPerLetter * static_cast<float>(engine::Utf16Length(line->GetText())));
}
TextWrapper& UIGameMessageHandler::AddLine(const TextWrapper& prefab, GameObject* container) {
  TextWrapper& line = engine::Instantiate(prefab, {.parent = container, .worldPose = false, .active = true});
  line.transform->SetLocalScale(Vector3::One());
  line.transform->SetLocalRotation(Quaternion::Identity());
  AlignLike(container, *line.gameObject);
  RemoveWhenRead(&line, visibleDuration, secondsPerLetter).Forget();
  return line;
}
GameObject* UIGameMessageHandler::PlaceOfNews() const {
  return newsContainer && newsContainer->IsActiveInHierarchy() ? newsContainer : messageContainer;
}
// News lie behind windows, where they hide nothing that the player reads.
TextWrapper& UIGameMessageHandler::AddMessage(const TextWrapper& prefab) {
  if (PlaceOfNews() != messageContainer.Get()) return *news_.emplace_back(&AddLine(prefab, newsContainer));
  if (placeBehind_ && messageContainer && !lastLine_)
    messageContainer->SetSiblingIndex(*std::exchange(placeBehind_, std::nullopt));
  lastLine_ = &AddLine(prefab, messageContainer);
  return *news_.emplace_back(lastLine_);
}
// What the player must know lies in front, until all lines have gone.
TextWrapper& UIGameMessageHandler::AddWarning() {
  lastLine_ = &AddLine(*messagePrefab, messageContainer);
  if (!messageContainer) return *lastLine_;
  if (!placeBehind_) placeBehind_ = messageContainer->SiblingIndex();
  messageContainer->SetSiblingIndex(INT32_MAX);
  return *lastLine_;
}

void UIGameMessageHandler::OnReceiveGameMessage(UITextKeys message) {
  if (!messagePrefab) return;
  const std::string text = LanguageManager::GetText(message);
  // Said again each second while fire is held without ammunition, and for each thing that a full bag has no room for.
  if (lastMessage_ && lastMessage_->GetText() == text) engine::Destroy(*lastMessage_->gameObject);
  TextWrapper& line = AddWarning();
  if (engine::EnumName(message).starts_with("UI_ERROR")) line.SetColor(errorMessageColor);
  line.SetText(text);
  lastMessage_ = newMessage_ = &line;
}
// Announcements are shown in the chat as well, which is easily missed in a fight.
void UIGameMessageHandler::OnReceiveChat(const ChatMessage& line) {
  if (!messagePrefab || line.sender != BaseGameNetworkManager::CHAT_SYSTEM_ANNOUNCER_SENDER) return;
  AddWarning().SetText(LanguageManager::Translate(line.message));
}
// News that a window hides go on among the messages, and aside again when it closes.
void UIGameMessageHandler::MoveNews() {
  GameObject* place = PlaceOfNews();
  std::erase_if(news_, [](const auto& line) { return !line; });
  for (const Ref<TextWrapper>& line : news_) {
    if (!place || line->gameObject->Parent() == place) continue;
    line->gameObject->SetParent(place, false);
    AlignLike(place, *line->gameObject);
  }
}

// Removes a new line that a dialog says too: the window that asked the server may show the answer there.
void UIGameMessageHandler::LateUpdate() {
  MoveNews();
  newExp_ = newGold_ = {};
  newItems_.clear();
  const TextWrapper* line = std::exchange(newMessage_, nullptr);
  const UISceneGlobal* global = line ? UISceneGlobal::Singleton() : nullptr;
  UIMessageDialog* dialog = global ? global->uiMessageDialog.Get() : nullptr;
  if (dialog && dialog->IsVisible() && dialog->Description() == line->GetText()) engine::Destroy(*line->gameObject);
}

template <class... Args>
void UIGameMessageHandler::Tell(const Ref<TextWrapper>& prefab, const UILocaleKeySetting& format, const Args&... args) {
  if (prefab) AddMessage(*prefab).SetText(FormatText(format, args...));
}
// Rewards of the same kind are merged into one line: a party shares each member's, and picking up everything nearby
// brings many.
template <class... Args>
void UIGameMessageHandler::TellSum(Sum& sum, const Ref<TextWrapper>& prefab, const UILocaleKeySetting& format,
                                   int32_t amount, const Args&... what) {
  if (!prefab) return;
  if (!sum.line) sum = {&AddMessage(*prefab)};
  sum.line->SetText(FormatText(format, what..., sum.total += amount));
}
void UIGameMessageHandler::OnNotifyRewardExp(int32_t exp) {
  TellSum(newExp_, rewardExpPrefab, formatKeyRewardExp, exp);
}
void UIGameMessageHandler::OnNotifyRewardGold(int32_t gold) {
  TellSum(newGold_, rewardGoldPrefab, formatKeyRewardGold, gold);
}
void UIGameMessageHandler::OnNotifyRewardItem(int32_t dataId, int16_t amount) {
  if (const BaseItem* item = GameInstance::Items().Get(dataId))
    TellSum(newItems_[dataId], rewardItemPrefab, formatKeyRewardItem, amount, TitleOf(item));
}
void UIGameMessageHandler::OnNotifyRewardCurrency(int32_t dataId, int32_t amount) {
  if (const Currency* currency = GameInstance::Currencies().Get(dataId))
    Tell(rewardCurrencyPrefab, formatKeyRewardCurrency, TitleOf(currency), amount);
}

}  // namespace Kalvora
