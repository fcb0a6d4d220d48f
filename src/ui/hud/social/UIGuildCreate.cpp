/*
 * Shows what founding a guild costs and sends the request with the chosen name. OnEnable writes
 * the costs from the social settings, and OnClickCreate checks the name and asks the server.
 * CreateGuildCallback then unlocks the dialog, and closes it if the guild was founded. The flag
 * isAsking_ spans the time between click and answer, so one dialog has one request under way.
 */
#include "ui/hud/social/UIGuildCreate.h"

#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "engine/ui/Modal.h"
#include "net/client/ClientHandlers.h"
#include "net/client/GameNetworkingReponseUtils.h"
#include "net/messages/GuildMessages.h"
#include "net/social/SocialSystemSetting.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/character/UIAmountLists.h"
#include "ui/framework/UISceneGlobal.h"

namespace Kalvora {

static const engine::Register<UIGuildCreate> registered;

void UIGuildCreate::Describe(ClassBuilder<UIGuildCreate>& dialog) {
  using Self = UIGuildCreate;
  dialog
      .Fields<&Self::formatKeyRequireGold, &Self::formatKeyRequireGoldNotEnough, &Self::formatKeySimpleRequireGold,
              &Self::inputFieldGuildName, &Self::uiRequireItemAmounts, &Self::uiTextRequireGold,
              &Self::uiTextSimpleRequireGold, &Self::onGuildCreate>()
      .Methods<&Self::OnClickCreate>();
}

void UIGuildCreate::OnEnable() {
  const SocialSystemSetting& setting = *GameInstance::Singleton()->socialSystemSetting;
  // Without a playing character the gold counts as 0, so the dialog can still show the price.
  const int32_t gold = PlayingCharacter() ? PlayingCharacter()->Gold() : 0, required = setting.createGuildRequiredGold;
  // Having exactly enough is enough: with 500 gold and a price of 500, 500 < 500 is false and the
  // ordinary format is used; with 499 it is the other one.
  WriteText(uiTextRequireGold, gold < required ? formatKeyRequireGoldNotEnough : formatKeyRequireGold,
            FormatNumber(gold, "N0"), FormatNumber(required, "N0"));
  WriteText(uiTextSimpleRequireGold, formatKeySimpleRequireGold, FormatNumber(required, "N0"));
  if (!uiRequireItemAmounts) return;
  uiRequireItemAmounts->displayType = UIItemAmounts::DisplayType::Requirement;
  uiRequireItemAmounts->SetData(setting.CreateGuildRequireItems());
}

void UIGuildCreate::OnShow() {
  if (auto* modal = CacheRoot().GetComponent<engine::Modal>()) modal->SelectFirst();  // to write the guild's name
}

void UIGuildCreate::OnClickCreate() {
  const std::string name(engine::Trim(inputFieldGuildName ? inputFieldGuildName->GetText() : ""));
  if (UISceneGlobal::RefuseName(name)) return;
  // Sets the flag and tests its former value in one step, so a second click before the answer ends
  // here. It comes after the check of the name, since a refused name gets no answer that would
  // clear the flag.
  if (std::exchange(isAsking_, true)) return;
  if (inputFieldGuildName) inputFieldGuildName->SetInteractable(false);
  GameInstance::ClientGuildHandlers()->RequestCreateGuild({.guildName = name},
                                                          {this, &UIGuildCreate::CreateGuildCallback});
}
void UIGuildCreate::CreateGuildCallback(const engine::ResponseHandlerData& /*data*/, engine::AckCode code,
                                        const ResponseCreateGuildMessage& answer) {
  // The flag and the field are released before the code is looked at, so that the player can try
  // again after a refusal. The typed name is then still there, as it is cleared further down.
  isAsking_ = false;
  if (inputFieldGuildName) inputFieldGuildName->SetInteractable(true);
  if (GameNetworkingReponseUtils::ShowUnhandledResponseMessageDialog(code, answer.message)) return;
  if (inputFieldGuildName) inputFieldGuildName->SetText("");
  onGuildCreate.Raise();
  Hide();
}

}  // namespace Kalvora
