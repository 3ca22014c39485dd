// Accounts of players, friends, leaderboards, and texts that players store on the server. It is the request handler of
// a RelayServer, and uses a SQLite database. All players count as friends of each other.
//
// The id of a player is a hash of its secret, which itself is not stored. A client that has only asked for "id" or
// "known" has no account yet.
//
//   subject     question               answer
//   "id"                               the player's id
//   "known"                            whether the account is more than a day old
//   "name"      text                   true
//   "friends"   how many               [[id, name], …], last seen first; at most half from one address, if possible
//   "score"     [board, points]        true; the best one counts
//   "top"       [board, how many]      [[id, name, points], …]
//   "rank"      board                  [place from 0, points, name], or nothing without an entry
//   "keep"      [{key: text}, [keys]]  true; stores the texts and deletes the keys
//   "kept"      [keys]                 {key: text}
//
// Leaderboards whose names end with _0 are reset at each even hour of UTC, those with _1 at each odd hour. Requests for
// either of such a pair read the one that was reset earlier, as the client's clock may be wrong.
#pragma once

#include <functional>
#include <future>
#include <memory>
#include <string>
#include <unordered_map>

#include "engine/network/rate_limiter.h"
#include "engine/network/relay_rooms.h"
#include "engine/network/secure_channel.h"
#include "engine/object/value.h"

struct sqlite3;
struct sqlite3_stmt;

class Accounts {
 public:
  // Creates the file if it is missing; ":memory:" stores nothing. Throws a runtime_error if it cannot be used. The
  // clock returns seconds since 1970.
  explicit Accounts(const std::string& file, std::function<double()> clock);

  // The server's private key. It moves with the accounts, so that players recognise their server on a new machine too.
  ChannelKey ServerKey();
  static std::string IdOf(uint64_t secret);
  Value Answer(const RelayRooms::Asker& asker, const std::string& subject, const Value& question);

 private:
  using Rows = std::vector<Value::Array>;
  using Questions = std::map<std::string, Value (Accounts::*)(const std::string& id, const Value& question)>;
  static const Questions& AllQuestions();

  Value Id(const std::string& id, const Value&);
  Value IsKnown(const std::string& id, const Value&);
  Value SetName(const std::string& id, const Value& name);
  Value Friends(const std::string& id, const Value& count);
  Value AddScore(const std::string& id, const Value& score);
  Value Top(const std::string& id, const Value& which);
  Value Rank(const std::string& id, const Value& board);
  Value Keep(const std::string& id, const Value& changes);
  void ChangeTexts(const std::string& id, const Value& changes);
  Value Kept(const std::string& id, const Value& keys);

  int64_t Now() const { return static_cast<int64_t>(_clock()); }
  int64_t BeginOf(const std::string& board) const;
  std::string Read(const Value& board) const;
  int64_t HashOf(uint32_t address) const;
  // `sql` must be a literal, as its prepared statement is cached by its address.
  Rows Run(const char* sql, const Value::Array& parameters = {});  // throws a ValueError
  void AfterCommit(int logged);

  std::function<double()> _clock;
  std::unique_ptr<sqlite3, int (*)(sqlite3*)> _database;
  // Prepared statements, by the address of their SQL.
  std::unordered_map<const char*, std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)>> _statements;
  std::future<void> _checkpoint;
  int _loggedAtCheckpoint = 0;  // pages
  ChannelKey _addressSalt = NewChannelKey();
  RateLimiter _newAccounts;
};
