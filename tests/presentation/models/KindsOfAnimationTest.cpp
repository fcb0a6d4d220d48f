// Each way of animating a model shows a hero of the starter game running, striking and dying.
#include "engine/animation/BaseAnimator.h"
#include "engine/view/SpriteRenderer.h"
#include "presentation/models/BaseCharacterModel.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

namespace {

TEST(KindsOfAnimation, EachMovesTheHeroOfItsOwn) {
  const TestFolder folder;
  engine::App app({.assets = "assets", .data = folder.path});
  const engine::App::Use use(app);
  MakeGameInstance();
  ASSERT_TRUE(app.scenes.LoadNow("KindsOfAnimation"));

  // A figure's pose: the places of its bones, or the name of its picture.
  const auto pose = [](const BaseCharacterModel& model) {
    std::string text;
    if (const auto* flat = model.gameObject->GetComponentInChildren<engine::SpriteRenderer>())
      return flat->Sprite() ? flat->Sprite()->Name() : text;
    auto* bones = model.gameObject->GetComponentInChildren<engine::BaseAnimator>();
    for (const char* bone : {"hand_r", "foot_l", "head"}) {
      const Vector3& at = bones->FindBone(bone)->transform.Position();
      text += engine::Str(at.x, " ", at.y, " ", at.z, "; ");
    }
    return text;
  };
  const auto models = app.scenes.FindAll<BaseCharacterModel>();
  ASSERT_EQ(models.size(), 4u);
  const auto play = [&](MovementState state, double seconds) {
    for (int frames = engine::RoundToInt(seconds * 60); frames > 0; --frames) {
      for (BaseCharacterModel* model : models)
        model->SetMovementState(MovementState::IsGrounded | state, ExtraMovementState::None, {0, -1}, false);
      app.Step(1.0 / 60);
    }
    std::vector<std::string> poses;
    for (const BaseCharacterModel* model : models) poses.push_back(pose(*model));
    return poses;
  };

  const auto standing = play(MovementState::None, 0.5), running = play(MovementState::Forward, 0.5);
  for (BaseCharacterModel* model : models) model->PlayActionAnimation(AnimActionType::AttackRightHand, 0, 0, 1);
  const auto striking = play(MovementState::None, 0.3);
  for (BaseCharacterModel* model : models) model->SetIsDead(true);
  const auto lying = play(MovementState::None, 2.5);
  for (size_t i = 0; i < models.size(); ++i) {
    const std::set<std::string> poses{standing[i], running[i], striking[i], lying[i]};
    EXPECT_EQ(poses.size(), 4u) << models[i]->gameObject->name;
  }
  EXPECT_EQ(lying, play(MovementState::None, 0.5));  // stays down
}

}  // namespace
