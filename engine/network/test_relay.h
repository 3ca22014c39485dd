// A relay inside the process, for tests of several Apps on one thread: its clock, the delay of its lines and their
// faults are set by the test, and the same seed gives the same run.
//
//   TestRelay relay;
//   relay.Attach(first);
//   relay.Attach(second);
//   relay.Advance(1.0 / 60);  // then a Step of each App
#pragma once

#include <cstdint>
#include <memory>

#include "engine/network/relay_rooms.h"

class App;

class TestRelay {
 public:
  // The line of one App, through all its connections.
  struct Link {
    double delay = 0;   // seconds on each way
    double jitter = 0;  // up to so much more
    double loss = 0;    // share of the packets that get lost, below 1; reliable messages come later then

    void Cut() { isCut = true; }                   // the connection is lost on both sides; the next one works again
    void Silence(bool on = true) { silent = on; }  // nothing gets through

    bool isCut = false, silent = false;
  };

  explicit TestRelay(double clockStart = 100.0, uint64_t seed = 1, RelayRooms::Options rooms = {});
  ~TestRelay();
  TestRelay(const TestRelay&) = delete;

  void Attach(App& app);  // its client reaches this relay from now on
  Link& LinkOf(const App& app);
  void Advance(double seconds);  // the relay's clock; brings the messages that are due
  double Now() const;            // of that clock, without wrapping

  int RoomCount() const;

 private:
  class Wires;
  std::shared_ptr<Wires> _wires;
};
