// Sends the datagrams of a server's socket together. ENet makes a system call for each, which costs more than all the
// rest of relaying, and it leaves all further clients waiting when one of the calls fails.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

class DatagramBatch {
 public:
  explicit DatagramBatch(int socket);  // from now on what ENet sends from it waits here
  ~DatagramBatch();
  DatagramBatch(const DatagramBatch&) = delete;

  void Send();  // all that wait; one that cannot be sent is lost alone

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
