#pragma once

#include "engine/template/Template.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

// The row of board-game shards that lie on a card.
class ShardOnCardView : public Component {
  COMPONENT_BODY(ShardOnCardView)
 public:
  // Once for each card: shards beyond those of the template are made anew in each call.
  void Set(int shardsCount, const SpriteRef& shardSprite);
  // Where the shards' flight to their bar begins.
  glm::vec3 Position() const { return Object().Position(); }
  glm::quat Rotation() const { return Object().Rotation(); }

 protected:
  void OnWake() override;

 private:
  glm::vec2 firstPostion_{0}, positionOffset_{0};
  float rotationZOffset_ = 0;  // degrees, from shard to shard
  TemplateRef shardSpriteBlueprint_;
  std::vector<SpriteRendererRef> shardOnCardRenderers_;
};

}  // namespace Quorvel::View
