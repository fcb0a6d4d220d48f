// A window that lists people: a party, a guild, friends. It says how many there are, shows the selected one in full,
// and shows or hides parts of itself by what the player's own character is in the group. A subclass says which
// group that is, and draws its members with GenerateMembers.
//
// What arrives for each member by itself is drawn once a frame: GroupChanged() calls for ShowGroup().
#pragma once

#include "ui/framework/localisation/LanguageWatch.h"
#include "ui/hud/social/ListPart.h"
#include "ui/hud/social/UISocialCharacter.h"

namespace Kalvora {

class UISocialGroup : public Described<UISocialGroup, UIBase>, public FriendActions {
 public:
  static void Describe(ClassBuilder<UISocialGroup>& group);
  UILocaleKeySetting formatKeyMemberAmount = UIFormatKeys::UI_FORMAT_SOCIAL_MEMBER_AMOUNT;
  UILocaleKeySetting formatKeyMemberAmountNoLimit = UIFormatKeys::UI_FORMAT_SOCIAL_MEMBER_AMOUNT_NO_LIMIT;
  Ref<GameObject> memberListEmptyObject;
  Ref<UISocialCharacter> uiMemberDialog, uiMemberPrefab;
  Ref<GameObject> uiMemberContainer;
  Ref<TextWrapper> textMemberAmount;
  std::vector<Ref<GameObject>> owningCharacterIsInGroupObjects, owningCharacterIsNotInGroupObjects;
  std::vector<Ref<GameObject>> owningCharacterIsLeaderObjects, owningCharacterIsNotLeaderObjects;
  std::vector<Ref<GameObject>> owningCharacterCanKickObjects, owningCharacterCannotKickObjects;

  // ---- which group it is
  virtual int32_t GetSocialId() const = 0;         // 0 or less: the player's character is in none
  virtual int32_t GetMaxMemberAmount() const = 0;  // less than 1: any number
  virtual bool IsLeader(const std::string& characterId) const = 0;
  virtual bool CanKick(const std::string& characterId) const = 0;
  bool OwningCharacterIsLeader() const;
  bool OwningCharacterCanKick() const;

  UIList& MemberList() { return members_.List(); }
  UISocialCharacterSelectionManager& MemberSelectionManager() { return members_.Selection(); }
  const SocialCharacterData* SelectedMember() { return ChosenCharacter(); }

  void OnEnable() override;
  void Update() override;
  void OnDisable() override { members_.Deselect(); }

 protected:
  virtual void UpdateUIs();  // all but the lists
  void GroupChanged() { hasGroupChanged_ = true; }
  virtual void ShowGroup() {}

  // fill(member, entry) gives an entry what it shows.
  template <class Members, class Fill>
  void GenerateMembers(const Members& members, Fill&& fill) {
    memberAmount = static_cast<int32_t>(members.size());
    UpdateUIs();
    members_.Generate(members, [&](const auto& member, UISocialCharacter& entry) {
      entry.uiSocialGroup = this;
      fill(member, entry);
    });
    ShowWhen(members.empty(), memberListEmptyObject);
  }

  const SocialCharacterData* ChosenCharacter() override;
  const engine::Object& Asker() const override { return *this; }

  int32_t memberAmount = 0;
  int32_t currentSocialId = 0;  // that was drawn last

 private:
  ListPart<UISocialCharacter, UISocialCharacterSelectionManager> members_{*this, uiMemberDialog, uiMemberPrefab,
                                                                          uiMemberContainer};
  bool hasGroupChanged_ = false;
  LanguageWatch language_;
};

}  // namespace Kalvora
