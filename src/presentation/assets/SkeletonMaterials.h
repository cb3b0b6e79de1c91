#pragma once

#include "engine/render/SpriteRenderer.h"

namespace Quorvel {

// On animated figures whose pictures are loaded by address: while the figure is switched on its parts have
// their pictures. The address of a part is "skeletontex.<object>_<part>"; figures of the same names share it,
// and the last one that is switched off lets it go.
class SkeletonMaterials : public Component {
  COMPONENT_BODY(SkeletonMaterials)
 public:
  struct UsedMaterial {
    std::string name;
    Handle<SpriteRenderer> renderer;
  };
  const std::vector<UsedMaterial>& GetMaterials() const { return usedMaterials_; }
  std::string MaterialName(const UsedMaterial& material) const;
  void ForceCache();  // loads ahead; being switched on then asks for nothing more

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  std::vector<UsedMaterial> usedMaterials_;
  bool isCached_ = false;
};

}  // namespace Quorvel
