// Every figure of the starter game has clips for all that it can do.
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/animation/Animator.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/MonsterCharacter.h"
#include "presentation/models/AnimationCharacterModel.h"
#include "presentation/models/AnimatorCharacterModel.h"
#include "tests/gamedata/StarterGame.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/VehicleEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;
using Moves = Remake::MovementAnimations;

namespace {

class StarterFigures : public testing::Test {
 protected:
  struct Need {
    const char* what;
    Remake::Clip Moves::* clip;
  };

  // The figures of these entities, with all their clips.
  template <class T>
  std::vector<AnimatorCharacterModel*> Figures(const std::string& folder) {
    std::vector<AnimatorCharacterModel*> figures;
    for (const T* entity : game.assets.LoadAll<T>("entities/" + folder)) {
      engine::GameObject& parent = engine::CreateObject("Off");
      parent.SetActive(false);  // it needs no network
      const engine::GameObject& made = engine::Instantiate(*entity->gameObject, {.parent = &parent});
      auto* model = made.GetComponent<AnimatorCharacterModel>();
      if (!model) ADD_FAILURE() << entity->Name() << " has no model";
      else model->defaultAnimations.CompleteDirections(), figures.push_back(model);
    }
    EXPECT_FALSE(figures.empty()) << folder;
    return figures;
  }

  static bool MovesBonesOf(const AnimatorCharacterModel& model, const engine::AnimationClip& clip) {
    std::unordered_set<uint32_t> bones;
    const std::function<void(const engine::GameObject&)> collect = [&](const engine::GameObject& object) {
      bones.insert(engine::NameHash(object.name));
      for (const auto& child : object.Children()) collect(*child);
    };
    collect(*model.gameObject);
    for (const engine::KeyTable& table : clip.Tables())
      for (const uint32_t bone : table.bones)
        if (bones.contains(bone)) return true;
    return false;
  }
  static void ExpectClips(const AnimatorCharacterModel& model, const std::vector<Need>& needs) {
    for (const auto& [what, member] : needs) {
      const Remake::Clip clip = model.defaultAnimations.*member;
      EXPECT_TRUE(clip && clip->Length() > 0 && MovesBonesOf(model, *clip)) << model.Name() << " " << what;
    }
  }
  static void ExpectAction(const std::string& what, const ActionAnimation& action) {
    float hits = 0;
    for (const float seconds : action.triggerDurations) hits += seconds;
    EXPECT_TRUE(action.totalDuration > 0.3f && action.totalDuration < 2.5f) << what << " " << action.totalDuration;
    EXPECT_TRUE(hits > 0.05f && hits < action.totalDuration) << what << " hits after " << hits;
  }
  // Feet must not slide: the speed of a clip must fit the speed of the figure, whatever its size.
  static void ExpectSureFeet(const AnimatorCharacterModel& model, Remake::Clip clip, float rate, float speed) {
    const engine::GameObject* figure = model.gameObject->FindChild("Model");
    float size = figure->transform.LocalScale().y;
    if (clip->Path().find("humanoid_animations") != std::string::npos)
      size *= figure->FindChild("root")->transform.LocalScale().y;
    EXPECT_NEAR(clip->speed * size * (rate > 0 ? rate : 1) / speed, 1, 0.1)
        << model.Name() << " at " << speed << " with " << clip->Path();
  }

  const std::vector<Need> alive{{"stands", &Moves::idleClip},
                                {"runs", &Moves::moveClip},
                                {"walks", &Moves::walkClip},
                                {"falls", &Moves::fallClip},
                                {"swims", &Moves::swimMoveClip}};
  const std::vector<Need> mortal{{"is hurt", &Moves::hurtClip}, {"dies", &Moves::deadClip}};
  StarterGame game;
};

TEST_F(StarterFigures, HeroesMoveFightAndWork) {
  std::vector<Need> everyWay;
  for (const Remake::ClipSlot& slot : Remake::ClipSlots()) everyWay.push_back({slot.name.c_str(), slot.clip});
  for (const AnimatorCharacterModel* hero : Figures<BasePlayerCharacterEntity>("heroes")) {
    ExpectClips(*hero, everyWay);
    const Remake::DefaultAnimations& clips = hero->defaultAnimations;
    ExpectSureFeet(*hero, clips.moveClip, clips.moveAnimSpeedRate, 4.2f);
    ExpectSureFeet(*hero, clips.sprintClip, clips.sprintAnimSpeedRate, 6.3f);
    ExpectSureFeet(*hero, clips.walkClip, clips.walkAnimSpeedRate, 2.1f);
    for (const auto* item : game.assets.LoadAll<WeaponItem>("data")) {
      if (!item->weaponType) continue;
      const int32_t with = item->weaponType->DataId();
      ExpectAction(item->Name(), hero->GetRightHandAttackAnimation(with, 0));
      if (item->weaponType->equipType == WeaponItemEquipType::DualWieldable)
        ExpectAction(item->Name(), hero->GetLeftHandAttackAnimation(with, 0));
      if (item->AmmoCapacity() > 0) ExpectAction(item->Name(), hero->GetRightHandReloadAnimation(with));
      EXPECT_TRUE(hero->GetWeaponChargeClip(with, false));
    }
    for (const auto* skill : game.assets.LoadAll<BaseSkill>("data")) {
      ExpectAction(skill->Name(), hero->GetSkillActivateAnimation(skill->DataId()));
      EXPECT_TRUE(hero->GetSkillCastClip(skill->DataId())) << skill->Name();
    }
    const BaseCharacterModel* rider = hero->FindSeatModel(game.Find<VehicleType>("data/vehicleTypes/Horse"), 0);
    ASSERT_TRUE(rider);
    ExpectAction("On a horse",
                 rider->GetRightHandAttackAnimation(game.Find<WeaponType>("data/weaponTypes/Bow").DataId(), 0));
  }
}

TEST_F(StarterFigures, MonstersHuntStrikeAndDie) {
  for (const AnimatorCharacterModel* model : Figures<BaseMonsterCharacterEntity>("monsters")) {
    ExpectClips(*model, alive);
    ExpectClips(*model, mortal);
    const MonsterCharacter& monster = *model->gameObject->GetComponent<BaseMonsterCharacterEntity>()->characterDatabase;
    ExpectAction(monster.Name(), model->GetRandomRightHandAttackAnimation(0, 3));
    ExpectAction(monster.Name(),
                 model->GetSkillActivateAnimation(game.Find<BaseSkill>("data/skills/GroundSlam").DataId()));
    const Remake::DefaultAnimations& clips = model->defaultAnimations;
    if (const std::string figure = clips.moveClip->Path();
        figure.find("bat") != std::string::npos || figure.find("slime") != std::string::npos)
      continue;  // these have no feet
    ExpectSureFeet(*model, clips.moveClip, clips.moveAnimSpeedRate, monster.stats.baseStats.moveSpeed);
    ExpectSureFeet(*model, clips.walkClip, clips.walkAnimSpeedRate, monster.wanderMoveSpeed);
  }
}

TEST_F(StarterFigures, PeopleAndHorsesAreAlive) {
  for (const AnimatorCharacterModel* model : Figures<NpcEntity>("people")) ExpectClips(*model, alive);
  for (const AnimatorCharacterModel* model : Figures<VehicleEntity>("vehicles")) {
    ExpectClips(*model, alive);
    ExpectClips(*model, {{"jumps", &Moves::jumpClip}});
  }
}

// All ways of playing clips must show the same run.
TEST_F(StarterFigures, EveryKindOfModelMovesAHero) {
  const AnimatorCharacterModel& hero = *Figures<BasePlayerCharacterEntity>("heroes")[0];
  const auto swing = [&]<class Model, class Player>(const Model*, const Player*) {
    engine::GameObject& figure = engine::CreateObject("Hero");
    figure.SetActive(false);
    engine::Instantiate(*game.assets.Load<engine::GameObject>("art/models/human_male"),
                        {.parent = &figure, .worldPose = false});
    auto& player = figure.AddComponent<Player>();
    auto& model = figure.AddComponent<Model>();
    model.defaultAnimations = hero.defaultAnimations;
    if constexpr (requires { model.legacyAnimation; }) model.legacyAnimation = &player;
    else model.animatorController = hero.animatorController;
    figure.SetActive(true);
    float least = 1, most = -1;
    for (int i = 0; i < 60; ++i) {
      model.SetMovementState(MovementState::IsGrounded | MovementState::Forward, {}, {}, false);
      game.Frame();
      const float foot = player.FindBone("foot_l")->transform.Position().z;
      least = std::min(least, foot), most = std::max(most, foot);
    }
    return most - least;
  };
  const float byStates = swing(static_cast<AnimatorCharacterModel*>(nullptr), static_cast<engine::Animator*>(nullptr));
  const float byName = swing(static_cast<AnimationCharacterModel*>(nullptr), static_cast<engine::ClipPlayer*>(nullptr));
  EXPECT_GT(byStates, 0.6f);
  EXPECT_NEAR(byStates, byName, 0.05f);
}

}  // namespace
