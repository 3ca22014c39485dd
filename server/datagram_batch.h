// Batches outgoing datagrams into few system calls. ENet makes a call for each one, which costs more than everything
// else that the relay does. If a call fails, ENet also leaves all further clients waiting.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

class DatagramBatch {
 public:
  explicit DatagramBatch(int socket);  // collects what ENet sends from this socket
  ~DatagramBatch();
  DatagramBatch(const DatagramBatch&) = delete;

  void Send();  // sends the batch; if a datagram fails, only that one is lost

 private:
  friend struct BatchAccess;
  struct Datagram {
    uint32_t host;  // as ENet has them: the host in network order, the port not
    uint16_t port;
    size_t begin, length;
  };

  int _socket;
  std::vector<Datagram> _datagrams;
  std::vector<uint8_t> _bytes;
};
