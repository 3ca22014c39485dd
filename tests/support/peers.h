// Several players' games on one thread, joined by a relay in the same process. Nothing depends on real time, and the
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
// Each peer is a whole App, made from the App::Options that the test gives: content folder, scene, preferences folder.
// Its seed is the given one plus the number of peers before it, so that no two throw the same dice. Game code asks for
// the current App: with several alive a call from outside their frames needs In, or an App::Scope.
//
// The line of a peer to the relay can be changed at any time:
//
//   peers.LineOf(ben).delay = 0.3;       // seconds on each way; jitter is up to so much more
//   peers.LineOf(ben).loss = 0.1;        // share of packets
//   peers.LineOf(ben).Silence();         // nothing gets through; after 5 s both sides count the connection as lost
//   peers.LineOf(ben).Silence(false);    // the line is back
//   peers.LineOf(ben).Cut();             // the connection is lost at once; the next one works
//
// Time passes in frames of 1/60 s, in which the relay and then each App in the order of adding take their turn. To let
// a peer stand still, as in a slow load, step the others by hand: peers.Step({&anna}).
//
// For components and objects made by hand see Make in app_test.h, for content of the test's own content_folder.h.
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
  // Seconds, of the network clock. Each test has another one, always the same: many begin where its milliseconds are
  // beyond 2^31, or will soon be, or shortly before they begin anew.
  static double AnyClockStart();
  struct Options {
    TestRelay::Link line;  // of each peer that is added
    uint64_t seed = 1;
    double clockStart = AnyClockStart();
    bool overUdp = false;                       // through a server of their own, in real time; without LineOf
    RelayRooms::RequestHandler requestHandler;  // what the server offers beside rooms
    std::vector<Table::Key> wishes;             // of random joins
  };

  Peers() : Peers(Options()) {}
  explicit Peers(const Options& options);
  ~Peers();

  App& Add(App::Options options = {});  // not connected yet
  App& AddTo(const std::string& room, const App::Options& options = {});
  // Connects, and creates the room when nobody is there yet. Fails the test when that cannot be done.
  void Enter(App& app, const std::string& room);
  void Remove(App& app);  // its game ends; after a Silence the others notice only 5 s later, as after a crash
  std::vector<App*> All() const;
  TestRelay::Link& LineOf(const App& app) { return _relay->LinkOf(app); }

  void Step(double seconds = FrameLength) { Step(All(), seconds); }
  void Step(const std::vector<App*>& apps, double seconds = FrameLength);
  void Pass(double seconds);
  // Steps until it holds; false when it never does.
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
  std::chrono::steady_clock::time_point _last;  // frame over UDP
};
