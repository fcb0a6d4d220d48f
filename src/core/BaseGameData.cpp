#include "core/BaseGameData.h"

#include "core/GenericUtils.h"
#include "engine/object/Hooks.h"
#include "engine/view/Sprite.h"

namespace Kalvora {

BaseGameData::BaseGameData() = default;
BaseGameData::~BaseGameData() = default;

void BaseGameData::Describe(ClassBuilder<BaseGameData>& data) {
  data.Fields<&BaseGameData::id, &BaseGameData::defaultTitle, &BaseGameData::languageSpecificTitles,
              &BaseGameData::defaultDescription, &BaseGameData::languageSpecificDescriptions, &BaseGameData::category,
              &BaseGameData::icon, &BaseGameData::iconBack, &BaseGameData::iconRank>();
}

int32_t BaseGameData::MakeDataId(std::string_view id) { return GenericUtils::GenerateHashId(id); }

int32_t BaseGameData::DataId() const {
  if (!dataId_) dataId_ = MakeDataId(Id());
  return *dataId_;
}

std::string BaseGameData::Title() const { return Language::GetText(languageSpecificTitles, defaultTitle); }
std::string BaseGameData::Description() const {
  return Language::GetText(languageSpecificDescriptions, defaultDescription);
}

void BaseGameData::PrepareRelatesData() { engine::RunHooks(*this, "PrepareRelatesData"); }

}  // namespace Kalvora
