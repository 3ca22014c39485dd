// One connection from a client to a relay, whatever carries it. Owned by the RelayClient. Destroying it ends the
// connection at once.
#pragma once

#include <optional>

#include "engine/network/bytes.h"
#include "engine/network/relay_listener.h"

class RelayLink {
 public:
  enum class Status { Connecting, Open, Closed };
  // Seconds without an answer after which a client gives its connection up.
  static constexpr double Patience = 5;
  // Seconds without a sign of a client after which the relay gives it up. A machine that loads, or has too much to do,
  // may not get round to its connections for longer than an answer ever takes.
  static constexpr double MaxAbsence = 15;

  virtual ~RelayLink() = default;

  // Takes in what has arrived and keeps the connection alive.
  virtual void Serve() = 0;
  virtual Status GetStatus() const = 0;
  virtual DisconnectCause Cause() const = 0;   // of a closed one
  virtual std::optional<Bytes> Receive() = 0;  // the next message that has arrived

  // Reliable messages arrive in order; the others may be lost or overtaken. Both leave with the next Flush.
  virtual void Send(std::span<const uint8_t> message, bool reliable) = 0;
  virtual void Flush() = 0;
  virtual void Close() = 0;  // once everything sent has arrived

  virtual double Now() const = 0;  // seconds of a clock that only runs forward, in any epoch
  virtual int Resent() const = 0;  // reliable messages sent again on this connection
};
