#pragma once

#include "core/types/ProgressMap.h"
#include "presentation/assets/BaseAddressable.h"

// The pictures of a world, and how much its steps give.
namespace Quorvel {

class PathAddressable : public BaseAddressable {
 public:
  static constexpr std::string_view BasePath = "Progression";
  // Two worlds ship with the program.
  static constexpr std::string_view FirstWorldName = "StageFallsApart",
                                    SecondWorldName = "PlaneAndTorchTrails";
  static constexpr std::string_view CrownRunAddressable = "CrownRun";
  static bool IsStreamingAssets(std::string_view pathName) {
    return pathName == FirstWorldName || pathName == SecondWorldName;
  }

  explicit PathAddressable(std::string_view pathName);

  const std::string& PathName() const { return pathName_; }
  bool IsCrownRun() const { return pathName_ == CrownRunAddressable; }
  std::string GameBackgroundSpriteAddress() const { return Address() + "/game_background.png"; }
  std::string MenuBackgroundSpriteAddress() const { return Address() + "/menu_background.png"; }
  std::string MenuPathASpriteAddress() const { return Address() + "/PathAtlas.spriteatlas[menu_path_a]"; }
  std::string MenuPathBSpriteAddress() const { return Address() + "/PathAtlas.spriteatlas[menu_path_b]"; }
  // Only the crown run has them: its way to the throne, and what is behind the map then.
  std::string WaySpriteAddress() const { return Address() + "/PathAtlas.spriteatlas[way]"; }
  std::string WayBackgroundSpriteAddress() const { return Address() + "/way_background.png"; }

 private:
  std::string pathName_;
};

// The small pictures of a world, for lists of worlds.
class PathPreviewAddressable : public BaseAddressable {
 public:
  static constexpr std::string_view BasePath = "PathPreview";

  explicit PathPreviewAddressable(std::string_view pathName);

  const std::string& PathName() const { return pathName_; }
  std::string GamePreviewBackgroundSpriteAddress() const { return Address() + "/world_icon.png"; }
  std::string MenuPreviewBackgroundSpriteAddress() const { return Address() + "/world_character_icon.png"; }

 private:
  std::string pathName_;
};

// The golden garden's carrots that a player at this level index has got from the worlds.
int GetCarrotsUpToLevel(const ProgressMap& map, int currentLevelIndex);

}  // namespace Quorvel
