// Guilds that the player could join, and applicants to the player's own.
#pragma once

#include "engine/net/Messages.h"
#include "gamedata/GuildRecords.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UIListWindow.h"
#include "ui/hud/social/UISocialList.h"

namespace Kalvora {

// Declares a searchable list of guilds and a list of applicants. The first is a selectable list
// window whose entries hold a GuildListEntry record each and send the application themselves. The
// second builds on UISocialList and overrides just how the characters are shown. Both ask the
// server when enabled and receive the answer in a private callback.
struct ResponseFindGuildsMessage;
struct ResponseGetGuildRequestsMessage;
class UIGuildIcon;

// Works on the record from the search, not on a joined guild, so it can show guilds that the
// player does not belong to.
class UIGuildListEntry : public Described<UIGuildListEntry, UISelectionEntry<GuildListEntry>> {
 public:
  static void Describe(ClassBuilder<UIGuildListEntry>& entry);
  UILocaleKeySetting formatKeyGuildName = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyLevel = UIFormatKeys::UI_FORMAT_LEVEL;
  UILocaleKeySetting formatKeyMessage = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyScore = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyRank = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyMemberAmount = UIFormatKeys::UI_FORMAT_SOCIAL_MEMBER_AMOUNT;
  Ref<UIGuildIcon> uiGuildIcon;
  Ref<TextWrapper> textGuildName, textLevel, textScore, textMessage, textRank, textMemberAmount;
  std::vector<Ref<GameObject>> autoAcceptRequestsObjects, notAutoAcceptRequestsObjects;
  // Raised once an application was agreed to by the server, not at the click and not when the
  // player answers the question.
  Event<> onGuildRequested;

  void OnClickSendGuildRequest();

 protected:
  void UpdateData() override;
};

class UIGuildListSelectionManager
    : public Described<UIGuildListSelectionManager, UISelectionManagerOf<UIGuildListEntry>> {};

class UIGuildList : public Described<UIGuildList, UIListWindow<UIGuildListEntry, UIGuildListSelectionManager>> {
 public:
  static void Describe(ClassBuilder<UIGuildList>& window);
  Ref<InputFieldWrapper> inputFind;
  GuildListFieldOptions fieldOptions = GuildListFieldOptions::All;  // what the server is asked for
  // Shown when the server answers Unimplemented, and hidden after any other answer.
  Ref<GameObject> notInThisGameObject;                              // says that this game has no such list

  void OnClickFind();
  void OnClickRefresh();  // all of them
  // Searches for the given name without touching the input field, so other code can start a search
  // of its own.
  void RequestFindGuilds(const std::string& guildName);

  void OnEnable() override;

 private:
  void GuildListCallback(const engine::ResponseHandlerData& data, engine::AckCode code,
                         const ResponseFindGuildsMessage& answer);
};

class UIGuildRequest : public Described<UIGuildRequest, UISocialList> {
 public:
  static void Describe(ClassBuilder<UIGuildRequest>& window);
  // Also the handler for an accepted or declined application, besides being called on opening.
  void Refresh();
  void OnEnable() override;

 protected:
  // Adds handlers to each applicant's entry, so that a decision about one leads back to Refresh.
  void ShowCharacters(const std::vector<SocialCharacterData>& characters) override;

 private:
  void GetGuildRequestsCallback(const engine::ResponseHandlerData& data, engine::AckCode code,
                                const ResponseGetGuildRequestsMessage& answer);
};

}  // namespace Kalvora
