#pragma once

#include "engine/render/Drawable.h"
#include "engine/render/Material.h"

namespace Quorvel {

// A drawable of the world (not of a canvas) whose colours a material can change.
class Renderer : public Drawable {
  COMPONENT_BODY(Renderer)
 public:
  // Its own one, made at first use. Whoever keeps it may outlive the renderer.
  const std::shared_ptr<Material>& OwnMaterial();

 protected:
  const Material* MaterialIfAny() const { return material_.get(); }

 private:
  std::shared_ptr<Material> material_;
};

}  // namespace Quorvel
