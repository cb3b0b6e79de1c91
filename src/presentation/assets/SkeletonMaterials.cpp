#include "presentation/assets/SkeletonMaterials.h"

#include "base/Text.h"
#include "framework/DataFramework.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

using UsedMaterial = SkeletonMaterials::UsedMaterial;

RECORD(UsedMaterial, name, renderer)
COMPONENT(SkeletonMaterials, Component, FIELDS(usedMaterials_))

namespace {

std::map<std::string, int>& UsedMaterialsDict() {  // by address, for all figures
  static std::map<std::string, int> counts;
  return counts;
}

}  // namespace

std::string SkeletonMaterials::MaterialName(const UsedMaterial& material) const {
  return LowerCase(fmt::format("skeletontex.{}_{}", Object().Name(), material.name));
}

void SkeletonMaterials::OnEnabled() {
  if (isCached_ || DataFramework::IsNull()) return;
  for (const UsedMaterial& material : usedMaterials_) {
    const std::string address = MaterialName(material);
    Lookups::Assets().LoadAddressableAsset<SpriteRef>(
        address, [renderer = material.renderer](const SpriteRef& sprite) {
          if (renderer) renderer->SetSprite(sprite);
        });
    ++UsedMaterialsDict()[address];
  }
}

void SkeletonMaterials::ForceCache() {
  OnEnabled();
  isCached_ = true;
}

void SkeletonMaterials::OnDisabled() {
  if (DataFramework::IsNull()) return;
  isCached_ = false;
  std::vector<std::string> unused;
  for (const UsedMaterial& material : usedMaterials_) {
    const std::string address = MaterialName(material);
    int& count = UsedMaterialsDict()[address];
    count = std::max(0, count - 1);
    if (count > 0) continue;
    if (material.renderer) material.renderer->SetSprite(nullptr);
    unused.push_back(address);
  }
  if (!GetEngine().IsQuitting()) Lookups::Assets().ReleaseAssets(unused);
}

}  // namespace Quorvel
