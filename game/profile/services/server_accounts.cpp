// The player-data backend at home: the accounts of the server that the game is connected to. The relay knows who asks,
// so nothing of the device is told. A login waits for a server that keeps accounts.
#include "engine/network/relay_client.h"
#include "engine/object/app.h"
#include "game/profile/services/backend_client.h"
#include "game/profile/services/service_settings.h"

namespace {

RelayClient& Relay() { return App::Current().Part<RelayClient>(); }

class ServerAccounts : public IBackendClient, public RelayListener, public Referable {
 public:
  ServerAccounts() { Relay().AddListener(*this); }

  bool IsLoggedIn() const override { return _isLoggedIn && IsOnline(); }

  void LogIn(const std::string&, LoginDone done) override {
    _logins.push_back(std::move(done));
    if (IsOnline()) AskForLogins();
  }
  void OnConnectedToMaster() override {
    if (IsOnline()) AskForLogins();
  }

  void SetDisplayName(const std::string& name) override { Relay().Ask("name", name, {}); }

  void UpdateStatistic(const std::string& name, int value, Done done) override {
    Ask("score", Value::Array{name, value}, [done](const Value& answer) { done(!answer.IsNothing()); });
  }
  void GetLeaderboard(const std::string& name, int count, EntriesDone done) override {
    Ask("top", Value::Array{name, count}, [done](const Value& answer) {
      const auto* rows = answer.Peek<Value::Array>();
      if (!rows) return done(nullptr);
      std::vector<Entry> entries;
      for (const Value& each : *rows) {
        const auto row = each.As<Value::Array>();
        entries.push_back({row.at(0).As<std::string>(), row.at(1).As<std::string>(), ToInt(row.at(2)),
                           static_cast<int>(entries.size())});
      }
      done(&entries);
    });
  }
  void GetOwnEntry(const std::string& name, EntriesDone done) override {
    Ask("rank", name, [this, done](const Value& answer) {
      std::vector<Entry> entries;
      if (const auto* row = answer.Peek<Value::Array>()) {
        entries.push_back({_playerId, row->at(2).As<std::string>(), ToInt(row->at(1)), ToInt(row->at(0))});
      }
      done(&entries);
    });
  }

  void UpdateUserData(const UserData& data, const std::vector<std::string>& keysToRemove, Done done) override {
    Table texts;
    for (auto& [key, text] : data) texts.Set(key, text);
    Ask("keep", Value::Array{texts, ToArray(keysToRemove)}, [done](const Value& answer) { done(!answer.IsNothing()); });
  }
  void GetUserData(const std::vector<std::string>& keys, std::function<void(const UserData*)> done) override {
    Ask("kept", ToArray(keys), [done](const Value& answer) {
      const auto* texts = answer.Peek<Table>();
      if (!texts) return done(nullptr);
      UserData data;
      for (auto& [key, text] : *texts) data[key.text] = text.As<std::string>();
      done(&data);
    });
  }

 private:
  static bool IsOnline() { return Relay().IsConnected() && !Relay().Offline(); }
  static int ToInt(const Value& value) { return static_cast<int>(value.As<int64_t>()); }
  static Value::Array ToArray(const std::vector<std::string>& texts) { return {texts.begin(), texts.end()}; }

  void Ask(const char* subject, const Value& question, std::function<void(const Value&)> answer) {
    Relay().Ask(subject, question, {this, std::move(answer)});
  }

  void AskForLogins() {
    for (LoginDone& done : std::exchange(_logins, {})) {
      Ask("id", {}, [this, done](const Value& answer) {
        _isLoggedIn = answer.Is<std::string>();
        if (!_isLoggedIn) return _logins.push_back(done);
        _playerId = answer.As<std::string>();
        done(_playerId, "");
      });
    }
  }

  std::vector<LoginDone> _logins;  // that wait for a connection
  std::string _playerId;
  bool _isLoggedIn = false;
};

}  // namespace

std::unique_ptr<IBackendClient> IBackendClient::OfDevice() { return ChooseService<IBackendClient, ServerAccounts>(); }
