// One target for each kind of stream: clients to servers, servers to clients, the frames of TCP and WebSocket,
// datagrams and commands of UDP, and save files.
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/data/SaveRecords.h"
#include "engine/net/transports/StreamFrames.h"
#include "tests/engine/net/TestHero.h"
#include "tests/engine/net/UdpIntruder.h"
#include "tests/fuzz/Fuzz.h"
#include "tests/kit/ScriptedTransport.h"

using namespace engine;

namespace {

struct Program {
  explicit Program(ScriptedTransport*& line) {
    app.assets.CreateTemplate("Hero").AddComponent<Hero>();
    manager.transportFactory = [&line](const TransportOptions&) {
      auto made = std::make_unique<ScriptedTransport>();
      line = made.get();
      return made;
    };
    CreateObject("placed").AddComponent<Hero>();
  }
  App app;
  HeroSession& manager = CreateObject("manager").AddComponent<HeroSession>();
};

const FuzzTarget server("server", [](std::span<const uint8_t> bytes) {
  ScriptedTransport* line;
  Program program(line);
  program.manager.StartServer();
  line->Connect(1);
  line->SayEnter(1);
  program.app.Step(0.1);
  line->SayReady(1);
  program.app.Step(0.1);
  line->Connect(2);  // has connected, but not entered
  ForEachPacket(bytes, [&](std::span<const uint8_t> packet) {
    line->Say(1, packet);
    line->Say(2, packet);
    program.app.Step(0.1);
  });
});

const FuzzTarget client("client", [](std::span<const uint8_t> bytes) {
  ScriptedTransport* line;
  Program program(line);
  program.manager.StartClient("server", 1);
  line->Connect(SERVER_CONNECTION);
  line->Say(SERVER_CONNECTION, frame::RESPONSE, [](ByteWriter& writer) {
    writer.WritePackedUInt(1);
    writer.Write(AckCode::Success);
    WriteWire(writer, EnterGameResponse{.connection = 1, .sceneNumber = 1});
  });
  program.app.Step(0.1);
  program.app.Step(0.1);
  ForEachPacket(bytes, [&](std::span<const uint8_t> packet) {
    if (program.manager.IsClient()) line->Say(SERVER_CONNECTION, packet);
    program.app.Step(0.1);
  });
});

const FuzzTarget frames("frames", [](std::span<const uint8_t> bytes) {
  FrameReader reader;
  bool goesOn = true;
  ForEachPacket(bytes, [&](std::span<const uint8_t> part) {
    if (!goesOn) return;
    reader.Add(part);
    goesOn = reader.Take(
        1000, [](uint8_t, std::span<const uint8_t> frame, const FrameReader::Chunk&) { return frame.size() < 900; });
  });
});

const FuzzTarget datagrams("datagrams", [](std::span<const uint8_t> bytes) {
  static const std::unique_ptr<Transport> server = [] {
    auto made = MakeUdpTransport({.connectionsPerAddress = 1000});
    made->StartServer(0, 1000);
    return made;
  }();
  static const int stranger = socket(AF_INET, SOCK_DGRAM, 0);
  sockaddr_in to{};
  to.sin_family = AF_INET;
  to.sin_port = htons(server->Port());
  to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  ForEachPacket(bytes, [&](std::span<const uint8_t> datagram) {
    sendto(stranger, datagram.data(), datagram.size(), 0, reinterpret_cast<const sockaddr*>(&to), sizeof to);
  });
  server->Step();
  for (TransportEvent event; server->Next(event);) {
  }
  server->Flush();
});

// The same from a client that has been let in, whose packets reach ENet's own lists.
const FuzzTarget commands("commands", [](std::span<const uint8_t> bytes) {
  const std::unique_ptr<Transport> server = MakeUdpTransport();
  server->StartServer(0, 10);
  const auto step = [&] {
    server->Step();
    for (TransportEvent event; server->Next(event);) {
    }
    server->Flush();
  };
  UdpIntruder intruder(server->Port());
  if (!intruder.Connect(step)) return;
  step();
  ForEachPacket(bytes, [&](std::span<const uint8_t> commands) {
    intruder.Say({reinterpret_cast<const char*>(commands.data()), commands.size()});
  });
  step();
});

// A stranger's first bytes at a port for TCP or WebSocket.
auto Port(std::unique_ptr<Transport> (*make)(const TransportOptions&)) {
  return [make](std::span<const uint8_t> bytes) {
    const std::unique_ptr<Transport> server = make({});
    server->StartServer(0, 10);
    const int stranger = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in to{};
    to.sin_family = AF_INET;
    to.sin_port = htons(server->Port());
    to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    connect(stranger, reinterpret_cast<const sockaddr*>(&to), sizeof to);
    const auto step = [&] {
      server->Step();
      for (TransportEvent event; server->Next(event);)
        if (event.kind == TransportEvent::Kind::Data)
          server->Send(event.connection, event.channel, Delivery::ReliableOrdered, event.bytes);
      server->Flush();
    };
    ForEachPacket(bytes, [&](std::span<const uint8_t> part) {
      send(stranger, part.data(), part.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
      step();
    });
    shutdown(stranger, SHUT_WR);
    for (int i = 0; i < 3; ++i) step();
    close(stranger);
  };
}
const FuzzTarget tcp("tcp", Port(&MakeTcpTransport));
const FuzzTarget webSocket("webSocket", Port(&MakeWebSocketTransport));

const FuzzTarget saves("saves", [](std::span<const uint8_t> bytes) {
  if (const auto read = ReadSaveRecords(bytes)) WriteSaveRecords(**read);
});

}  // namespace
