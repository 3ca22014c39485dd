#include "server/datagram_batch.h"

#include <enet/enet.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <algorithm>
#include <cerrno>

namespace {

constexpr size_t MaxAtOnce = 64;

thread_local DatagramBatch* current = nullptr;  // global, as enet_socket_send gets only the socket

sockaddr_in Address(uint32_t host, uint16_t port) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(port);
  address.sin_addr.s_addr = host;
  return address;
}

}  // namespace

struct BatchAccess {
  static bool Keep(int socket, const ENetAddress& to, const ENetBuffer* buffers, size_t count) {
    if (!current || current->_socket != socket) return false;
    std::vector<uint8_t>& bytes = current->_bytes;
    const size_t begin = bytes.size();
    for (const ENetBuffer* one = buffers; one != buffers + count; ++one) {
      auto* data = static_cast<const uint8_t*>(one->data);
      bytes.insert(bytes.end(), data, data + one->dataLength);
    }
    current->_datagrams.push_back({to.host, to.port, begin, bytes.size() - begin});
    return true;
  }
};

// Replaces ENet's own function by symbol interposition. This works if the library with this file is loaded before
// ENet's, as the dynamic linker takes the first definition.
extern "C" int enet_socket_send(ENetSocket socket, const ENetAddress* to, const ENetBuffer* buffers, size_t count) {
  size_t length = 0;
  for (size_t i = 0; i < count; ++i) length += buffers[i].dataLength;
  if (to && BatchAccess::Keep(socket, *to, buffers, count)) return static_cast<int>(length);

  static_assert(sizeof(ENetBuffer) == sizeof(iovec));
  msghdr message{};
  sockaddr_in address;
  if (to) {
    address = Address(to->host, to->port);
    message.msg_name = &address;
    message.msg_namelen = sizeof address;
  }
  message.msg_iov = reinterpret_cast<iovec*>(const_cast<ENetBuffer*>(buffers));
  message.msg_iovlen = count;
  const ssize_t sent = sendmsg(socket, &message, MSG_NOSIGNAL);
  return sent < 0 && errno == EWOULDBLOCK ? 0 : static_cast<int>(sent);
}

DatagramBatch::DatagramBatch(int socket) : _socket(socket) { current = this; }
DatagramBatch::~DatagramBatch() {
  Send();
  if (current == this) current = nullptr;
}

void DatagramBatch::Send() {
  sockaddr_in addresses[MaxAtOnce];
  iovec parts[MaxAtOnce];
  mmsghdr messages[MaxAtOnce]{};
  for (size_t next = 0; next < _datagrams.size();) {
    const size_t count = std::min(MaxAtOnce, _datagrams.size() - next);
    for (size_t i = 0; i < count; ++i) {
      const Datagram& datagram = _datagrams[next + i];
      addresses[i] = Address(datagram.host, datagram.port);
      parts[i] = {_bytes.data() + datagram.begin, datagram.length};
      messages[i].msg_hdr = {&addresses[i], sizeof addresses[i], &parts[i], 1, nullptr, 0, 0};
    }
    const int sent = sendmmsg(_socket, messages, static_cast<unsigned>(count), MSG_NOSIGNAL);
    next += static_cast<size_t>(std::max(sent, 1));
  }
  _datagrams.clear();
  _bytes.clear();
}
