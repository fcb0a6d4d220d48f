#include "engine/base/Log.h"
#include "tests/entities/MovementNet.h"

using namespace Kalvora;
using namespace EntityMovementFunctions;
using namespace EntityMovementInputExtension;

namespace {

// A movement component that only notes what it is told to do.
class Puppet : public Described<Puppet, BaseEntityMovement> {
 public:
  std::vector<std::string> story;
  EntityMovementInputExtension::Input& Wish() { return currentInput_; }

  float StoppingDistance() const override { return 0.1f; }
  void KeyMovement(const Vector3& way, enum MovementState state) override {
    SetInputMovementState(*this, currentInput_, state);
    SetInputIsKeyMovement(*this, currentInput_, true);
    SetInputPosition(*this, currentInput_, transform->Position() + way);
  }
  void PointClickMovement(const Vector3& position) override { SetInputPosition(*this, currentInput_, position); }
  void SetLookRotation(const Quaternion& rotation) override { transform->SetRotation(rotation); }
  Quaternion GetLookRotation() const override { return transform->Rotation(); }
  bool FindGroundedPosition(const Vector3&, float, Vector3&) const override { return false; }

 protected:
  void Halt() override { story.emplace_back("halt"); }
  void OnTeleport(const Vector3& position) override { Go("teleport", position); }
  void Place(const Vector3& position) override { Go("place", position); }
  void Follow(const Vector3& position) override { Go("follow", position); }
  void SetYRotation(float yRotation) override { transform->SetRotation(Quaternion::Euler(0, yRotation, 0)); }
  void ApplyInput(const MovementMessage& input) override {
    if (Has(input.inputState, InputState::PositionChanged))
      Go(Has(input.inputState, InputState::IsKeyMovement) ? "step" : "way", input.position);
  }
  void AcceptJump() override { story.emplace_back("jump"); }

 private:
  void Go(std::string_view how, const Vector3& position) {
    story.push_back(engine::Str(how, " ", position.x));
    transform->SetPosition(position);
  }
};
const engine::Register<Puppet> registered;

}  // namespace

TEST(MovementMessages, TravelInTheirFormAndNonsenseIsRefused) {
  const auto read = [](const auto& write, auto reads, MovementMessage& message) {
    ByteWriter writer;
    write(writer);
    ByteReader reader(writer.Bytes());
    return reads(reader, message);
  };
  const auto input = [](InputState state) {
    return [state](ByteWriter& writer) {
      writer.Write(state), writer.Write(uint8_t{17}), writer.Write(uint8_t{1});
      if (Has(state, InputState::PositionChanged)) writer.Write(Vector3{1, 2, 3});
      if (Has(state, InputState::RotationChanged)) writer.WritePackedInt(12346);
      writer.WritePackedLong(5'000'000'000);
    };
  };
  MovementMessage message;
  ASSERT_TRUE(read(input(InputState::IsKeyMovement), ReadMovementInputMessage3D, message));
  EXPECT_EQ(message.position, Vector3());
  EXPECT_EQ(message.timestamp, 5'000'000'000);
  ASSERT_TRUE(
      read(input(InputState::PositionChanged | InputState::RotationChanged), ReadMovementInputMessage3D, message));
  EXPECT_EQ(message.position, Vector3(1, 2, 3));
  EXPECT_FLOAT_EQ(message.yRotation, 12.346f);
  EXPECT_EQ(message.movementState, MovementState::IsGrounded | MovementState::Forward);

  const auto transform = [](Vector3 position, uint8_t gait = 0) {
    return [=](ByteWriter& writer) {
      writer.Write(uint8_t{16}), writer.Write(gait), writer.Write(position), writer.WritePackedInt(0),
          writer.WritePackedLong(7);
    };
  };
  EXPECT_TRUE(read(transform({-900'000, 0, 0}, 200), ReadSyncTransformMessage3D, message));
  EXPECT_EQ(message.extraMovementState, ExtraMovementState::None);
  const float nan = std::numeric_limits<float>::quiet_NaN(), infinity = std::numeric_limits<float>::infinity();
  for (const Vector3& nowhere : {Vector3{nan, 0, 0}, {0, infinity, 0}, {0, 0, -3e6f}})
    EXPECT_FALSE(read(transform(nowhere), ReadSyncTransformMessage3D, message));
  EXPECT_FALSE(read([](ByteWriter& writer) { writer.Write(uint8_t{1}); }, ReadSyncTransformMessage3D, message));
}

TEST(MovementInput, IsSentWhenItDiffersEnough) {
  TestGame game;
  GameObject& object = engine::CreateObject("Hero");
  object.SetActive(false);
  auto& puppet = object.AddComponent<Puppet>();
  auto& hero = object.AddComponent<Walker>();
  object.SetActive(true);
  Host().Spawn(hero.Identity());

  Input old, now;
  InputState changes;
  EXPECT_FALSE(DifferInputEnoughToSend(puppet, old, now, changes));
  SetInputPosition(puppet, now, {1, 0, 0});
  EXPECT_TRUE(DifferInputEnoughToSend(puppet, old, now, changes));
  EXPECT_EQ(changes, InputState::PositionChanged | InputState::RotationChanged);

  old = now;
  SetInputPosition(puppet, now, {1.05f, 0, 0});
  SetInputRotation(puppet, now, Quaternion::Euler(0, 0.9f, 0));
  EXPECT_FALSE(DifferInputEnoughToSend(puppet, old, now, changes));
  SetInputRotation(puppet, now, Quaternion::Euler(0, 1.5f, 0));
  EXPECT_TRUE(DifferInputEnoughToSend(puppet, old, now, changes));
  EXPECT_EQ(changes, InputState::RotationChanged);
  now = old;
  SetInputJump(puppet, now);
  SetInputMovementState(puppet, now, MovementState::Forward);
  EXPECT_TRUE(DifferInputEnoughToSend(puppet, old, now, changes));
  EXPECT_EQ(changes, InputState::IsJump);

  const struct {
    MovementState state;
    ExtraMovementState wanted, given;
  } gaits[] = {
      {MovementState::Forward, ExtraMovementState::IsSprinting, ExtraMovementState::IsSprinting},
      {MovementState::Forward | MovementState::Left, ExtraMovementState::IsSprinting, ExtraMovementState::None},
      {MovementState::Backward, ExtraMovementState::IsSprinting, ExtraMovementState::None},
      {MovementState::IsUnderWater, ExtraMovementState::IsWalking, ExtraMovementState::None},
      {MovementState::Left, ExtraMovementState::IsCrawling, ExtraMovementState::IsCrawling}};
  for (const auto& gait : gaits) EXPECT_EQ(ValidateExtraMovementState(puppet, gait.state, gait.wanted), gait.given);
  hero.canSideSprint = hero.canBackwardSprint = true;
  EXPECT_EQ(ValidateExtraMovementState(puppet, MovementState::Backward | MovementState::Left,
                                       ExtraMovementState::IsSprinting),
            ExtraMovementState::IsSprinting);
  hero.canSprint = false;
  EXPECT_EQ(ValidateExtraMovementState(puppet, MovementState::Forward, ExtraMovementState::IsSprinting),
            ExtraMovementState::None);
}

TEST(MovementMessages, ReachTheOwnersCharacterAndThoseWhoSeeIt) {
  for (const MovementSecure secure : {MovementSecure::NotSecure, MovementSecure::ServerAuthoritative}) {
    WalkerNet net(Walkers("Puppet", secure, {.clients = 2}));
    const bool isFree = secure == MovementSecure::NotSecure;
    Walker& mine = WalkerOf(net, 0);
    const uint32_t id = mine.ObjectId();
    const auto in = [&](const WalkerNet::Program& program) -> Puppet& {
      return *WalkerIn(program, id)->gameObject->GetComponent<Puppet>();
    };
    Puppet &owner = in(*net.clients[0]), &server = in(net.host);
    ASSERT_TRUE(net.Until([&] { return WalkerIn(*net.clients[1], id) != nullptr; }));
    Puppet& other = in(*net.clients[1]);

    net.clients[0]->Run([&] {
      mine.StopMove();
      if (isFree) mine.transform->SetPosition({2, 0, 0});
      else mine.PointClickMovement({2, 0, 0});
    });
    net.Seconds(0.5);
    EXPECT_EQ(server.transform->Position().x, 2);
    EXPECT_THAT(server.story, testing::Contains(isFree ? "follow 2" : "way 2"));
    EXPECT_EQ(std::ranges::count(server.story, "halt"), isFree ? 0 : 1);
    EXPECT_THAT(other.story, testing::Contains("follow 2"));

    // A teleport by the server holds, even where the owner's position counts otherwise.
    net.host.Run([&] { WalkerIn(net.host, id)->Teleport({50, 0, 0}, Quaternion::Euler(0, 90, 0)); });
    server.story.clear();
    net.Seconds(0.5);
    EXPECT_THAT(server.story, testing::Not(testing::Contains("place 2")));
    for (const Puppet* each : {&server, &owner, &other}) {
      EXPECT_EQ(each->transform->Position().x, 50);
      EXPECT_NEAR(each->transform->EulerAngles().y, 90, 0.01f);
    }
    const engine::LogCapture log;
    net.clients[0]->Run([&] { owner.Teleport({}, {}); });
    EXPECT_TRUE(log.Has("[Puppet] Teleport function shouldn't be called at client [Walker]"));
  }
}
