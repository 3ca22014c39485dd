// Several players' games on one thread, connected by a relay in the same process. Nothing depends on real time, and the
// same seed gives the same run.
//
//   TEST(Gong, IsHeardByAll) {
//     Peers peers({.line = {.delay = 0.15, .jitter = 0.05, .loss = 0.1}, .seed = 7});
//     App& anna = peers.AddTo("temple");  // connected, and in that room; its first peer is the master
//     App& ben = peers.AddTo("temple", {.scene = "temple-gameplay"});
//
//     peers.In(anna, [] { Gong::Instance()->Ring(); });
//     EXPECT_TRUE(peers.Until([&] { return peers.In(ben, [] { return Gong::Instance()->IsRinging(); }); }));
//   }
//
// Each peer is a complete App with the given App::Options: content folder, scene, preferences folder. Its seed is
// increased by the number of peers before it, so that all get different random numbers. Game code uses the current App,
// so calls from tests need In or an App::Scope.
//
// The connection of a peer to the relay can be changed at any time:
//
//   peers.LineOf(ben).delay = 0.3;       // seconds on each way; jitter is up to so much more
//   peers.LineOf(ben).loss = 0.1;        // share of packets
//   peers.LineOf(ben).Silence();         // nothing gets through; Ben times out after 5 s, for the relay after 15 s
//   peers.LineOf(ben).Silence(false);    // the line is back
//   peers.LineOf(ben).Cut();             // the connection is lost at once; the next one works
//
// Time passes in frames of 1/60 s. In each of them the relay runs first, then the Apps in the order in which they were
// added. To make a peer hang, as during slow loading, step only the others: peers.Step({&anna}).
//
// To create components and objects see Make in app_test.h; for extra content see content_folder.h.
#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/network/test_relay.h"
#include "engine/object/app.h"

class RelayServer;

class Peers {
 public:
  static constexpr double FrameLength = 1.0 / 60;
  // Start of the network clock in seconds, which depends on the test's name. In milliseconds, many start times are
  // above 2^31, just below it, or just below the overflow at 2^32.
  static double AnyClockStart();
  struct Options {
    TestRelay::Link line;  // of each peer that is added
    uint64_t seed = 1;
    double clockStart = AnyClockStart();
    bool overUdp = false;                       // through a real server, in real time; LineOf does not work then
    RelayRooms::RequestHandler requestHandler;  // for requests that are not about rooms
    std::vector<Table::Key> wishes;             // see RelayRooms::Options
  };

  Peers() : Peers(Options()) {}
  explicit Peers(const Options& options);
  ~Peers();

  App& Add(App::Options options = {});  // not connected yet
  App& AddTo(const std::string& room, const App::Options& options = {});
  // Connects and joins the room, or creates it if it does not exist. Fails the test if that is impossible.
  void Enter(App& app, const std::string& room);
  void Remove(App& app);  // ends its game; after Silence the others notice this only 15 s later, as after a crash
  std::vector<App*> All() const;
  TestRelay::Link& LineOf(const App& app) { return _relay->LinkOf(app); }

  void Step(double seconds = FrameLength) { Step(All(), seconds); }
  void Step(const std::vector<App*>& apps, double seconds = FrameLength);
  void Pass(double seconds);
  // Steps until the condition is true. Returns false if that takes too long.
  bool Until(const std::function<bool()>& condition, double seconds = 5);

  // Calls with that App as the current one.
  template <class F>
  static decltype(auto) In(App& app, F&& call) {
    App::Scope scope(app);
    return call();
  }

 private:
  Options _options;
  std::unique_ptr<TestRelay> _relay;
  std::unique_ptr<RelayServer> _server;
  std::vector<std::unique_ptr<App>> _apps;
  uint64_t _added = 0;
  double _now = 0;
  std::chrono::steady_clock::time_point _last;  // time of the last frame, over UDP
};
