// Interface of a client's connection to a relay, over UDP or inside the process. Owned by the RelayClient. Destroying
// it ends the connection at once.
#pragma once

#include <optional>

#include "engine/network/bytes.h"
#include "engine/network/relay_listener.h"

class RelayLink {
 public:
  enum class Status { Connecting, Open, Closed };
  // Timeout of the client: seconds without a packet from the relay.
  static constexpr double Patience = 5;
  // Timeout of the relay: seconds without a packet from a client. It is longer, as a machine that is loading or
  // overloaded may not poll its connection for a while.
  static constexpr double MaxAbsence = 15;

  virtual ~RelayLink() = default;

  // Receives packets and keeps the connection alive.
  virtual void Serve() = 0;
  virtual Status GetStatus() const = 0;
  virtual DisconnectCause Cause() const = 0;   // of a closed one
  virtual std::optional<Bytes> Receive() = 0;  // the next message that has arrived

  // Reliable messages arrive in order; the others may be lost or overtaken. Both leave with the next Flush.
  virtual void Send(std::span<const uint8_t> message, bool reliable) = 0;
  virtual void Flush() = 0;
  virtual void Close() = 0;  // after everything sent has arrived

  virtual double Now() const = 0;  // seconds of a monotonic clock
  virtual int Resent() const = 0;  // retransmissions on this connection
};
