#pragma once

#include "engine/render/Renderer.h"
#include "engine/template/Template.h"

namespace Quorvel {

struct MaterialReference {
  std::string name;
  std::shared_ptr<Material> material;
};

// The materials that ship with the program, by name, for objects that were loaded by address.
class StreamingAssetMaterialsHolder : public DataAsset {
  COMPONENT_BODY(StreamingAssetMaterialsHolder)
 public:
  const Material* GetMaterial(std::string_view name) const;  // none when there is none

 private:
  std::vector<MaterialReference> materialReferences_;
};

struct RuntimeMaterialReference {
  Handle<Renderer> renderer;
  std::string name;
};
struct RuntimeMaterialsReference {
  Handle<Renderer> renderer;
  std::vector<std::string> names;
};

// On templates of remote content: names the materials that its renderers get once it has been made.
class AddressableRuntimeFixer : public Component {
  COMPONENT_BODY(AddressableRuntimeFixer)
 public:
  // A renderer has one material: of several names the last one known counts.
  void Fix(const StreamingAssetMaterialsHolder* holder);

 private:
  std::vector<RuntimeMaterialsReference> runtimeMaterialsReferences_;
  std::vector<RuntimeMaterialReference> runtimeMaterialReferences_;
};

}  // namespace Quorvel
