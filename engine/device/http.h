// HTTP client. Each request runs in a thread of its own. A part of App. Only http and https are allowed, also after
// redirects.
#pragma once

#include <atomic>
#include <map>
#include <string>
#include <thread>

#include "engine/object/event.h"

class App;

class Http {
 public:
  struct Answer {
    std::string error;  // empty on success
    std::string body;   // 16 MB at most
  };

  explicit Http(App& app) : _app(app) {}
  ~Http();  // aborts open requests
  Http(const Http&) = delete;

  void Get(const std::string& address, Callback<const Answer&> done);

 private:
  struct Request {
    Callback<const Answer&> done;
    std::thread thread;
  };
  Answer Ask(const std::string& address) const;

  App& _app;
  std::map<int, Request> _requests;
  int _last = 0;
  std::atomic<bool> _isEnding = false;
};
