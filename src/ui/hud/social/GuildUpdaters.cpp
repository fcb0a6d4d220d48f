#include "ui/hud/social/GuildUpdaters.h"

#include "core/GameInstance.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/GuildMessages.h"

namespace Kalvora {

static const engine::Register<UIGuildMessageUpdater, UIGuildMessage2Updater, UIGuildAutoAcceptRequestUpdater>
    registered;

void UIGuildMessageUpdater::Describe(ClassBuilder<UIGuildMessageUpdater>& updater) {
  updater.Fields<&UIGuildMessageUpdater::inputField>().Methods<&UIGuildMessageUpdater::UpdateData>();
}
void UIGuildMessageUpdater::UpdateData() {
  if (inputField) GameInstance::ClientGuildHandlers()->RequestChangeGuildMessage({.message = inputField->GetText()});
}

void UIGuildMessage2Updater::Describe(ClassBuilder<UIGuildMessage2Updater>& updater) {
  updater.Fields<&UIGuildMessage2Updater::inputField>().Methods<&UIGuildMessage2Updater::UpdateData>();
}
void UIGuildMessage2Updater::UpdateData() {
  if (inputField) GameInstance::ClientGuildHandlers()->RequestChangeGuildMessage2({.message = inputField->GetText()});
}

void UIGuildAutoAcceptRequestUpdater::Describe(ClassBuilder<UIGuildAutoAcceptRequestUpdater>& updater) {
  updater.Fields<&UIGuildAutoAcceptRequestUpdater::toggle>().Methods<&UIGuildAutoAcceptRequestUpdater::UpdateData>();
}
void UIGuildAutoAcceptRequestUpdater::UpdateData() {
  if (toggle)
    GameInstance::ClientGuildHandlers()->RequestChangeGuildAutoAcceptRequests({.autoAcceptRequests = toggle->IsOn()});
}

}  // namespace Kalvora
