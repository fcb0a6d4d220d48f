// What changed programs bring, call and ask: whatever fits, with numbers at their edges, things of every kind, too
// many.
#pragma once

#include "core/GameInstance.h"
#include "engine/base/Random.h"
#include "engine/net/Outbox.h"
#include "inventory/SavedRecords.h"
#include "tests/kit/OddValues.h"
#include "tests/net/LanPlayers.h"
#include "tests/server/EveryRequest.h"

namespace Kalvora {

inline int Any(engine::SeededRandom& random, int from, int to) { return random.Next(from, to + 1); }
template <class List>
auto AnyOf(engine::SeededRandom& random, const List& list) {
  return list[static_cast<size_t>(Any(random, 0, static_cast<int>(std::size(list)) - 1))];
}

class Spoiler {
 public:
  Spoiler(engine::SeededRandom& random, int oneIn) : random_(random), oneIn_(oneIn) {
    const auto add = [&](const auto& table) {
      std::vector<int32_t> ids;
      for (const auto& [id, data] : table) ids.push_back(id);
      if (!ids.empty()) known_.push_back(ids);
    };
    add(GameInstance::Items()), add(GameInstance::Items()), add(GameInstance::Items()), add(GameInstance::Skills());
    add(GameInstance::Attributes()), add(GameInstance::Quests()), add(GameInstance::GuildSkills());
    add(GameInstance::StatusEffects()), add(GameInstance::Currencies());
  }

  template <class Value>
  void operator()(const char* name, Value& value) {
    if constexpr (std::same_as<Value, int32_t>) {
      if (std::string_view(name) == "dataId") {
        if (value == 0 || Odd()) value = AnyOf(random_, AnyOf(random_, known_));
        return;
      }
    }
    if constexpr (std::is_arithmetic_v<Value>) {
      const std::string_view member = name;
      if (value == 0 && (member == "amount" || member == "level")) value = static_cast<Value>(Any(1, 4));
      if (value == 0 && member.ends_with("RemainsDuration") && member != "lockRemainsDuration") value = 20;
    }
    if constexpr (requires { SerializationSurrogate<Value>::Members(*this, value); })
      SerializationSurrogate<Value>::Members(*this, value);
    else if constexpr (requires { value.x, value.y; }) {
      if (Odd()) value.x = AnyFloat(), value.y = AnyFloat();
    } else if constexpr (std::is_floating_point_v<Value>) {
      if (Odd()) value = AnyFloat();
    } else if constexpr (std::is_enum_v<Value>) {
      if (Any(0, 1)) value = static_cast<Value>(Any(0, 5));
    } else if constexpr (std::same_as<Value, bool>) {
      if (Odd()) value = !value;
    } else if constexpr (std::is_integral_v<Value>) {
      if (Odd()) value = AnyNumber<Value>();
    } else if constexpr (std::same_as<Value, std::string>) {
      if (Odd()) value = AnyOf(random_, std::array{"", "x", "Rowan", "Maud", "\xff\xfe", "0_0"});
    }
  }
  template <class Record>
  void operator()(const char* name, std::shared_ptr<Record>& record) {
    (*this)(name, *record);
  }
  template <auto Get, auto Set>
  void operator()(const char* name, SaveMembers::Property<Get, Set> property) {
    if (std::string_view(name) == "id" || std::string_view(name) == "characterName") return;
    if (std::string_view(name) == "dataId" || std::string_view(name) == "entityId") return;
    if (std::string_view(name).starts_with("current") && std::string_view(name).ends_with("ion")) return;
    auto value = (property.character.*Get)();
    (*this)(name, value);
    (property.character.*Set)(value);
  }
  void operator()(const char*, std::vector<int32_t>& numbers) {
    while (Odd() && numbers.size() < 9) numbers.push_back(AnyNumber<int32_t>());
  }
  template <class Record>
  void operator()(const char* name, RecordList<std::shared_ptr<Record>>& list) {
    for (int more = Any(0, 12); more > 0; --more) list.Add(std::make_shared<Record>());
    for (int i = 0; i < list.Count(); ++i) {
      auto record = std::make_shared<Record>(*list[i]);
      (*this)(name, *record);
      list.Set(i, record);
    }
  }
  void Optional(const auto& members) { members(); }
  void Optional(const char* name, auto&& value) { (*this)(name, value); }
  void WhenRead(const auto&) {}

 private:
  int Any(int from, int to) { return Kalvora::Any(random_, from, to); }
  bool Odd() { return Any(1, oneIn_) == 1; }
  float AnyFloat() {
    return AnyOf(random_, std::array{0.0f, -1.0f, 1.0f, 5.0f, 1e9f, -3e38f, std::nanf(""), HUGE_VALF});
  }
  template <class T>
  T AnyNumber() {
    using Limits = std::numeric_limits<T>;
    return AnyOf(random_, std::array{T(0), T(1), T(2), T(5), T(100), T(-1), Limits::min(), Limits::max()});
  }

  engine::SeededRandom& random_;
  int oneIn_;
  std::vector<std::vector<int32_t>> known_;
};

// Friends of whom some have changed programs.
class HostilePlayers : public LanPlayers {
 protected:
  engine::SeededRandom random{7};
  int Any(int from, int to) { return Kalvora::Any(random, from, to); }

  // ---- a call that its receiver can read, out of what callers usually say
  std::vector<uint8_t> Arguments(const engine::RemoteCallInfo& call, const std::vector<uint32_t>& objects,
                                 const Vector3& here) {
    for (int attempt = 0; attempt < 200; ++attempt) {
      ByteWriter writer;
      for (int atoms = Any(0, 6); atoms > 0; --atoms) switch (Any(0, 8)) {
          case 0:
          case 1:
          case 2:
            writer.WritePackedUInt(AnyOf(random, objects));
            break;
          case 3:
            writer.Write(
                Vector3{here.x + static_cast<float>(Any(-4, 4)), here.y, here.z + static_cast<float>(Any(-4, 4))});
            break;
          case 4:
            engine::WriteWire(writer, Quaternion::Euler(0, static_cast<float>(Any(0, 360)), 0));
            break;
          case 5:
            writer.Write(AnyOf(random, std::array{0.0f, 1e30f, std::nanf(""), -HUGE_VALF}));
            break;
          case 6:
            writer.Write(std::string(static_cast<size_t>(Any(0, 3)), 'a'));
            break;
          default:
            writer.Write(static_cast<uint8_t>(AnyOf(random, std::array{0, 1, 2, 3, 4, 8, 127, 255})));
        }
      ByteReader reader(writer.Bytes());
      if (call.fits(reader) && reader.Left() == 0) return writer.Take();
    }
    return {};
  }

  void CallAnything(Player& player) {
    player.Run([&] {
      Hero* me = GameInstance::PlayingCharacterEntity();
      if (!me) return;
      std::vector<uint32_t> objects{0, 1};
      std::vector<engine::NetworkObject*> mine;
      for (engine::NetworkObject* object : player.manager->SpawnedObjects()) {
        if (Distance(object->gameObject->transform.Position(), me->transform->Position()) < 12)
          objects.push_back(object->ObjectId());
        if (object->IsOwnerClient()) mine.push_back(object);
      }
      engine::NetworkObject& object = *AnyOf(random, mine);
      const auto behaviours = object.gameObject->GetComponents<engine::NetworkBehaviour>();
      const auto index = static_cast<size_t>(Any(0, static_cast<int>(behaviours.size()) - 1));
      const auto& calls = behaviours[index]->Class().remoteCalls;
      if (calls.empty()) return;
      const engine::RemoteCallInfo call = AnyOf(random, calls);
      if (call.to == engine::To::One || call.from != engine::From::OwnerClient) return;
      const std::vector<uint8_t> arguments = Arguments(call, objects, me->transform->Position());
      player.manager->client.SendFrame(std::array{engine::SERVER_CONNECTION}, engine::frame::CALL,
                                       call.options.delivery, call.options.channel, [&](ByteWriter& writer) {
                                         writer.WritePackedUInt(object.ObjectId());
                                         writer.Write(static_cast<uint8_t>(index));
                                         writer.WritePackedUInt(call.index);
                                         writer.WriteBytes(arguments);
                                       });
    });
  }
  // One call of her hero's, whatever her own program would say to it.
  template <class... Arguments>
  void Say(Player& player, std::string_view name, const Arguments&... arguments) {
    player.Run([&] {
      const Hero& me = *GameInstance::PlayingCharacterEntity();
      const auto behaviours = me.gameObject->GetComponents<engine::NetworkBehaviour>();
      for (size_t index = 0; index < behaviours.size(); ++index)
        for (const engine::RemoteCallInfo& call : behaviours[index]->Class().remoteCalls)
          if (name == call.name)
            player.manager->client.SendFrame(std::array{engine::SERVER_CONNECTION}, engine::frame::CALL,
                                             call.options.delivery, call.options.channel, [&](ByteWriter& writer) {
                                               writer.WritePackedUInt(me.ObjectId());
                                               writer.Write(static_cast<uint8_t>(index));
                                               writer.WritePackedUInt(call.index);
                                               (engine::WriteWire(writer, arguments), ...);
                                             });
    });
  }
  void AskAnything(Player& player) {
    const int wanted = Any(0, static_cast<int>(std::tuple_size_v<decltype(REQUESTS)>) - 1);
    int at = 0;
    const Everywhere odd{AnyOf(random, std::array<int64_t, 8>{LEAST, GREATEST, -1, 0, 1, 2, 3, 7}),
                         {"Rowan", "Maud", "chest", "Eve"}};
    player.Run([&] {
      ForEachRequest([&]<class Asked, class Answered>(const engine::Request<Asked, Answered>& request) {
        if (at++ == wanted)
          (void)player.manager->client.Ask(engine::SERVER_CONNECTION, request, odd.template Make<Asked>());
      });
    });
  }
};

}  // namespace Kalvora
