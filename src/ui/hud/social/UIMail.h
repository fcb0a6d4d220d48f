// A letter: sender, text, and attachments. Late responses about letters shown before are ignored.
#pragma once

#include "engine/net/Messages.h"
#include "net/messages/Mail.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UIBase.h"

namespace Kalvora {

struct ResponseReadMailMessage;
class UICharacterCurrencies;
class UICharacterItems;
class UIMailList;

class UIMail : public Described<UIMail, UIBase> {
 public:
  static void Describe(ClassBuilder<UIMail>& pane);
  UILocaleKeySetting formatSenderName = UIFormatKeys::UI_FORMAT_MAIL_SENDER_NAME;
  UILocaleKeySetting formatTitle = UIFormatKeys::UI_FORMAT_MAIL_TITLE;
  UILocaleKeySetting formatContent = UIFormatKeys::UI_FORMAT_MAIL_CONTENT;
  UILocaleKeySetting formatGold = UIFormatKeys::UI_FORMAT_GOLD;
  UILocaleKeySetting formatCash = UIFormatKeys::UI_FORMAT_CASH;
  UILocaleKeySetting formatSentDate = UIFormatKeys::UI_FORMAT_MAIL_SENT_DATE;
  Ref<TextWrapper> textSenderName, textTitle, textContent, textGold, textCash, textSentDate;
  Ref<UICharacterCurrencies> uiCurrencies;
  Ref<UICharacterItems> uiItems;
  Ref<UIMailList> uiMailList;  // read anew when something has become of the letter
  std::vector<Ref<GameObject>> hasGoldObjects, hasCashObjects, readObjects, unreadObjects;
  std::vector<Ref<GameObject>> claimObjects, unclaimObjects;  // what came with it was claimed, or can be
  Event<> onReadMail, onClaimMailItems, onDeleteMail;

  const std::string& MailId() const { return mailId_; }
  void SetMailId(const std::string& mailId);  // reads it, also again
  void ReadMail();
  void OnClickClaimItems();
  void OnClickDelete();
  void OnClickAskDelete();  // asks the player first, unless nothing is left in it

 protected:
  virtual void UpdateData(const Mail* mail);  // none: nothing is known of it yet

 private:
  void ReadMailCallback(engine::AckCode code, const ResponseReadMailMessage& answer);
  void RefreshList();

  std::string mailId_;
  std::optional<Mail> mail_;  // none until it is read
  bool isAsking_ = false;
};

}  // namespace Kalvora
