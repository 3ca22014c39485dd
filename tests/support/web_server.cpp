/*
 * Answers HTTP requests on a loopback port, one connection after another, on its own thread. The
 * constructor opens the socket and starts that thread, which runs until the destructor shuts the
 * socket down. The mutex guards the pages and the list of asked paths, which the test and the
 * thread share.
 */
#include "tests/support/web_server.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <stdexcept>

WebServer::WebServer() : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  // The port is still 0 here, so the system picks a free one, which Address reads back.
  if (bind(_socket, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0 || listen(_socket, 8) != 0) {
    throw std::runtime_error("no port can be had");
  }
  _thread = std::thread([this] { Serve(); });
}

WebServer::~WebServer() {
  // This ends the waiting accept, so that the thread can be joined; the descriptor is closed only
  // when nobody uses it.
  shutdown(_socket, SHUT_RDWR);
  _thread.join();
  close(_socket);
}

std::string WebServer::Address() const {
  sockaddr_in address{};
  socklen_t length = sizeof address;
  getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &length);
  return "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
}

void WebServer::SetPage(const std::string& path, const std::string& answer) {
  const std::lock_guard lock(_mutex);
  _pages[path] = answer;
}

std::vector<std::string> WebServer::Asked() {
  const std::lock_guard lock(_mutex);
  return _asked;
}

void WebServer::Serve() {
  for (int client; (client = accept(_socket, nullptr, nullptr)) >= 0; close(client)) {
    std::string request;
    char part[4096];
    for (ssize_t count;
         request.find("\r\n\r\n") == std::string::npos && (count = read(client, part, sizeof part)) > 0;) {
      request.append(part, static_cast<size_t>(count));
    }
    // "GET /a?b=1 HTTP/1.1" gives "/a?b=1", which is recorded whole, while the page is looked up
    // as "/a".
    const std::string path = request.substr(4, request.find(' ', 4) - 4);  // after "GET "
    const std::lock_guard lock(_mutex);
    _asked.push_back(path);
    const auto page = _pages.find(path.substr(0, path.find('?')));
    const std::string answer = "HTTP/1.1 " + (page == _pages.end() ? "404 Not Found\r\n\r\n" : page->second);
    if (write(client, answer.data(), answer.size()) < 0) continue;
  }
}
