#include "ui/items/UIBanks.h"

#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/BankMessages.h"
#include "net/social/SocialGroups.h"
#include "ui/framework/UISceneGlobal.h"

namespace Kalvora {

static const engine::Register<UIPlayerBank, UIGuildBank> registered;

void UIBaseBank::Describe(ClassBuilder<UIBaseBank>& window) {
  window.Fields<&UIBaseBank::formatKeyAmount, &UIBaseBank::uiTextAmount>()
      .Methods<&UIBaseBank::OnClickDeposit, &UIBaseBank::OnClickWithdraw>();
}

void UIBaseBank::Update() { WriteText(uiTextAmount, formatKeyAmount, FormatNumber(GetAmount(), "N0")); }

static void AskAmount(UITextKeys title, UITextKeys description, DialogAction<int32_t> onConfirm) {
  UISceneGlobal::ShowInputDialog(LanguageManager::GetText(title), LanguageManager::GetText(description),
                                 IntegerRequest{.onConfirmInteger = std::move(onConfirm), .minAmount = 0});
}
void UIBaseBank::OnClickDeposit() {
  AskAmount(UITextKeys::UI_BANK_DEPOSIT, UITextKeys::UI_BANK_DEPOSIT_DESCRIPTION,
            {this, &UIBaseBank::OnDepositConfirm});
}
void UIBaseBank::OnClickWithdraw() {
  AskAmount(UITextKeys::UI_BANK_WITHDRAW, UITextKeys::UI_BANK_WITHDRAW_DESCRIPTION,
            {this, &UIBaseBank::OnWithdrawConfirm});
}

void UIPlayerBank::OnDepositConfirm(int32_t amount) {
  GameInstance::ClientBankHandlers()->RequestDepositUserGold({amount});
}
void UIPlayerBank::OnWithdrawConfirm(int32_t amount) {
  GameInstance::ClientBankHandlers()->RequestWithdrawUserGold({amount});
}
int32_t UIPlayerBank::GetAmount() const {
  const IPlayerCharacterData* player = GameInstance::PlayingCharacter();
  return player ? player->UserGold() : 0;
}

void UIGuildBank::OnDepositConfirm(int32_t amount) {
  GameInstance::ClientBankHandlers()->RequestDepositGuildGold({amount});
}
void UIGuildBank::OnWithdrawConfirm(int32_t amount) {
  GameInstance::ClientBankHandlers()->RequestWithdrawGuildGold({amount});
}
int32_t UIGuildBank::GetAmount() const {
  const auto& guild = GameInstance::JoinedGuild();
  return guild ? guild->gold : 0;
}

}  // namespace Kalvora
