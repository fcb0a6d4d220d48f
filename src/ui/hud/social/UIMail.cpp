#include "ui/hud/social/UIMail.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/MailMessages.h"
#include "ui/character/UICharacterCurrencies.h"
#include "ui/hud/social/Asking.h"
#include "ui/hud/social/TimeSince.h"
#include "ui/hud/social/UIMailList.h"
#include "ui/items/UICharacterItems.h"

namespace Kalvora {

static const engine::Register<UIMail> registered;

static IClientMailHandlers& Server() { return *GameInstance::ClientMailHandlers(); }

void UIMail::Describe(ClassBuilder<UIMail>& pane) {
  using Self = UIMail;
  pane.Fields<&Self::formatSenderName, &Self::formatTitle, &Self::formatContent, &Self::formatGold, &Self::formatCash,
              &Self::formatSentDate, &Self::textSenderName, &Self::textTitle, &Self::textContent, &Self::textGold,
              &Self::textCash, &Self::textSentDate, &Self::uiCurrencies, &Self::uiItems, &Self::uiMailList>()
      .Fields<&Self::hasGoldObjects, &Self::hasCashObjects, &Self::readObjects, &Self::unreadObjects,
              &Self::claimObjects, &Self::unclaimObjects, &Self::onReadMail, &Self::onClaimMailItems,
              &Self::onDeleteMail>()
      .Methods<&Self::ReadMail, &Self::OnClickClaimItems, &Self::OnClickDelete, &Self::OnClickAskDelete>();
}

// ---------------------------------------------------------------- which one

void UIMail::SetMailId(const std::string& mailId) {
  mailId_ = mailId;
  ReadMail();
}
void UIMail::ReadMail() {
  mail_.reset();
  UpdateData(nullptr);
  Server().RequestReadMail(
      {mailId_}, [pane = Ref<UIMail>(this), mailId = mailId_](const engine::ResponseHandlerData&, engine::AckCode code,
                                                              const ResponseReadMailMessage& answer) {
        if (pane && pane->mailId_ == mailId) pane->ReadMailCallback(code, answer);
      });
}
void UIMail::ReadMailCallback(engine::AckCode code, const ResponseReadMailMessage& answer) {
  if (GameNetworkingReponseUtils::ShowUnhandledResponseMessageDialog(code, answer.message)) return;
  mail_ = answer.mail;
  UpdateData(&*mail_);
  onReadMail.Raise();
}

// ---------------------------------------------------------------- what it shows

void UIMail::UpdateData(const Mail* mail) {
  static const Mail NONE;
  const Mail& shown = mail ? *mail : NONE;
  const auto write = [mail](const Ref<TextWrapper>& widget, const UILocaleKeySetting& format, const std::string& text,
                            bool isShown) {
    WriteText(widget, format, text);
    if (widget) widget->SetGameObjectActive(mail && isShown);
  };
  write(textSenderName, formatSenderName, mail ? shown.senderName : LanguageManager::GetUnknowTitle(), true);
  write(textTitle, formatTitle, mail ? LanguageManager::Translate(shown.title) : LanguageManager::GetUnknowTitle(),
        true);
  write(textContent, formatContent, LanguageManager::Translate(shown.content), true);
  write(textGold, formatGold, FormatNumber(shown.gold, "N0"), shown.gold != 0);
  write(textCash, formatCash, FormatNumber(shown.cash, "N0"), shown.cash != 0);
  write(textSentDate, formatSentDate, TimeSince(shown.sentTimestamp), true);
  if (uiCurrencies) {
    uiCurrencies->SetNotForOwningCharacter(true);
    uiCurrencies->UpdateData(PlayingCharacter(), shown.currencies);
    uiCurrencies->SetVisible(!shown.currencies.empty());
  }
  if (uiItems) {
    uiItems->UpdateData(PlayingCharacter(), shown.items);
    uiItems->SetVisible(!shown.items.empty());
  }
  const bool hasItems = shown.HaveItemsToClaim();
  ShowWhen(shown.gold != 0, hasGoldObjects);
  ShowWhen(shown.cash != 0, hasCashObjects);
  ShowWhen(shown.isRead, readObjects);
  ShowWhen(!shown.isRead, unreadObjects);
  ShowWhen(hasItems && shown.isClaim, claimObjects);
  ShowWhen(hasItems && !shown.isClaim, unclaimObjects);
}

// ---------------------------------------------------------------- what becomes of it

void UIMail::OnClickClaimItems() {
  if (std::exchange(isAsking_, true)) return;
  const auto claimed = [this, mailId = mailId_] {
    TellSuccess(UITextKeys::UI_MAIL_CLAIMED);
    if (mail_ && mailId_ == mailId) {
      mail_->isClaim = true;
      UpdateData(&*mail_);
    }
    RefreshList();
    onClaimMailItems.Raise();
  };
  Server().RequestClaimMailItems({mailId_}, WhenAgreed(this, claimed, &isAsking_));
}
void UIMail::OnClickAskDelete() {
  if (mail_ && (mail_->isClaim || !mail_->HaveItemsToClaim())) return OnClickDelete();
  AskFirst(this, LanguageManager::GetText("UI_LABEL_DELETE"), LanguageManager::GetText("UI_LABEL_DELETE_FULL_LETTER"),
           [this, asked = mailId_] {
             if (mailId_ == asked) OnClickDelete();
           });
}
void UIMail::OnClickDelete() {
  if (std::exchange(isAsking_, true)) return;
  const auto deleted = [this, mailId = mailId_] {
    TellSuccess(UITextKeys::UI_MAIL_DELETED);
    if (mailId_ == mailId) Hide();
    RefreshList();
    onDeleteMail.Raise();
  };
  Server().RequestDeleteMail({mailId_}, WhenAgreed(this, deleted, &isAsking_));
}
void UIMail::RefreshList() {
  if (uiMailList) uiMailList->Refresh();
}

}  // namespace Kalvora
