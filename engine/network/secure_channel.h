// What a client tells its relay, closed so that only that one can open it. Whoever passes it on can neither read nor
// change it, nor say it again at another time; a relay that pretends to be another one can do no more than that.
//
// X25519 agrees on a key, which encrypts with ChaCha20-Poly1305 and a nonce that counts the messages.
#pragma once

#include <array>

#include "engine/network/bytes.h"

// One of a pair: who has made it keeps the one secret and tells the other.
using ChannelKey = std::array<uint8_t, 32>;
ChannelKey NewChannelKey();  // nobody can guess it
ChannelKey PublicKeyOf(const ChannelKey& privateKey);

class SecureChannel {
 public:
  static constexpr size_t Length = 16;  // by which a message grows

  // Both sides make the same one, each of the key that it keeps and the one that it was told. What they have said
  // meanwhile is never the same twice, or former messages could be said again. Throws a ValueError for a key that is
  // none.
  //
  // Only one side may close: both count from 0 with the same key, and two messages of one number betray each other. To
  // close the answers too, give each direction a key of its own.
  SecureChannel(const ChannelKey& privateKey, const ChannelKey& publicKey, std::span<const uint8_t> transcript);

  Bytes Close(std::span<const uint8_t> message);
  Bytes Open(std::span<const uint8_t> encrypted);  // throws a ValueError unless it is what the other side closed next

 private:
  ChannelKey _key;
  uint64_t _count = 0;
};
