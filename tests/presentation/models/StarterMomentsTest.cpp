// Effects and sounds of the starter game when somebody strikes, is hit, is close to death or dies.
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/sound/AudioSource.h"
#include "inventory/BuildingSaveData.h"
#include "presentation/control/settings/AudioManager.h"
#include "presentation/control/settings/ColorGrading.h"
#include "presentation/models/AnimatorEvents.h"
#include "presentation/models/BaseCharacterModel.h"
#include "presentation/models/GameEffect.h"
#include "tests/kit/GamePlayer.h"
#include "world/buildings/CampFireEntity.h"
#include "world/buildings/DoorEntity.h"

using namespace Kalvora;
using engine::KeyCode;

namespace {

class StarterMoments : public testing::Test {
 protected:
  void SetUp() override {
    ada.Enter("Single player", "Ada");
    ada.game.Run([&] { ada.Hero().SetLevel(20); });
  }
  // Brings Ada near the nearest living monster of this kind.
  engine::Ref<BaseMonsterCharacterEntity> Meet(const std::string& kind) {
    const auto monster = ada.Nearest<BaseMonsterCharacterEntity>(
        [&](const auto& each) { return !each.IsDead() && each.gameObject->Name() == kind; });
    if (!monster) return monster;
    ada.game.Run([&] {
      ada.Hero().Teleport(monster->transform->Position() + Vector3{4, 0.5f, 0}, {});
      ada.Hero().SetCurrentHp(ada.Hero().MaxHp());
    });
    ada.Wait(0.3);
    return monster;
  }
  bool Hears(const std::string& sound) {
    return ada.Until(
        [&] {
          return ada.game.Run([&] {
            return std::ranges::any_of(engine::SoundWorld::Current().Voices(), [&](const engine::Voice& voice) {
              return voice.clip && voice.clip->Path().contains(sound);
            });
          });
        },
        1);
  }

  HomeFriends friends;
  GamePlayer ada{friends};
};

}  // namespace

TEST_F(StarterMoments, WhoeverIsStruckLosesSomeOfWhatHeIsMadeOf) {
  for (const auto& [kind, shown] : {std::pair{"MeadowSlime", "Goo"},
                                    {"EmberSlime", "Embers"},
                                    {"PebbleGolem", "Rubble"},
                                    {"RattlingGuard", "Bones"}}) {
    const auto monster = Meet(kind);
    ASSERT_TRUE(monster) << kind;
    const auto* events = monster->gameObject->GetComponent<AnimatorEvents>();
    ASSERT_TRUE(events) << kind;
    const auto isShown = [&] {  // it may be in the middle of a blow
      ada.game.Run([&] { monster->CharacterModel()->PlayHitAnimation(); });
      return events->StartInstance && events->StartInstance->Name() == shown;
    };
    EXPECT_TRUE(ada.Until(isShown, 6)) << kind;
  }
}

TEST_F(StarterMoments, EveryKindHasItsLastWord) {
  for (const auto& [kind, word] : {std::pair{"GreyWolf", "wolf_death"},
                                   {"GrumpyBoar", "boar_death"},
                                   {"GoblinScrounger", "goblin_death"},
                                   {"RattlingGuard", "bones_fall"}}) {
    const auto monster = Meet(kind);
    ASSERT_TRUE(monster) << kind;
    EXPECT_FALSE(Hears(word)) << kind;
    ada.game.Run([&] { monster->SetCurrentHp(0); });
    EXPECT_TRUE(Hears(word)) << kind;
  }
}

TEST_F(StarterMoments, ColorsFadeWithHerLife) {
  const auto grading = [&] {
    return ada.game.Run([&] { return ada.Camera().gameObject->GetComponent<ColorGrading>(); });
  };
  const auto live = [&](float share) {
    ada.game.Run([&] {
      BasePlayerCharacterEntity& hero = ada.Hero();
      hero.SetCurrentHp(static_cast<int32_t>(static_cast<float>(hero.MaxHp()) * share));
    });
    ada.Wait(2);
  };
  live(1);
  EXPECT_FALSE(grading()->IsActiveAndEnabled()) << "it would cost a picture in every frame";
  live(0.1f);
  EXPECT_TRUE(grading()->IsActiveAndEnabled());
  EXPECT_LT(grading()->Saturation, -0.2f);
  live(1);
  EXPECT_FALSE(grading()->IsActiveAndEnabled());
}

TEST_F(StarterMoments, ABlowBringsSplintersOutOfWhatIsBuilt) {
  ada.game.Run([&] {
    BasePlayerCharacterEntity& hero = ada.Hero();
    hero.Teleport({12, 0, 30}, {});
    BuildingSaveData wall;
    wall.id = "wall", wall.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Wall"));
    wall.position = Vector3{12, 0, 30} + hero.transform->Forward() * 1.2f;
    EXPECT_TRUE(DadEzuNetworkManager::Singleton()->CreateBuildingEntity(wall, true));
  });
  ada.Wait(0.5);
  ada.game.hand.Hold(KeyCode::LeftControl);
  EXPECT_TRUE(ada.Until([&] {
    return ada.Nearest<GameEffect>(
        [](const GameEffect& each) { return each.gameObject->Name() == "Splinters" && each.gameObject->IsActive(); });
  }));
  ada.game.hand.Let(KeyCode::LeftControl);
}

TEST_F(StarterMoments, DoorsAndFiresSoundAsThePlayerWants) {
  ada.game.hasGraphicsDevice = true;  // or nothing would be heard
  ada.game.Run([] { engine::SoundWorld::Current().isPaused = false; });
  const auto build = [&]<class T>(const char* kind) -> T& {
    return ada.game.Run([&]() -> T& {
      BuildingSaveData data;
      data.id = kind, data.entityId = static_cast<int32_t>(engine::NameHash(engine::Str("entities/buildings/", kind)));
      data.position = ada.Hero().transform->Position() + Vector3{2, 0, 0};
      data.currentHp = 50, data.remainsLifeTime = 100;
      return dynamic_cast<T&>(*DadEzuNetworkManager::Singleton()->CreateBuildingEntity(data, true));
    });
  };
  const auto isHeard = [&](const BuildingEntity& building) {
    ada.Wait(0.2);
    return ada.game.Run([&] {
      return std::ranges::any_of(engine::SoundWorld::Current().Voices(), [&](const engine::Voice& voice) {
        return voice.volume > 0 && voice.source &&
               voice.source->gameObject->GetComponentInParent<BuildingEntity>() == &building;
      });
    });
  };
  for (const bool isOn : {true, false}) {
    ada.game.Run([&] {
      for (const char* category : {"SFX", "AMBIENT"}) AudioManager::Singleton()->SetVolumeIsOn(category, isOn);
    });
    auto& door = build.operator()<DoorEntity>("Door");
    auto& fire = build.operator()<CampFireEntity>("Campfire");
    EXPECT_FALSE(isHeard(door) || isHeard(fire)) << "nothing has happened yet";
    ada.game.Run([&] { door.isOpen.Set(true); });
    EXPECT_EQ(isHeard(door), isOn);
    ada.game.Run([&] { fire.onTurnOn.Raise(); });
    EXPECT_EQ(isHeard(fire), isOn);
  }
}
