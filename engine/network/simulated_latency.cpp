#include "engine/network/simulated_latency.h"

#include <deque>

#include "engine/network/relay_link.h"

namespace {

class LaggingLink final : public RelayLink {
 public:
  explicit LaggingLink(std::unique_ptr<RelayLink> link) : _link(std::move(link)) {}

  void SetSeconds(double seconds) { _seconds = seconds; }

  void Serve() override {
    _link->Serve();
    while (auto message = _link->Receive()) _incoming.push_back({Now(), std::move(*message)});
    SendDue();
  }
  Status GetStatus() const override { return _link->GetStatus(); }
  DisconnectCause Cause() const override { return _link->Cause(); }
  std::optional<Bytes> Receive() override {
    if (_incoming.empty() || !IsDue(_incoming.front())) return std::nullopt;
    Bytes message = std::move(_incoming.front().message);
    _incoming.pop_front();
    return message;
  }

  void Send(std::span<const uint8_t> message, bool reliable) override {
    _outgoing.push_back({Now(), {message.begin(), message.end()}, reliable});
  }
  void Flush() override {
    SendDue();
    _link->Flush();
  }
  void Close() override {
    _seconds = 0;
    Flush();
    _link->Close();
  }

  double Now() const override { return _link->Now(); }
  int Resent() const override { return _link->Resent(); }

 private:
  struct Waiting {
    double since;
    Bytes message;
    bool isReliable = true;
  };
  bool IsDue(const Waiting& one) const { return one.since + _seconds <= Now(); }
  void SendDue() {
    for (; !_outgoing.empty() && IsDue(_outgoing.front()); _outgoing.pop_front()) {
      _link->Send(_outgoing.front().message, _outgoing.front().isReliable);
    }
  }

  std::unique_ptr<RelayLink> _link;
  double _seconds = 0;
  std::deque<Waiting> _incoming, _outgoing;
};

}  // namespace

void SimulateLatency(std::unique_ptr<RelayLink>& link, double seconds) {
  auto* lagging = dynamic_cast<LaggingLink*>(link.get());
  if (!lagging && seconds <= 0) return;
  if (!lagging) {
    auto made = std::make_unique<LaggingLink>(std::move(link));
    lagging = made.get();
    link = std::move(made);
  }
  lagging->SetSeconds(seconds);
}
