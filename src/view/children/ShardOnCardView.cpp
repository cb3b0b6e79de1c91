/*
 * Lays shards in a row on a card, each one shifted and turned by a fixed step from the one before.
 * Renderers that the template already has are used first, and the blueprint supplies the rest.
 */
#include "view/children/ShardOnCardView.h"

#include "core/Assert.h"

namespace Quorvel::View {

COMPONENT(ShardOnCardView, Component,
          FIELDS(firstPostion_, positionOffset_, rotationZOffset_, shardSpriteBlueprint_,
                 shardOnCardRenderers_))

void ShardOnCardView::OnWake() {
  Assert::IsNotNull(shardSpriteBlueprint_, "shardSpriteBlueprint");
  Assert::IsTrue(!shardOnCardRenderers_.empty(), "shardOnCardRenderers");
}

void ShardOnCardView::Set(int shardsCount, const SpriteRef& shardSprite) {
  const int configured = static_cast<int>(shardOnCardRenderers_.size());
  // Runs to the larger number, so spare renderers are switched off too. With 3 renderers, 5 shards
  // make two new ones, and 2 shards hide the third.
  for (int i = 0; i < std::max(configured, shardsCount); ++i) {
    SpriteRendererRef shard;
    if (i < configured) {
      shard = shardOnCardRenderers_[static_cast<std::size_t>(i)];
    } else if (shardSpriteBlueprint_) {
      shard = shardSpriteBlueprint_->Instantiate(&Object()).Get<SpriteRenderer>();
    }
    if (!shard) continue;
    const float place = static_cast<float>(i);
    SceneObject& object = shard->Object();
    object.SetActive(i < shardsCount);
    shard->SetSprite(shardSprite);
    // The first shard lies at firstPostion_ unturned, as its place is 0.
    object.SetLocalPosition(glm::vec3(firstPostion_ + positionOffset_ * place, 0));
    const glm::vec3 angles = object.LocalEulerAngles();
    object.SetLocalEulerAngles({angles.x, angles.y, rotationZOffset_ * place});
  }
}

}  // namespace Quorvel::View
