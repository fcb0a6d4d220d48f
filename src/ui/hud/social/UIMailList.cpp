#include "ui/hud/social/UIMailList.h"

#include <algorithm>

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "net/client/ClientGenericActions.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/MailMessages.h"
#include "ui/hud/social/TimeSince.h"
#include "ui/hud/social/UIMail.h"

namespace Kalvora {

static const engine::Register<UIMailListEntry, UIMailListSelectionManager, UIMailList, UIMailNotification> registered;

static IClientMailHandlers& Server() { return *GameInstance::ClientMailHandlers(); }

// ---------------------------------------------------------------- a letter

void UIMailListEntry::Describe(ClassBuilder<UIMailListEntry>& entry) {
  using Self = UIMailListEntry;
  entry.Fields<&Self::formatSenderName, &Self::formatTitle, &Self::formatSentDate, &Self::textSenderName,
               &Self::textTitle, &Self::textSentDate, &Self::readObjects, &Self::unreadObjects>();
}

void UIMailListEntry::UpdateData() {
  const MailListEntry& mail = Data();
  const std::string unknown = mail.id.empty() ? LanguageManager::GetUnknowTitle() : "";
  WriteText(textSenderName, formatSenderName, mail.id.empty() ? unknown : mail.senderName);
  WriteText(textTitle, formatTitle, mail.id.empty() ? unknown : LanguageManager::Translate(mail.title));
  WriteText(textSentDate, formatSentDate, TimeSince(mail.sentTimestamp));
  ShowWhen(mail.isRead, readObjects);
  ShowWhen(!mail.isRead, unreadObjects);
}

// ---------------------------------------------------------------- all of them

void UIMailList::Describe(ClassBuilder<UIMailList>& window) {
  using Self = UIMailList;
  window
      .Fields<&Self::onlyNewMails, &Self::notInThisGameObject, &Self::onRefresh, &Self::onClaimAllMailsItems,
              &Self::onDeleteAllMails>()
      .Methods<&Self::Refresh, &Self::OnClickClaimAll, &Self::OnClickDeleteAll>();
}

void UIMailList::OnEnable() {
  CacheSelectionManager().selectionMode = UISelectionMode::Toggle;
  UIListWindow::OnEnable();
  opensFirst_ = true;
  Refresh();
}

void UIMailList::Refresh() {
  Server().RequestMailList({.onlyNewMails = onlyNewMails}, {this, &UIMailList::MailListCallback});
}
void UIMailList::MailListCallback(const engine::ResponseHandlerData& /*data*/, engine::AckCode code,
                                  const ResponseMailListMessage& answer) {
  const bool isMissing = code == engine::AckCode::Unimplemented;
  ShowWhen(isMissing, notInThisGameObject);
  if (code != engine::AckCode::Success) {  // letters may be waiting all the same
    ForgetSelection();
    ShowWhen(false, listEmptyObject);
    if (!isMissing) ClientGenericActions::ClientReceiveGameMessage(UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE);
    return;
  }
  // The letter that is open stays so. The first one may have just come: opened for a moment, it would count as read.
  UIMailListSelectionManager& rows = CacheSelectionManager();
  const std::string opened = rows.SelectedUI() ? rows.SelectedUI()->Data().id : "";
  const bool isStillThere = std::ranges::find(answer.mails, opened, &MailListEntry::id) != answer.mails.end();
  rows.selectionMode = isStillThere || !opensFirst_ ? UISelectionMode::SelectSingle : UISelectionMode::Toggle;
  GenerateList(answer.mails, [](int, const MailListEntry& mail, UIMailListEntry& row) { row.SetData(mail); });
  rows.selectionMode = UISelectionMode::Toggle;
  onRefresh.Raise();
}

void UIMailList::OnSelect(UIMailListEntry& row) {
  if (!uiDialog || row.Data().id.empty()) return;
  opensFirst_ = true;
  uiDialog->uiMailList = this;
  uiDialog->SetMailId(row.Data().id);
  uiDialog->Show();
  MailListEntry mail = row.Data();
  mail.isRead = true;
  row.SetData(mail);
}

void UIMailList::OnClickClaimAll() { Server().RequestClaimAllMailsItems({this, &UIMailList::ClaimAllCallback}); }
void UIMailList::ClaimAllCallback(const engine::ResponseHandlerData& /*data*/, engine::AckCode /*code*/,
                                  const ResponseClaimAllMailsItemsMessage& /*answer*/) {
  ForgetSelection();
  Refresh();
  onClaimAllMailsItems.Raise();
}
void UIMailList::OnClickDeleteAll() { Server().RequestDeleteAllMails({this, &UIMailList::DeleteAllCallback}); }
void UIMailList::DeleteAllCallback(const engine::ResponseHandlerData& /*data*/, engine::AckCode /*code*/,
                                   const ResponseDeleteAllMailsMessage& /*answer*/) {
  ForgetSelection();
  opensFirst_ = false;  // what is left is new: it would count as read, and a second click would delete it
  Refresh();
  onDeleteAllMails.Raise();
}

// ---------------------------------------------------------------- how many wait

void UIMailNotification::Describe(ClassBuilder<UIMailNotification>& badge) {
  badge
      .Fields<&UIMailNotification::notificationObjects, &UIMailNotification::notificationCountTexts,
              &UIMailNotification::serviceObjects>()
      .Methods<&UIMailNotification::Refresh>();
}

void UIMailNotification::Refresh() {
  Server().RequestMailNotification(
      [badge = Ref<UIMailNotification>(this)](const engine::ResponseHandlerData&, engine::AckCode code,
                                              const ResponseMailNotificationMessage& answer) {
        if (badge) badge->TakeAnswer(code, answer.notificationCount);
      });
}
void UIMailNotification::TakeAnswer(engine::AckCode code, int32_t count) {
  SetNotificationCount(count);
  ShowWhen(code != engine::AckCode::Unimplemented, serviceObjects);
}
void UIMailNotification::SetNotificationCount(int32_t count) {
  const std::string label = count < 10 ? engine::Str(count) : engine::Str(count >= 99 ? 99 : count / 10 * 10, "+");
  ShowWhen(count > 0, notificationObjects);
  for (const Ref<TextWrapper>& text : notificationCountTexts) {
    WriteText(text, label);
    if (text) text->SetGameObjectActive(count > 0);
  }
}

}  // namespace Kalvora
