#include "ui/character/UICharacterBuff.h"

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
  if (std::exchange(shownId_, id) != id) remains_.Stop();
  remains_.Take(buff ? buff->buffRemainsDuration : 0);

  const BaseGameData* source = buff ? SourceOf(*buff) : nullptr;
  WriteText(uiTextTitle, formatKeyTitle, TitleOf(source));
  ShowIcon(imageIcon, source ? source->icon : nullptr);
  ShowIcon(imageIconBack, source ? source->iconBack : nullptr);
  if (!uiBuff) return;
  uiBuff->SetVisible(source != nullptr);
  if (source) uiBuff->SetData(UIBuffData(buff->GetBuff(), buff->level));
}

void UICharacterBuff::UpdateUI() {
  if (Data()) remains_.CatchUp(Data()->buffRemainsDuration);
  ShowRemainsDuration();
}

void UICharacterBuff::Update() {
  Described::Update();
  remains_.Count();
  ShowRemainsDuration();
}

void UICharacterBuff::ShowRemainsDuration() {
  const float total = Data() ? Data()->GetDuration() : 0, remains = remains_.Seconds();
  WriteText(uiTextDuration, formatKeyBuffDuration, FormatNumber(total, "N0"));
  WriteTextOrHide(uiTextRemainsDuration,
                  remains <= 0 ? "" : FormatText(formatKeyBuffRemainsDuration, FormatNumber(remains, "N0")));
  if (!imageDurationGage) return;
  const float fill = total > 0 ? remains / total : 0;
  imageDurationGage->SetFill(fill);
  ShowWhen(fill > 0, imageDurationGage);
}

void UICharacterBuff::OnDisable() {
  Described::OnDisable();
  remains_.Stop();
}

}  // namespace Kalvora
