/*
 * Carries out what a button asks for: quit the game, open an address or load a scene. The address
 * and the scene's name are fields and the actions are methods, both named in Describe so that a
 * layout can use them.
 */
#include "ui/framework/utils/Commands.h"

#include "engine/base/Process.h"
#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<ApplicationQuit, OpenURL, Discrod, LoadLevel, LoadLevel_1> registered;

void ApplicationQuit::Describe(ClassBuilder<ApplicationQuit>& command) { command.Methods<&ApplicationQuit::Quit>(); }
void ApplicationQuit::Quit() { engine::App::Current().Quit(); }

void OpenURL::Describe(ClassBuilder<OpenURL>& command) {
  // Open has two overloads: the cast picks the one without arguments, which opens url.
  command.Fields<&OpenURL::url>().Methods<static_cast<void (OpenURL::*)()>(&OpenURL::Open)>();
}
void OpenURL::Open(const std::string& link) { engine::OpenWebAddress(link); }

void Discrod::Describe(ClassBuilder<Discrod>& command) {
  command.Fields<&Discrod::Discord>().Methods<&Discrod::Open>();
}
void Discrod::Open() { engine::OpenWebAddress(Discord); }

void LoadLevel::Describe(ClassBuilder<LoadLevel>& command) {
  command.Fields<&LoadLevel::sceneName>().Methods<&LoadLevel::NewScene>();
}
void LoadLevel::NewScene() { engine::App::Current().scenes.Load(sceneName).Forget(); }

}  // namespace Kalvora
