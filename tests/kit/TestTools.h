#pragma once

#include "core/services/DeveloperTools.h"

namespace Quorvel {

// For tests of what only developers see.
struct TestTools : IDeveloperTools {
  bool IsConsoleVisible() const override { return IsVisible; }
  void SetConsoleVisible(bool isVisible) override { IsVisible = isVisible; }
  bool SkipsAutoSync() const override { return false; }
  bool AreLevelToolsOn() const override { return false; }
  std::optional<AdNetworkType> ChosenAds() const override { return {}; }

  bool IsVisible = false;
  Service<IDeveloperTools> Provided{*this};
};

}  // namespace Quorvel
