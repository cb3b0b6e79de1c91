#pragma once

#include <memory>
#include <vector>

#include "core/services/Service.h"
#include "engine/Engine.h"

namespace Quorvel {

class CloudFrontRequest;
class LocalAccounts;
class LocalBackend;
class LocalCollector;
class PictureDownloads;
class WebInProcess;
class IWeb;

// The game's way to all servers, with the answers of the local backend behind "local" and "*.local". Made at
// its first use. The service libraries get the same IWeb.
class Network final : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Input;
  explicit Network(Engine& engine);
  ~Network() override;
  static Network& Current() { return Engine::Current().System<Network>(); }

  IWeb& Web();
  LocalBackend& Local() { return *local_; }
  // Whether the device could reach the server: those on this machine and in the program need no network.
  bool IsReachable(const std::string& address) const;
  LocalCollector& Collector() { return *collector_; }
  void Step(double deltaTime) override;

  // Keeps a running request and its time limit.
  void Add(std::shared_ptr<CloudFrontRequest> request) { running_.push_back(std::move(request)); }

 private:
  Engine& engine_;
  std::unique_ptr<WebInProcess> web_;
  std::unique_ptr<LocalBackend> local_;
  std::unique_ptr<LocalAccounts> accounts_;
  std::unique_ptr<LocalCollector> collector_;
  std::unique_ptr<PictureDownloads> pictures_;
  std::vector<std::shared_ptr<CloudFrontRequest>> running_;
};

}  // namespace Quorvel
