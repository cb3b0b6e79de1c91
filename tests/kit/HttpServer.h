#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <condition_variable>
#include <functional>
#include <list>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "base/Web.h"

namespace Quorvel {

// A small real server on this machine, for tests of what sends requests. It keeps its connections for the
// next request, as real ones do, and can be as bad as servers get.
class HttpServer {
 public:
  struct Request {
    std::string Method, Path;  // with the query
    HttpHeaders Headers;
    std::string Body;
  };
  struct Reply {
    int Status = 200;
    std::vector<std::pair<std::string, std::string>> Headers = {};
    std::string Body = {};
    int DelayMilliseconds = 0;
    bool IsSilent = false;                     // never answers, and keeps the connection
    bool HangsUp = false;                      // reads the request, and the connection breaks
    bool IsEndless = false;                    // the body comes again and again, after the delay
    std::size_t CutAfter = std::string::npos;  // bytes of the body; then the connection breaks
    std::string Raw = {};                      // instead of all of the above
  };

  // Called on a thread of its own for each request.
  explicit HttpServer(std::function<Reply(const Request&)> answer) : answer_(std::move(answer)) {
    sockaddr_in place{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof place;
    listener_ = socket(AF_INET, SOCK_STREAM, 0);
    if (bind(listener_, reinterpret_cast<sockaddr*>(&place), size) || listen(listener_, 256) ||
        getsockname(listener_, reinterpret_cast<sockaddr*>(&place), &size))
      throw std::runtime_error("the test server does not start");
    port_ = ntohs(place.sin_port);
    doorman_ = std::thread([this] { Welcome(); });
  }

  ~HttpServer() {
    {
      const std::lock_guard guard(lock_);
      ends_ = true;
      for (const int connection : connections_) shutdown(connection, SHUT_RDWR);
    }
    changed_.notify_all();
    shutdown(listener_, SHUT_RDWR);
    doorman_.join();
    for (std::thread& waiter : waiters_) waiter.join();
    close(listener_);
  }

  std::string Host() const { return "127.0.0.1:" + std::to_string(port_); }
  std::string Address(const std::string& path) const { return "http://" + Host() + path; }
  std::vector<Request> Requests() const {
    const std::lock_guard guard(lock_);
    return requests_;
  }

 private:
  void Welcome() {
    for (int connection; (connection = accept(listener_, nullptr, nullptr)) >= 0;) {
      const std::lock_guard guard(lock_);
      if (ends_) shutdown(connection, SHUT_RDWR);
      connections_.push_back(connection);
      waiters_.emplace_back([this, connection] { Serve(connection); });
    }
  }

  void Serve(int connection) {
    while (Answer(connection)) continue;
    const std::lock_guard guard(lock_);
    std::erase(connections_, connection);
    close(connection);
  }

  // Whether the connection waits for another request.
  bool Answer(int connection) {
    Request request;
    if (!Read(connection, request)) return false;
    const Reply reply = answer_(request);
    const bool headersOnly = request.Method == "HEAD";
    {
      std::unique_lock guard(lock_);
      requests_.push_back(std::move(request));
      if (reply.IsSilent) changed_.wait(guard, [this] { return ends_; });
    }
    WaitFor(reply.DelayMilliseconds);
    if (reply.HangsUp) return false;
    bool isHeard = Write(connection, reply, headersOnly);
    while (reply.IsEndless && isHeard && !WaitFor(reply.DelayMilliseconds))
      isHeard = Send(connection, reply.Body);
    return isHeard && IsWhole(reply);
  }

  // After all others the end of the connection is the end of the answer.
  static bool IsWhole(const Reply& reply) {
    return !reply.IsEndless && reply.Raw.empty() && reply.CutAfter == std::string::npos;
  }

  // Whether the server has ended.
  bool WaitFor(int milliseconds) {
    std::unique_lock guard(lock_);
    return changed_.wait_for(guard, std::chrono::milliseconds(milliseconds), [this] { return ends_; });
  }

  static bool Read(int connection, Request& request) {
    std::string text;
    const auto readOn = [&] {
      char block[4096];
      const ssize_t size = recv(connection, block, sizeof block, 0);
      if (size > 0) text.append(block, static_cast<std::size_t>(size));
      return size > 0;
    };
    std::size_t end;
    while ((end = text.find("\r\n\r\n")) == std::string::npos)
      if (!readOn()) return false;
    const std::size_t blank = text.find(' ');
    request.Method = text.substr(0, blank);
    request.Path = text.substr(blank + 1, text.find(' ', blank + 1) - blank - 1);
    for (std::size_t line = text.find("\r\n") + 2; line < end;) {
      const std::size_t colon = text.find(':', line), next = text.find("\r\n", line);
      const std::size_t value = text.find_first_not_of(' ', colon + 1);
      request.Headers[text.substr(line, colon - line)] = text.substr(value, next - value);
      line = next + 2;
    }
    const std::size_t size = std::strtoul(request.Headers["Content-Length"].c_str(), nullptr, 10);
    while (text.size() < end + 4 + size)
      if (!readOn()) return false;
    request.Body = text.substr(end + 4, size);
    return true;
  }

  static bool Write(int connection, const Reply& reply, bool headersOnly) {
    std::string text = reply.Raw;
    if (text.empty()) {
      text = "HTTP/1.1 " + std::to_string(reply.Status) + " Test\r\n";
      if (!IsWhole(reply)) text += "Connection: close\r\n";
      if (!reply.IsEndless) text += "Content-Length: " + std::to_string(reply.Body.size()) + "\r\n";
      for (const auto& [name, value] : reply.Headers) text += name + ": " + value + "\r\n";
      text += "\r\n" + (headersOnly ? "" : reply.Body.substr(0, reply.CutAfter));
    }
    return Send(connection, text);
  }
  static bool Send(int connection, const std::string& text) {
    for (std::size_t sent = 0; sent < text.size();) {
      const ssize_t size = send(connection, text.data() + sent, text.size() - sent, MSG_NOSIGNAL);
      if (size <= 0) return false;
      sent += static_cast<std::size_t>(size);
    }
    return true;
  }

  const std::function<Reply(const Request&)> answer_;
  int listener_ = -1, port_ = 0;
  mutable std::mutex lock_;
  std::condition_variable changed_;
  bool ends_ = false;
  std::vector<int> connections_;
  std::vector<Request> requests_;
  std::list<std::thread> waiters_;
  std::thread doorman_;
};

}  // namespace Quorvel
