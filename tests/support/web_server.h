// A web server for one test, on this machine: it gives each page that the test has written, once for each request.
#pragma once

#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

class WebServer {
 public:
  WebServer();
  ~WebServer();
  WebServer(const WebServer&) = delete;

  std::string Address() const;  // "http://127.0.0.1:PORT"
  // The whole answer after "HTTP/1.1 ": "200 OK\r\n\r\n{}". Other pages are not found.
  void SetPage(const std::string& path, const std::string& answer);
  std::vector<std::string> Asked();  // paths, with what follows them

 private:
  void Serve();

  int _socket = -1;
  std::mutex _mutex;
  std::map<std::string, std::string> _pages;
  std::vector<std::string> _asked;
  std::thread _thread;
};
