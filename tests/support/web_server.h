// Local web server for one test. It serves the pages that the test has set.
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
  // `answer` is the complete response after "HTTP/1.1 ": "200 OK\r\n\r\n{}". Other pages give 404.
  void SetPage(const std::string& path, const std::string& answer);
  std::vector<std::string> Asked();  // paths, with their queries

 private:
  void Serve();

  int _socket = -1;
  std::mutex _mutex;
  std::map<std::string, std::string> _pages;
  std::vector<std::string> _asked;
  std::thread _thread;
};
