#include "tests/server/secure_link.h"

#include <algorithm>

#include "engine/network/relay_protocol.h"
#include "engine/network/secure_channel.h"
#include "engine/network/udp_link.h"

namespace {

class SecureLink final : public RelayLink {
 public:
  explicit SecureLink(const std::string& address) : _link(MakeUdpLink(address)) {}

  void Serve() override {
    _link->Serve();
    if (_channel || _link->GetStatus() != Status::Open) return;
    if (!_hasAsked) {
      ByteWriter question(ToRelay::AskKey);
      question.Write(RelayProtocol);
      question.Write(PublicKeyOf(_privateKey));
      _link->Send(question.Written(), true);
      _hasAsked = true;
    }
    if (const std::optional<Bytes> answer = _link->Receive()) {
      ChannelKey key;
      std::copy_n(answer->begin() + 1, key.size(), key.begin());
      _channel.emplace(_privateKey, key, *answer);
    }
  }
  Status GetStatus() const override {
    const Status status = _link->GetStatus();
    return status == Status::Open && !_channel ? Status::Connecting : status;
  }
  void Send(std::span<const uint8_t> message, bool reliable) override {
    if (!reliable) return _link->Send(message, false);
    ByteWriter sealed(ToRelay::Sealed);
    sealed.Write(_channel->Close(message));
    _link->Send(sealed.Written(), true);
  }
  DisconnectCause Cause() const override { return _link->Cause(); }
  std::optional<Bytes> Receive() override { return _link->Receive(); }
  void Flush() override { _link->Flush(); }
  void Close() override { _link->Close(); }
  double Now() const override { return _link->Now(); }
  int Resent() const override { return _link->Resent(); }

 private:
  std::unique_ptr<RelayLink> _link;
  const ChannelKey _privateKey = NewChannelKey();
  std::optional<SecureChannel> _channel;
  bool _hasAsked = false;
};

}  // namespace

std::unique_ptr<RelayLink> MakeSecureLink(const std::string& address) { return std::make_unique<SecureLink>(address); }
