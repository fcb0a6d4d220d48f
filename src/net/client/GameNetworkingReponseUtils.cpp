#include "net/client/GameNetworkingReponseUtils.h"

#include "core/localisation/UITextKeys.h"
#include "ui/framework/UISceneGlobal.h"

namespace Kalvora {

bool GameNetworkingReponseUtils::ShowUnhandledResponseMessageDialog(engine::AckCode responseCode, UITextKeys error) {
  using enum engine::AckCode;
  if (responseCode == Success) return false;
  if (responseCode == Timeout) error = UITextKeys::UI_ERROR_REQUEST_TIMEOUT;
  if (responseCode == Unimplemented) error = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  UISceneGlobal::ShowErrorDialog(error);
  return true;
}

}  // namespace Kalvora
