/*
 * Adds to an ad integration what a banner needs: a place, and being shown and hidden repeatedly.
 * ShowAd goes through Base, and from then on the banner counts as available, which is the same as
 * IsShowingAd, even while it is hidden. Rect, Show and Hide work on the view of that kept ad and
 * do nothing without one.
 */
#pragma once

#include "meta/ads/AdIntegration.h"

namespace Quorvel::Ads {

// One banner, loaded ahead and hidden until a place keeps it and shows it. `Base` loads it.
template <class Base>
class BannerAds : public Base {
 public:
  using Base::Base;
  using typename Base::Callback;

  void ShowAd(const std::string& placement, Callback callback) override {
    if (!IsAvailable()) {
      Base::ShowAd(placement, std::move(callback));
      this->FireCallback(this->GetShown(), BannerResult::Available);
    } else if (callback) {
      // A banner that is already kept doesn't go through Base again; the new callback hears
      // Available here and isn't stored.
      callback(BannerResult::Available);
    }
  }
  bool IsAvailable() const override { return this->IsShowingAd(); }
  BannerRect Rect() const override { return IsAvailable() ? this->GetShown()->View->Rect() : BannerRect(); }
  void SetRect(const BannerRect& rect) override {
    if (IsAvailable()) this->GetShown()->View->SetRect(rect);
  }
  void Show() override {
    // Logged before the check, so that calls without a banner can be seen as well.
    this->TriggerLogEvent("Show", this->GetShown());
    if (!IsAvailable()) return;
    this->GetShown()->View->Show();
    this->FireCallback(this->GetShown(), BannerResult::Shown, true);
  }
  void Hide() override {
    this->TriggerLogEvent("Hide", this->GetShown());
    if (!IsAvailable()) return;
    this->GetShown()->View->Hide();
    this->FireCallback(this->GetShown(), BannerResult::Hidden, true);
  }
  void Destroy() override {
    this->TriggerLogEvent("Destroy", this->GetShown());
    this->DestroyAd(this->GetShown());
  }
};

}  // namespace Quorvel::Ads
