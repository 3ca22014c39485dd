#include "server/datagram_limits.h"

#include <enet/enet.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <span>

#include "engine/network/bytes.h"

namespace {

// Limits ENet's linear searches. ENet queues messages that arrive before a lost one, and searches the queue for each
// further message. For each acknowledgement, it searches the commands that it has sent. Our clients hardly ever have so
// many messages in flight, and both sides retransmit what is dropped here.
constexpr size_t MaxSteps = 256;

// Memory for messages of one client that ENet holds back. When it is used up, ENet refuses all further ones. If it also
// refused the lost message that the others wait for, the connection would be stuck forever.
constexpr size_t MaxWaitingData = MaxMessage, MaxWithNext = 4 * MaxMessage;

// Positive when it comes after messages that have not arrived yet.
int Ahead(const ENetChannel& channel, uint16_t sequenceNumber) {
  return static_cast<int16_t>(sequenceNumber - channel.incomingReliableSequenceNumber);
}

// Returns whether it is the message that the channel waits for, or a part of it.
bool IsNext(const ENetPeer& peer, const ENetProtocol& command) {
  if (command.header.channelID >= peer.channelCount) return false;
  const ENetChannel& channel = peer.channels[command.header.channelID];
  const int kind = command.header.command & ENET_PROTOCOL_COMMAND_MASK;
  return (kind == ENET_PROTOCOL_COMMAND_SEND_RELIABLE &&
          Ahead(channel, ntohs(command.header.reliableSequenceNumber)) == 1) ||
         (kind == ENET_PROTOCOL_COMMAND_SEND_FRAGMENT &&
          Ahead(channel, ntohs(command.sendFragment.startSequenceNumber)) == 1);
}

bool IsLong(const ENetList& list) {
  size_t steps = 0;
  for (const ENetListNode* one = list.sentinel.next; one != &list.sentinel; one = one->next) {
    if (++steps == MaxSteps) return true;
  }
  return false;
}

// Returns whether ENet's search for the acknowledged command ends soon.
bool IsSoonFound(const ENetPeer& peer, const ENetProtocolAcknowledge& acknowledge) {
  const uint16_t number = ntohs(acknowledge.receivedReliableSequenceNumber);
  size_t steps = 0;
  for (const ENetList* list : {&peer.sentReliableCommands, &peer.outgoingCommands}) {
    for (const ENetListNode* one = list->sentinel.next; one != &list->sentinel; one = one->next) {
      const auto& sent = *reinterpret_cast<const ENetOutgoingCommand*>(one);
      const ENetProtocolCommandHeader& header = sent.command.header;
      const bool isReliable = header.command & ENET_PROTOCOL_COMMAND_FLAG_ACKNOWLEDGE;
      if (isReliable && sent.sendAttempts == 0) return true;
      if (isReliable && sent.reliableSequenceNumber == number && header.channelID == acknowledge.header.channelID)
        return true;
      if (++steps == MaxSteps) return false;
    }
  }
  return true;
}

bool IsTolerable(const ENetPeer& peer, const ENetProtocol& command) {
  const int kind = command.header.command & ENET_PROTOCOL_COMMAND_MASK;
  if (kind == ENET_PROTOCOL_COMMAND_ACKNOWLEDGE) return IsSoonFound(peer, command.acknowledge);
  if (command.header.channelID >= peer.channelCount) return true;  // ENet refuses it, or it concerns no channel
  const ENetChannel& channel = peer.channels[command.header.channelID];
  const uint16_t number = ntohs(command.header.reliableSequenceNumber);
  switch (kind) {
    case ENET_PROTOCOL_COMMAND_SEND_RELIABLE:
      return Ahead(channel, number) <= int{MaxSteps};
    case ENET_PROTOCOL_COMMAND_SEND_FRAGMENT:  // ENet allocates some memory for each fragment that is announced
      return Ahead(channel, ntohs(command.sendFragment.startSequenceNumber)) <= int{MaxSteps} &&
             ntohl(command.sendFragment.fragmentCount) <= MaxSteps;
    case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE:
      return Ahead(channel, number) <= 0 || !IsLong(channel.incomingUnreliableCommands);
    case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE_FRAGMENT:  // our clients send none
      return false;
    default:
      return true;
  }
}

// Of the data that follows the command.
size_t DataLength(const ENetProtocol& command) {
  switch (command.header.command & ENET_PROTOCOL_COMMAND_MASK) {
    case ENET_PROTOCOL_COMMAND_SEND_RELIABLE:
      return ntohs(command.sendReliable.dataLength);
    case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE:
      return ntohs(command.sendUnreliable.dataLength);
    case ENET_PROTOCOL_COMMAND_SEND_UNSEQUENCED:
      return ntohs(command.sendUnsequenced.dataLength);
    case ENET_PROTOCOL_COMMAND_SEND_FRAGMENT:
    case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE_FRAGMENT:
      return ntohs(command.sendFragment.dataLength);
    default:
      return 0;
  }
}

// Removes the commands that would cost too much, as if they had been lost on the way: an honest client repeats what
// matters. Returns the length of the rest.
size_t KeepTolerable(ENetHost& host, std::span<uint8_t> datagram) {
  host.maximumWaitingData = MaxWaitingData;
  if (datagram.size() < sizeof(ENetProtocolHeader)) return datagram.size();
  const unsigned header = static_cast<unsigned>(datagram[0]) << 8 | datagram[1];
  const unsigned number = header & ENET_PROTOCOL_MAXIMUM_PEER_ID;
  size_t at = header & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME ? sizeof(ENetProtocolHeader) : sizeof(uint16_t);
  size_t kept = at;
  for (int count = 0; count < ENET_PROTOCOL_MAXIMUM_PACKET_COMMANDS; ++count) {
    const auto& command = *reinterpret_cast<const ENetProtocol*>(datagram.data() + at);
    if (datagram.size() - at < sizeof command.header) break;
    size_t length = enet_protocol_command_size(command.header.command);
    if (length == 0 || length > datagram.size() - at) break;  // ENet would stop here too
    length = std::min(length + DataLength(command), datagram.size() - at);
    if (number >= host.peerCount || IsTolerable(host.peers[number], command)) {
      if (number < host.peerCount && IsNext(host.peers[number], command)) host.maximumWaitingData = MaxWithNext;
      if (kept < at) std::memmove(&datagram[kept], &datagram[at], length);
      kept += length;
    }
    at += length;
  }
  return kept;
}

}  // namespace

void LimitDatagrams(ENetHost& host) {
  host.intercept = [](ENetHost* receiver, ENetEvent*) {
    receiver->receivedDataLength = KeepTolerable(*receiver, {receiver->receivedData, receiver->receivedDataLength});
    return 0;
  };
}

// Replaces ENet's own function, like enet_socket_send in datagram_batch.cpp. ENet's version reports an empty datagram
// as the end of the queue, and one that is too long as an error. In both cases the datagrams behind it would have to
// wait.
extern "C" int enet_socket_receive(ENetSocket socket, ENetAddress* from, ENetBuffer* buffers, size_t count) {
  static_assert(sizeof(ENetBuffer) == sizeof(iovec));
  constexpr int IgnoredLength = 1;  // ENet skips what is as short as this
  sockaddr_in address{};
  msghdr message{};
  message.msg_name = &address;
  message.msg_namelen = sizeof address;
  message.msg_iov = reinterpret_cast<iovec*>(buffers);
  message.msg_iovlen = count;
  const ssize_t length = recvmsg(socket, &message, MSG_NOSIGNAL);
  if (length < 0) return errno == EWOULDBLOCK ? 0 : -1;
  if (from) *from = {address.sin_addr.s_addr, ntohs(address.sin_port)};
  return length == 0 || message.msg_flags & MSG_TRUNC ? IgnoredLength : static_cast<int>(length);
}
