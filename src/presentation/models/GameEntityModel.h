// What is seen and heard of an entity. It can be shown in three ways, each with its own materials and some parts left
// out, and effects appear on its sockets.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace engine {
class AudioSource;
class Material;
class Renderer;
}  // namespace engine

namespace Kalvora {

struct MaterialCollection {
  Ref<engine::Renderer> renderer;
  std::vector<engine::Material*> materials;  // none: it keeps what it has
  static void Describe(ClassBuilder<MaterialCollection>& collection);
  void Apply() const;
};
void ApplyMaterials(const std::vector<MaterialCollection>& collections);

// Where effects that name it appear. An EffectContainerSetter on the place itself says the same.
struct EffectContainer {
  std::string effectSocket;
  Ref<GameObject> transform;
  static void Describe(ClassBuilder<EffectContainer>& container);
};

class GameEntityModel : public Described<GameEntityModel, Component> {
 public:
  enum class EVisibleState : uint8_t { Visible, Invisible, Fps };  // Fps: through its own eyes
  static void Describe(ClassBuilder<GameEntityModel>& model);

  // ---- set by the designer
  std::vector<MaterialCollection> visibleMaterials, invisibleMaterials, fpsMaterials;
  std::vector<Ref<GameObject>> hiddingObjects;  // left out while it is invisible
  std::vector<Ref<engine::Renderer>> hiddingRenderers;
  std::vector<Ref<GameObject>> fpsHiddingObjects;  // and these through its own eyes too
  std::vector<Ref<engine::Renderer>> fpsHiddingRenderers;
  Ref<engine::AudioSource> genericAudioSource;  // not set: the one on its object, made when something sounds
  std::vector<EffectContainer> effectContainers;

  // ---- its number. Animations are prepared once for all models with the same one: those made from one template.
  int32_t id = 0;
  bool isIdAssigned = false;
  int32_t Id() const;
  void SetId(int32_t value) { id = value, isIdAssigned = true; }
  void AssignId();  // on a template, when it is registered
  void UnassignId() { id = 0, isIdAssigned = false; }

  // ---- how it is shown
  EVisibleState VisibleState() const { return visibleState_; }
  void SetVisibleState(EVisibleState visibleState);
  bool IsLeftOut(const Ref<GameObject>& part) const;  // by that state

  // Shows effects where they belong on it; those for which it has no socket are left out. They stay until their time is
  // over, looping ones until they are released.
  std::vector<GameEffect*> InstantiateEffect(const std::vector<Ref<GameEffect>>& effects);
  GameObject* EffectSocket(const std::string& name);  // the first of that name, or none

  engine::AudioSource& GenericAudioSource();
  void PlaySound(const engine::AudioClip* clip);  // from it, as loud as the player wants to hear effects

  // Whether this program shows its models. A server without a player doesn't: it needs only the duration of their
  // actions.
  static bool IsSeen();

 protected:
  virtual void AddingNewEffect(GameEffect& /*effect*/) {}

  // The model whose sockets it uses: itself, or the one that it replaces.
  virtual GameEntityModel& SocketOwner() { return *this; }

 private:
  EVisibleState visibleState_ = EVisibleState::Visible;
  bool hasFoundEffectSockets_ = false;
};

}  // namespace Kalvora
