// Attacks a peer with messages of any kind and content, as other members of its room could send them through the relay.
// The peer must continue to run.
//
// The input is a sequence of messages: one byte for the length, then the message, which begins with its kind. A length
// of 0 runs a frame.
#include <deque>

#include "engine/network/network_stream.h"
#include "engine/network/relay_client.h"
#include "engine/network/relay_link.h"
#include "engine/object/app.h"
#include "engine/object/describe.h"
#include "engine/object/scene_object.h"
#include "tests/support/content_folder.h"

// Receives all kinds of calls and states.
class Taker : public Component, public NetworkSerialized, public NetworkInstantiated {
 public:
  static void Describe(Description& d) {
    d.RemoteCall("Place", &Taker::Place).RemoteCall("Hear", &Taker::Hear).Operation("Hidden", &Taker::Hidden);
  }
  void Place(Vector3 position, Quaternion rotation) { GetTransform().SetPosition(position), turn = rotation; }
  void Hear(std::string, int, Table, const NetworkMessageInfo& info) { called ^= info.sender->Number(); }
  void Hidden() { std::abort(); }
  void OnNetworkInstantiate(const NetworkMessageInfo& info) override { called ^= info.sender->Number(); }
  void OnNetworkSerialize(NetworkStream& stream, const NetworkMessageInfo&) override {
    if (stream.IsWriting()) return stream.Write(called);
    called = stream.Read<int>();
  }
  Quaternion turn;
  int called = 0;
};
REGISTER_TYPE(Taker)

namespace {

class Line final : public RelayLink {
 public:
  explicit Line(std::deque<Bytes>& messages) : _messages(messages) {}
  void Serve() override { _now += 1.0 / 60; }
  Status GetStatus() const override { return Status::Open; }
  DisconnectCause Cause() const override { return DisconnectCause::None; }
  std::optional<Bytes> Receive() override {
    if (_messages.empty()) return std::nullopt;
    Bytes message = std::move(_messages.front());
    _messages.pop_front();
    return message;
  }
  void Send(std::span<const uint8_t>, bool) override {}
  void Flush() override {}
  void Close() override {}
  double Now() const override { return _now; }
  int Resent() const override { return 0; }

 private:
  std::deque<Bytes>& _messages;
  double _now = 0;
};

App::Options Options() {
  static const ContentFolder content(
      {{"thing.json", R"({ "components": [{ "type": "NetworkView" }, { "type": "Taker" }] })"}, {"stone.json", "{}"}});
  return content.Options();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  std::deque<Bytes> messages;
  App app(Options());
  app.log.SetEcho(false);
  auto& client = app.Part<RelayClient>();
  client.SetConnector([&] { return std::make_unique<Line>(messages); });
  client.Connect("v");
  auto tell = [&](const ByteWriter& message) { messages.push_back(message.Written()); };
  static const ChannelKey relaysKey = PublicKeyOf(NewChannelKey());
  ByteWriter key(FromRelay::Key), welcome(FromRelay::Welcome), time(FromRelay::Time), room(FromRelay::Room),
      joined(FromRelay::Joined);
  key.Write(relaysKey);
  key.Write(uint64_t{1});
  welcome.WriteText("me");
  time.Write(uint32_t{0});
  time.Write(uint32_t{1000});
  tell(key);
  tell(welcome);
  for (int i = 0; i < 3; ++i) tell(time);
  app.Step(0.02);
  client.Join("room");
  room.WriteText("room");
  room.Write(uint8_t{0});
  room.Write(true);
  room.Write(true);
  room.WriteTable({});
  joined.Write(false);
  joined.Write(2);
  joined.Write(1);
  tell(room);
  tell(joined);
  app.Step(0.02);
  if (!client.Room()) std::abort();
  client.CreateOwned("thing", {}, {});

  while (size > 0) {
    const size_t length = std::min<size_t>(*data++, --size);
    if (length == 0) app.Step(0.02);
    if (length > 0) messages.emplace_back(data, data + length);
    data += length, size -= length;
  }
  app.Step(0.02);
  app.Step(0.02);
  return 0;
}
