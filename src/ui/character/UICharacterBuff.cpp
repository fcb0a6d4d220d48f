#include "ui/character/UICharacterBuff.h"

#include "engine/object/App.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/GuildSkill.h"
#include "gamedata/StatusEffect.h"
#include "ui/character/UIBuff.h"

namespace Kalvora {

static const engine::Register<UICharacterBuff> registered;

void UICharacterBuff::Describe(ClassBuilder<UICharacterBuff>& entry) {
  entry.Fields<&UICharacterBuff::formatKeyTitle, &UICharacterBuff::formatKeyBuffDuration,
               &UICharacterBuff::formatKeyBuffRemainsDuration, &UICharacterBuff::uiTextTitle,
               &UICharacterBuff::uiTextDuration, &UICharacterBuff::uiTextRemainsDuration, &UICharacterBuff::imageIcon,
               &UICharacterBuff::imageIconBack, &UICharacterBuff::imageDurationGage, &UICharacterBuff::uiBuff>();
}

static const BaseGameData* SourceOf(const CharacterBuff& buff) {
  for (const BaseGameData* source : std::initializer_list<const BaseGameData*>{
           buff.GetSkill(), buff.GetItem(), buff.GetGuildSkill(), buff.GetStatusEffect()})
    if (source) return source;
  return nullptr;
}

void UICharacterBuff::UpdateData() {
  const CharacterBuffPtr& buff = Data();
  const std::string id = buff ? buff->id : "";
  const float remains = buff ? buff->buffRemainsDuration : 0;
  // The server tells seldom: only what it has prolonged, or another buff in this place, changes the running time.
  if (id != shownId_ || remains > buffRemainsDuration_ + 1) buffRemainsDuration_ = remains;
  shownId_ = id;

  const BaseGameData* source = buff ? SourceOf(*buff) : nullptr;
  WriteText(uiTextTitle, formatKeyTitle, TitleOf(source));
  ShowIcon(imageIcon, source ? source->icon : nullptr);
  ShowIcon(imageIconBack, source ? source->iconBack : nullptr);
  if (!uiBuff) return;
  uiBuff->SetVisible(source != nullptr);
  if (source) uiBuff->SetData(UIBuffData(buff->GetBuff(), buff->level));
}

void UICharacterBuff::UpdateUI() {
  if (buffRemainsDuration_ <= 0 && Data()) buffRemainsDuration_ = Data()->buffRemainsDuration;
  ShowRemainsDuration();
}

void UICharacterBuff::Update() {
  Described::Update();
  buffRemainsDuration_ = std::max(0.0f, buffRemainsDuration_ - engine::App::Current().time.deltaTime);
  ShowRemainsDuration();
}

void UICharacterBuff::ShowRemainsDuration() {
  const float total = Data() ? Data()->GetDuration() : 0;
  WriteText(uiTextDuration, formatKeyBuffDuration, FormatNumber(total, "N0"));
  WriteTextOrHide(uiTextRemainsDuration,
                  buffRemainsDuration_ <= 0
                      ? ""
                      : FormatText(formatKeyBuffRemainsDuration, FormatNumber(buffRemainsDuration_, "N0")));
  if (!imageDurationGage) return;
  const float fill = total > 0 ? buffRemainsDuration_ / total : 0;
  imageDurationGage->SetFill(fill);
  ShowWhen(fill > 0, imageDurationGage);
}

void UICharacterBuff::OnDisable() {
  Described::OnDisable();
  buffRemainsDuration_ = 0;
}

}  // namespace Kalvora
