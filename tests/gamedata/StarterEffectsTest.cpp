// Effects of the starter game end by themselves, and every figure has the places where they appear.
#include "engine/view/ParticleSystem.h"
#include "entities/BaseCharacterEntity.h"
#include "presentation/models/BaseCharacterModel.h"
#include "presentation/models/GameEffect.h"
#include "tests/gamedata/StarterGame.h"

using namespace Kalvora;

namespace {

TEST(StarterEffects, LastAsLongAsTheirParticles) {
  StarterGame game;
  const std::vector<GameEffect*> effects = game.assets.LoadAll<GameEffect>("effects");
  EXPECT_GT(effects.size(), 40u);
  for (const GameEffect* effect : effects)
    for (const auto* particles : effect->gameObject->GetComponentsInChildren<engine::ParticleSystem>(true)) {
      EXPECT_EQ(particles->loop, effect->isLoop) << effect->gameObject->TemplatePath() << " ends as a whole";
      const float last = particles->delay + (particles->rate > 0 ? particles->duration : 0) + particles->lifetime.y;
      if (!effect->isLoop)
        EXPECT_LE(last, effect->lifeTime + 0.001f) << effect->gameObject->TemplatePath() << " vanishes before its time";
    }
}

TEST(StarterEffects, HaveTheirPlacesOnEverybody) {
  StarterGame game;
  std::set<std::string> sockets;
  for (const GameEffect* effect : game.assets.LoadAll<GameEffect>("effects")) sockets.insert(effect->effectSocket);
  for (const char* optional : {"", "hand_r", "hand_l"}) sockets.erase(optional);  // beasts have no hands
  EXPECT_EQ(sockets.size(), 3u);
  engine::GameObject& off = engine::CreateObject("Off");
  off.SetActive(false);  // they need no network
  for (const BaseCharacterEntity* entity : game.assets.LoadAll<BaseCharacterEntity>("entities")) {
    auto* model = engine::Instantiate(*entity->gameObject, {.parent = &off}).GetComponent<BaseCharacterModel>();
    ASSERT_TRUE(model) << entity->Name();
    for (const std::string& socket : sockets)
      EXPECT_TRUE(model->EffectSocket(socket)) << entity->Name() << " has no " << socket;
  }
}

}  // namespace
