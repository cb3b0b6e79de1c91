#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <string>

#include "backend/local/LocalStore.h"
#include "base/Json.h"
#include "base/WebInProcess.h"
#include "core/types/ErrorCodes.h"

namespace Quorvel {

// What the servers would know about one installation, by its device identity.
struct LocalPlayer {
  const std::string Identity;
  Json& Data;  // an object; what a function leaves here is kept
};

// Nobody operates servers for this game, so their functions are a part of it: requests to the host "local"
// are answered here, with everything that real answers have. Each feature offers its own functions.
class LocalBackend {
 public:
  // Gives the whole answer: {"result": ...}, or {"handledError": ...} (Refuse makes one).
  using Function = std::function<Json(const Json& parameters, const LocalPlayer& player)>;
  static Json Answer(Json result);
  static Json Refuse(ErrorCodes code, std::string_view type, std::string_view message, Json data = {});

  static constexpr std::string_view ApiKey = "local-key";

  // Keeps its state in `file`, or nowhere without one.
  LocalBackend(WebInProcess& web, std::filesystem::path file);

  void Offer(std::string name, Function function) { functions_[std::move(name)] = std::move(function); }

  // The folder of the content service, whatever version is asked for. What ships with the game is its newest.
  std::filesystem::path ContentFolder;

  // Comes between a function's answer and the game, to change it, keep it back or drop it. So tests make
  // every fault that servers and networks have.
  //
  //   backend.Disturb("SyncUser", [](WebAnswer, const auto& reply) { reply({.Status = 503}); });
  using Disturbance = std::function<void(WebAnswer answer, const WebInProcess::Reply& reply)>;
  void Disturb(const std::string& function, Disturbance disturbance, int calls = 1);

 private:
  void Serve(const WebRequest& request, const WebAddress& address, const WebInProcess::Reply& reply);
  WebAnswer Call(const std::string& name, const WebRequest& request);
  WebAnswer GiveContent(const std::string& path, const WebRequest& request) const;

  struct Trouble {
    Disturbance Make;
    int Calls = 0;
  };
  LocalStore store_;
  std::map<std::string, Function> functions_;
  std::map<std::string, Trouble> troubles_;
  bool wraps_ = false;
};

}  // namespace Quorvel
