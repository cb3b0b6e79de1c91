#pragma once

#include "core/services/BoardGameFacts.h"
#include "engine/scene/Component.h"
#include "ui/map/IOnMap.h"
#include "ui/map/MapRecords.h"

namespace Quorvel {

// What the map and the levels want to know of the dice board that runs.
class BoardGameAnswers : public Component, public IOnMap<BoardGameOnMap>, public IBoardGameFacts {
  COMPONENT_BODY(BoardGameAnswers)
 public:
  std::optional<BoardGameOnMap> Now() const override;
  MapPopup Popup() override;

  bool IsBoardGameActive() const override;
  std::string ShardSpriteAddress() const override;
  std::string ShardGlowSpriteAddress() const override;

 protected:
  void OnStart() override;

 private:
  void ActiveSceneChanged(const std::string& from, const std::string& to);

  Service<IOnMap> onMap_{*this};
  Service<IBoardGameFacts> facts_{*this};
  Subscription screens_;
  std::string levelPictures_;  // loaded while the player is in a level
};

}  // namespace Quorvel
