// Encryption of the messages from a client to its relay. A man in the middle, such as a relay that pretends to be
// another one, can neither read, change nor replay them.
//
// An X25519 key exchange, then ChaCha20-Poly1305 with the number of the message as its nonce.
#pragma once

#include <array>

#include "engine/network/bytes.h"

// A private or a public key.
using ChannelKey = std::array<uint8_t, 32>;
ChannelKey NewChannelKey();  // a random private key
ChannelKey PublicKeyOf(const ChannelKey& privateKey);

class SecureChannel {
 public:
  static constexpr size_t Length = 16;  // of the authentication tag, by which a message grows

  // Both sides derive the same shared key, each from its own private key and the other's public key. The transcript of
  // the key exchange must contain a nonce, or messages of an earlier connection could be replayed. Throws a ValueError
  // for an invalid key.
  //
  // Only one side may encrypt: both count from 0 with the same key, and two messages with the same nonce reveal their
  // contents. To encrypt both directions, give each a key of its own.
  SecureChannel(const ChannelKey& privateKey, const ChannelKey& publicKey, std::span<const uint8_t> transcript);

  Bytes Close(std::span<const uint8_t> message);  // encrypts it
  // Decrypts it. Throws a ValueError unless it is the other side's next message.
  Bytes Open(std::span<const uint8_t> encrypted);

 private:
  ChannelKey _key;
  uint64_t _count = 0;
};
