#include "core/NewNames.h"

#include "core/GenericUtils.h"
#include "engine/base/NameRules.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

std::string_view NameError(std::string_view name) {
  using enum engine::NameFault;
  switch (GenericUtils::IsReadable(name) ? engine::FindNameFault(name) : Sign) {
    case Sign:
      return "UI_LABEL_NAMES_HAVE_LETTERS_AND_DIGITS";
    case Alphabets:
      return "UI_LABEL_NAMES_HAVE_ONE_ALPHABET";
    case Ends:
      return "UI_LABEL_NAMES_BEGIN_AND_END_WITH_LETTERS";
    case None:
      break;
  }
  const bool isAnnouncer = engine::AreConfusable(name, BaseGameNetworkManager::CHAT_SYSTEM_ANNOUNCER_SENDER);
  return isAnnouncer ? "UI_ERROR_CHARACTER_NAME_EXISTED" : "";
}

}  // namespace Kalvora
