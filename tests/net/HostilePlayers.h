// What changed programs bring: things of every kind, too many, with numbers at their edges. What they do then, a
// RandomPlayer does.
#pragma once

#include "core/GameInstance.h"
#include "engine/base/Random.h"
#include "engine/net/Outbox.h"
#include "inventory/SavedRecords.h"
#include "tests/kit/RandomPlayer.h"
#include "tests/net/LanPlayers.h"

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
};

}  // namespace Kalvora
