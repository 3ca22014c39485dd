/*
 * Runs several Apps and the relay between them on the calling thread. The relay is either a
 * TestRelay moved by the given frame time or, over UDP, a RelayServer moved by the steady clock.
 * Step is the one place where time advances: Until and Pass call it repeatedly, and Enter waits
 * through Until, so the other peers go on playing while one connects.
 */
#include "tests/support/peers.h"

#include <algorithm>

#include "engine/network/relay_client.h"
#include "server/relay_server.h"

double Peers::AnyClockStart() {
  // In milliseconds, 2147479 s is 4.648 s short of 2^31, and 4294960 s is 7.296 s short of 2^32,
  // so a test running longer crosses that limit.
  constexpr double Starts[] = {100, 2147479, 3000000, 4294960};
  const testing::TestInfo* test = testing::UnitTest::GetInstance()->current_test_info();
  const std::string name = test ? std::string(test->test_suite_name()) + test->name() : "";
  unsigned sum = 0;
  for (const char one : name) sum = 31 * sum + static_cast<uint8_t>(one);
  return Starts[sum % std::size(Starts)];
}

Peers::Peers(const Options& options) : _options(options), _last(std::chrono::steady_clock::now()) {
  if (options.overUdp) {
    _server = std::make_unique<RelayServer>(RelayServer::Options{.mostPlayers = 100,
                                                                 .clockStart = options.clockStart,
                                                                 .requestHandler = options.requestHandler,
                                                                 .wishes = options.wishes});
  } else {
    _relay = std::make_unique<TestRelay>(
        options.clockStart, options.seed,
        RelayRooms::Options{.requestHandler = options.requestHandler, .wishes = options.wishes});
  }
}
Peers::~Peers() = default;

App& Peers::Add(App::Options options) {
  // Remove does not lower the count, so a later peer never gets the seed offset of a removed one.
  options.seed += _added++;
  App& app = *_apps.emplace_back(std::make_unique<App>(options));
  if (_relay) {
    _relay->Attach(app);
    LineOf(app) = _options.line;
  } else {
    app.Part<RelayClient>().SetServer("127.0.0.1:" + std::to_string(_server->Port()));
  }
  return app;
}

App& Peers::AddTo(const std::string& room, const App::Options& options) {
  App& app = Add(options);
  Enter(app, room);
  return app;
}

void Peers::Enter(App& app, const std::string& name) {
  App::Scope scope(app);
  auto& client = app.Part<RelayClient>();
  client.Connect("test");
  ASSERT_TRUE(Until([&] { return client.IsReady(); })) << "no connection";
  // Only the rooms that these peers are in now count; a room that all of them have left is created
  // again.
  const bool isNew = std::none_of(_apps.begin(), _apps.end(), [&](auto& other) {
    const NetworkRoom* room = other->template Part<RelayClient>().Room();
    return room && room->name == name;
  });
  ASSERT_TRUE(isNew ? client.Create(name) : client.Join(name));
  ASSERT_TRUE(Until([&] { return client.Room() != nullptr; })) << "not in the room " << name;
}

void Peers::Remove(App& app) {
  std::erase_if(_apps, [&](auto& one) { return one.get() == &app; });
}

std::vector<App*> Peers::All() const {
  std::vector<App*> all;
  for (auto& app : _apps) all.push_back(app.get());
  return all;
}

void Peers::Step(const std::vector<App*>& apps, double seconds) {
  if (_server) {  // the server uses real time
    const auto now = std::chrono::steady_clock::now();
    // The given seconds are replaced by the time since the last Step, so _now and the limits in
    // Until follow real time too.
    seconds = std::chrono::duration<double>(now - std::exchange(_last, now)).count();
    _server->Serve();
  } else {
    _relay->Advance(seconds);
  }
  _now += seconds;
  for (App* app : apps) app->Step(seconds);
}

bool Peers::Until(const std::function<bool()>& condition, double seconds) {
  // The condition is checked before each frame and once more after the last, so with 0 seconds it
  // is checked once without a step.
  for (const double end = _now + seconds; _now < end;) {
    if (condition()) return true;
    Step();
  }
  return condition();
}

void Peers::Pass(double seconds) {
  Until([] { return false; }, seconds);
}
