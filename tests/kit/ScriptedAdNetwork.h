#pragma once

#include "meta/ads/admob/IAdNetwork.h"

namespace Quorvel {

// A network of ads that does what the test says: answers late, twice, in any order, from a thread, or never.
struct ScriptedAdNetwork : Ads::AdMob::IAdNetwork {
  using Notice = Ads::AdMob::AdNotice;
  using Step = Notice::Step;

  struct Asked {
    Ads::AdMob::AdRequest Request;
    std::function<void(const Notice&)> Listener;
    bool IsShown = false, HasGone = false;
    void Tell(Step step, std::string message = {}) const {
      Listener({.What = step, .Message = std::move(message)});
    }
  };
  struct View : Ads::INetworkAd {
    explicit View(std::shared_ptr<Asked> load) : Of(std::move(load)) {}
    ~View() override { Of->HasGone = true; }
    void Show() override { Of->IsShown = true; }
    void Hide() override { Of->IsShown = false; }
    BannerRect Rect() const override { return Place; }
    void SetRect(const BannerRect& rect) override { Place = {rect.x, rect.y, Place.width, Place.height}; }
    std::optional<Ads::ResponseInfo> Response() const override { return {{"Partner", "response"}}; }
    std::shared_ptr<Asked> Of;
    BannerRect Place{.width = 320, .height = 50};
  };

  void Initialize(std::function<void(const OrderedMap<std::string, bool>&)> onReady) override {
    ++Starts;
    OnReady = std::move(onReady);
  }
  void SetConsent(const std::vector<Ads::AdMob::PartnerConsent>& consents) override { Consents = consents; }
  std::unique_ptr<Ads::INetworkAd> Load(const Ads::AdMob::AdRequest& request,
                                        std::function<void(const Notice&)> listener) override {
    Loads.push_back(std::make_shared<Asked>(request, std::move(listener)));
    return std::make_unique<View>(Loads.back());
  }

  int Starts = 0;
  std::function<void(const OrderedMap<std::string, bool>&)> OnReady;
  std::vector<Ads::AdMob::PartnerConsent> Consents;
  std::vector<std::shared_ptr<Asked>> Loads;
};

}  // namespace Quorvel
