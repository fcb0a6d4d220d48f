// Calls from one program to the same object in another. The receiver's class declares each in its Describe:
//
//   door.Receives<&DoorEntity::ServerOpen>(To::Server, From::OwnerClient)
//       .Receives<&DoorEntity::AllPlayOpen>(To::All, From::Server, {.channel = 1})
//       .Receives<&DoorEntity::TargetShowPassword>(To::One, From::Server);
//
// and any of its methods sends it, with the receiver's own arguments (NetworkBehaviour.h):
//
//   Call<&DoorEntity::ServerOpen>(playerObjectId);
//   CallOwner<&DoorEntity::TargetShowPassword>();
//
// The receiver may be virtual. To::All reaches the server and every observer, once each; on the server it runs inside
// the call. Sent by an owner, it goes to the server, which runs it and passes it on, only where it is declared
// From::OwnerClient. The server may send whatever an owner may.
#pragma once

#include <tuple>

#include "engine/object/ClassInfo.h"

namespace engine {

// The declaration that a receiver belongs to: its class's own, or the one it overrides.
template <auto Receiver>
const RemoteCallInfo& RemoteCallOf() {
  using Class = typename detail::MethodOf<decltype(Receiver)>::Class;
  static const RemoteCallInfo* const info = ClassOf<Class>().FindRemoteCall(detail::MemberName<Receiver>());
  assert(info && "declare the receiver with Receives in its class's Describe");
  return *info;
}

// Arguments travel as the receiver's own types, whatever was passed.
template <auto Receiver, class... Args>
void WriteArguments(ByteWriter& writer, const Args&... args) {
  using Arguments = typename detail::MethodOf<decltype(Receiver)>::Arguments;
  static_assert(std::tuple_size_v<Arguments> == sizeof...(Args), "pass what the receiver takes");
  [&]<size_t... I>(std::index_sequence<I...>) {
    (WriteWire(writer, static_cast<const std::tuple_element_t<I, Arguments>&>(args)), ...);
  }(std::make_index_sequence<sizeof...(Args)>{});
}

}  // namespace engine
