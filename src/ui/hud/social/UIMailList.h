// The player's mail box. The selected letter is read beside the list: when it opens, that is the first.
#pragma once

#include "engine/net/Messages.h"
#include "net/messages/Mail.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UIListWindow.h"

namespace Kalvora {

struct ResponseClaimAllMailsItemsMessage;
struct ResponseDeleteAllMailsMessage;
struct ResponseMailListMessage;
class UIMail;

class UIMailListEntry : public Described<UIMailListEntry, UISelectionEntry<MailListEntry>> {
 public:
  static void Describe(ClassBuilder<UIMailListEntry>& entry);
  UILocaleKeySetting formatSenderName = UIFormatKeys::UI_FORMAT_MAIL_SENDER_NAME;
  UILocaleKeySetting formatTitle = UIFormatKeys::UI_FORMAT_MAIL_TITLE;
  UILocaleKeySetting formatSentDate = UIFormatKeys::UI_FORMAT_MAIL_SENT_DATE;
  Ref<TextWrapper> textSenderName, textTitle, textSentDate;
  std::vector<Ref<GameObject>> readObjects, unreadObjects;

 protected:
  void UpdateData() override;
};

class UIMailListSelectionManager : public Described<UIMailListSelectionManager, UISelectionManagerOf<UIMailListEntry>> {
};

class UIMailList : public Described<UIMailList, UIListWindow<UIMailListEntry, UIMailListSelectionManager, UIMail>> {
 public:
  static void Describe(ClassBuilder<UIMailList>& window);
  bool onlyNewMails = false;
  Ref<GameObject> notInThisGameObject;                        // says that this game has no mail
  Event<> onRefresh, onClaimAllMailsItems, onDeleteAllMails;  // the last two whatever the server said

  void Refresh();
  void OnClickClaimAll();
  void OnClickDeleteAll();

  void OnEnable() override;

 protected:
  virtual void MailListCallback(const engine::ResponseHandlerData& data, engine::AckCode code,
                                const ResponseMailListMessage& answer);
  virtual void ClaimAllCallback(const engine::ResponseHandlerData& data, engine::AckCode code,
                                const ResponseClaimAllMailsItemsMessage& answer);
  virtual void DeleteAllCallback(const engine::ResponseHandlerData& data, engine::AckCode code,
                                 const ResponseDeleteAllMailsMessage& answer);
  void OnSelect(UIMailListEntry& row) override;

 private:
  bool opensFirst_ = true;
};

// The number of new letters, on a button for instance. Requested when it is shown, and by Refresh.
class UIMailNotification : public Described<UIMailNotification, UIBase> {
 public:
  static void Describe(ClassBuilder<UIMailNotification>& badge);
  std::vector<Ref<GameObject>> notificationObjects;
  std::vector<Ref<TextWrapper>> notificationCountTexts;
  std::vector<Ref<GameObject>> serviceObjects;  // hidden where the game has no such service, as in LAN play

  virtual void Refresh();
  void TakeAnswer(engine::AckCode code, int32_t count);
  void SetNotificationCount(int32_t count);
  void OnEnable() override { Refresh(); }
};

}  // namespace Kalvora
